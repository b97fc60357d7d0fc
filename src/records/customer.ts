import type { Id } from './ids'
import type { Nothing, Operation, PagedOperation, Whole } from './operations'
import type { StoredPackage } from './productStock'

/** A customer; dealers of deeper levels belong under one of the level above. */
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
  /** The member of the staff who looks after the customer. */
  Creater: string
  CreaterID: number | null
  StoreRemark: string
  DealerLevel: number
  PID: number | null
  PSaler: string
  /** 0 waits for audit, 1 active, -1 refused, -2 deleted. */
  Status: 0 | 1 | -1 | -2
  AuditResult: string
  AccountStatus: number
  CreateTime: string
  DebtAmount: number
  TotalSaleAmount: number
}

/** A contact with a customer: a visit, a call, a fair. */
export interface CustomerRelationship extends Place {
  CustomerID: number
  SalerName: string
  /** Its kind: a usual one, or any text. */
  Type: string
  Desc: string
  /** Addresses of documents, joined by ",". */
  DocUrl: string
  /** When it happened, to the minute. */
  CreateTime: string
  /** Who has recorded it, and when. */
  Creater: string
  RecordTime: string
  Remark: string
}

/** Where it was recorded; without a position the texts are empty and the coordinates 0. */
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

/** A package that a customer may order, and for how much. */
export interface CustomerProduct
  extends Pick<StoredPackage, 'ProductPackageID' | 'Brand' | 'Name' | 'ProductPackageName'> {
  Price: number
  /** 1 when the customer may order it. */
  Status?: 0 | 1
}

/** What a customer holds of a package, or still holds of what one bill has brought. Counts are in packages. */
export interface CustomerStorage extends StoredPackage {
  StorageID: Id
  /** What came in from above. */
  StorageCount: number
  /** What the company's own records say is left. */
  SurplusCount: number
  /** What was counted there; null when nobody ever has. */
  LogCount: number | null
  BillNo: string
  CreateTime: string
}

/** The same in the list of all customers, with whose it is. */
export interface HeldStorage extends CustomerStorage {
  ID: number
  SalerName: string
}

export interface StorageLogCount {
  LogTime: string
  LogCount: number
  Loger: string
  /** The way by which it was recorded. */
  LogerType: string
}

/** What a customer has sold on. */
export interface CustomerStorageOut extends StoredPackage {
  SaleCount: number
  BillNo: string
  BillTime: string
  /** To whom. */
  Saler: string
  BillStatus: number
}

/** A change of what a customer holds. */
export interface CustomerStorageLog extends StoredPackage {
  /** With its sign. */
  CountChange: number
  /** Whose stock has changed. */
  Loger: string
  /** Who has delivered the goods, and who has received them; empty for the company itself. */
  Dealer: string
  Saler: string
  LogType: string
  LogDesc: string
  Desc: string
  CorrelationBillNo: string
  LogTime: string
}

/** Of which packages a customer's stock is told; of all without one. */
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

/** A customer as a form sends it. The servers own its state and its figures. */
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
  /** The direct customers. */
  '/api/Product/QuerySalers': PagedOperation<Customer, { IncludeBill?: 1 }>
  '/api/Product/QueryCustomerDealers': PagedOperation<Customer, { CustomerID?: Id }>

  /** `AccountBalance` is what the customer has paid in advance. */
  '/api/Customer/QueryCustomerAmounts': Operation<{ CustomerID: Id }, { AccountBalance: number }>
  /** How deep the tree of dealers may go. */
  '/api/Customer/DealerMaxLevel': Operation<Nothing, number>
  /** The dealers above one, the nearest first. */
  '/api/Customer/QureyCustomerUpInfo': Operation<{ CustomerID: Id }, Customer[]>
  '/api/Product/QueryCustomerCooperationStatus': Operation<Nothing, string[]>
  '/api/Customer/CreateCustomer': Operation<SentCustomer, unknown>
  '/api/Customer/ModifyCustomer': Operation<Whole<SentCustomer>, unknown>
  '/api/Customer/DelCustomer': Operation<{ ID: number }, unknown>
  '/api/Customer/ModifyCustomerCreater': Operation<NewManager, unknown>
  '/api/product/ModifyCustomerCreater': Operation<NewManager, unknown>
  /** 1 passes. */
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

  /** A row for each package; for each bill that has brought it when a package is named. */
  '/api/Customer/QueryCustomerStorages': PagedOperation<CustomerStorage, Held>
  '/api/Customer/QueryAllCustomerStorages': PagedOperation<HeldStorage, HeldWhere>
  '/api/Customer/QueryStorageLogCounts': PagedOperation<StorageLogCount, { StorageID: Id }>
  '/api/Customer/RecordStorageLogCount': Operation<{ StorageID: Id; LogCount: number }, unknown>
  '/api/Customer/QueryCustomerStorageOuts': PagedOperation<CustomerStorageOut, Held>
  '/api/Customer/QueryCustomerStorageLogs': PagedOperation<CustomerStorageLog, Held>
  '/api/Customer/QueryAllCustomerStorageLogs': PagedOperation<CustomerStorageLog, Held>
}
