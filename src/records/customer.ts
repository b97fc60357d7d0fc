import type { Id } from './ids'
import type { Nothing, Operation, PagedOperation, Whole } from './operations'
import type { StoredPackage } from './productStock'

/** A customer. Dealers of deeper levels belong to one of the level above. */
export interface Customer {
  ID: number
  SalerName: string
  /** The kind of customer, such as "地市经销商". */
  Level: string
  CustomerLevel: string
  Province: string
  City: string
  County: string
  Contacter: string
  Tel: string
  Address: string
  CustomerIDUrl: string
  EnterpriseCreditCode: string
  BusinessLicenseUrl: string
  EnterpriseBank: string
  EnterpriseBankNo: string
  CooperationStatus: string
  /** The staff member who looks after the customer. */
  Creater: string
  CreaterID: number | null
  StoreRemark: string
  DealerLevel: number
  PID: number | null
  PSaler: string
  /** 0 awaits audit, 1 active, -1 refused, -2 deleted. */
  Status: 0 | 1 | -1 | -2
  AuditResult: string
  AccountStatus: number
  CreateTime: string
  DebtAmount: number
  TotalSaleAmount: number
}

/** A dealer above a customer. */
interface UpperDealer extends Omit<Customer, 'AccountStatus'> {
  /** Null from servers that don't say whether it has an account. */
  AccountStatus: number | null
}

/** A contact with a customer, such as a visit, a call or a fair. */
export interface CustomerRelationship extends Place {
  CustomerID: number
  SalerName: string
  /** One of the usual kinds, or any other text. */
  Type: string
  Desc: string
  /** Comma-separated document URLs. */
  DocUrl: string
  /** When the contact took place, to the minute. */
  CreateTime: string
  /** Who recorded the contact, and when. */
  Creater: string
  RecordTime: string
  Remark: string
}

/** Where a contact was recorded. Without a position, the texts are empty and the coordinates are 0. */
interface Place {
  Country: string
  Province: string
  City: string
  County: string
  Address: string
  Latitude: number
  Longitude: number
}

export type NewRelationship = Omit<
  CustomerRelationship,
  'SalerName' | 'Creater' | 'RecordTime' | 'Remark'
>

/** A package that a customer may order, and its price. */
export interface CustomerProduct
  extends Pick<StoredPackage, 'ProductPackageID' | 'Brand' | 'Name' | 'ProductPackageName'> {
  Price: number
  /** 1 if the customer may order it. */
  Status?: 0 | 1
}

/** What a customer holds of a package, in total or from one bill. Counts are in packages. */
export interface CustomerStorage extends StoredPackage {
  StorageID: Id
  /** Quantity received from the level above. */
  StorageCount: number
  /** Quantity left according to the company's own records. */
  SurplusCount: number
  /** Quantity counted on site; null if it was never counted. */
  LogCount: number | null
  BillNo: string
  CreateTime: string
}

/** A `CustomerStorage` in the list of all customers, with its owner. */
export interface HeldStorage extends CustomerStorage {
  ID: number
  SalerName: string
}

export interface StorageLogCount {
  LogTime: string
  LogCount: number
  Loger: string
  /** How the count was recorded, such as through this app. */
  LogerType: string
}

/** Goods that a customer has sold on. */
export interface CustomerStorageOut extends StoredPackage {
  SaleCount: number
  BillNo: string
  BillTime: string
  /** The buyer. */
  Saler: string
  BillStatus: number
}

/** A change in a customer's stock. */
export interface CustomerStorageLog extends StoredPackage {
  /** Signed. */
  CountChange: number
  /** The owner of the stock. */
  Loger: string
  /** Supplier and recipient of the goods; empty for the company itself. */
  Dealer: string
  Saler: string
  LogType: string
  LogDesc: string
  Desc: string
  CorrelationBillNo: string
  LogTime: string
}

/** Selects the packages of a customer's stock. Without `ProductPackageID`, all of them. */
interface Held {
  CustomerID?: Id
  ProductPackageID?: string
}

export interface HeldWhere {
  DealerLevels?: Id
  CustomerID?: Id
  Customer?: string
  CreaterID?: Id
  Creater?: string
  ProductID?: string
  ProductName?: string
  BillSTime?: string
  BillETime?: string
}

/** A customer as sent by a form. Its state and figures are up to the servers. */
export type SentCustomer = Partial<
  Omit<Customer, 'DebtAmount' | 'TotalSaleAmount'> & Record<'DebtAmount' | 'TotalSaleAmount', Id>
