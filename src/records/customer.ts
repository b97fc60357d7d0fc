import type { PagedOperation } from './operations'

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
  CreaterID: number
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

export interface CustomerOperations {
  '/api/Customer/QureyCustomers': PagedOperation<
    Customer,
    { DealerLevel?: number | string; PID?: number | string }
  >
  /** The direct customers. */
  '/api/Product/QuerySalers': PagedOperation<Customer>
  '/api/Product/QueryCustomerDealers': PagedOperation<Customer, { CustomerID?: number | string }>
}