>

interface NewManager {
  CustomerID: number
  CreaterID: number
  Creater: string
}

export interface CustomerOperations {
  '/api/Customer/QureyCustomers': PagedOperation<Customer, { DealerLevel?: Id; PID?: Id }>
  /** Lists direct customers. */
  '/api/Product/QuerySalers': PagedOperation<Customer, { IncludeBill?: 1 }>
  '/api/Product/QueryCustomerDealers': PagedOperation<Customer, { CustomerID?: Id }>

  /** `AccountBalance` is the amount that the customer has paid in advance. */
  '/api/Customer/QueryCustomerAmounts': Operation<{ CustomerID: Id }, { AccountBalance: number }>
  /** Returns the maximum depth of the tree of dealers. */
  '/api/Customer/DealerMaxLevel': Operation<Nothing, number>
  /** Returns all dealers above a customer, nearest first. */
  '/api/Customer/QureyCustomerUpInfo': Operation<{ CustomerID: Id }, UpperDealer[]>
  '/api/Product/QueryCustomerCooperationStatus': Operation<Nothing, string[]>
  '/api/Customer/CreateCustomer': Operation<SentCustomer, unknown>
  '/api/Customer/ModifyCustomer': Operation<Whole<SentCustomer>, unknown>
  '/api/Customer/DelCustomer': Operation<{ ID: number }, unknown>
  '/api/Customer/ModifyCustomerCreater': Operation<NewManager, unknown>
  '/api/product/ModifyCustomerCreater': Operation<NewManager, unknown>
  /** 1 passes the audit. */
  '/api/Product/CustomerAudit': Operation<
    { ID: number; AuditStatus: 0 | 1; AuditResult: string },
    unknown
  >
  /** Lets a dealer log in to the partners' app. */
  '/api/product/CreateSalerAccount': Operation<
    { ID: number; Account: string; Pwd: string },
    unknown
  >
  '/api/product/CloseSalerAccount': Operation<{ ID: number }, unknown>
  '/api/product/CreateSaler': Operation<SentCustomer, unknown>
  '/api/product/ModifySaler': Operation<Whole<SentCustomer>, unknown>
  '/api/Product/DelSaler': Operation<{ ID: number }, unknown>

  '/api/Customer/QueryCustomerRelationships': PagedOperation<
    CustomerRelationship,
    { CustomerID: Id }
  >
  '/api/Product/QueryCustomerRelationships': PagedOperation<
    CustomerRelationship,
    { CustomerID: Id }
  >
  '/api/Product/QueryCustomerRelationshipTypes': Operation<Nothing, string[]>
  '/api/product/CreateCustomerRelationship': Operation<NewRelationship, unknown>
  '/api/Store/Regeo': Operation<{ Lng: number; Lat: number }, Place>

  '/api/Customer/QueryCustomerAllLimitProducts': Operation<{ CustomerID: Id }, CustomerProduct[]>
  '/api/Customer/QueryCustomerProducts': PagedOperation<CustomerProduct, { CustomerID: Id }>
  '/api/Customer/AddCustomerLimitProduct': Operation<
    { CustomerID: Id; ProductPackageID: string },
    unknown
  >
  '/api/Customer/DeleteCustomerLimitProduct': Operation<
    { CustomerID: Id; ProductPackageID: string },
    unknown
  >
  '/api/Product/CreateProductCustomerSalePrice': Operation<
    { CustomerID: Id; ProductPackageID: string; SalePrice: number },
    unknown
  >

  /** Returns a row for each package, or for each bill that delivered it if `ProductPackageID` is given. */
  '/api/Customer/QueryCustomerStorages': PagedOperation<CustomerStorage, Held>
  '/api/Customer/QueryAllCustomerStorages': PagedOperation<HeldStorage, HeldWhere>
  '/api/Customer/QueryStorageLogCounts': PagedOperation<StorageLogCount, { StorageID: Id }>
  '/api/Customer/RecordStorageLogCount': Operation<{ StorageID: Id; LogCount: number }, unknown>
  '/api/Customer/QueryCustomerStorageOuts': PagedOperation<CustomerStorageOut, Held>
  '/api/Customer/QueryCustomerStorageLogs': PagedOperation<CustomerStorageLog, Held>
  '/api/Customer/QueryAllCustomerStorageLogs': PagedOperation<CustomerStorageLog, Held>
}
