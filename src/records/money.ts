import type { Change, Operation, PagedOperation } from './operations'

/** An account of the company, such as a bank account or a wallet. */
export interface StoreAccount {
  ID: number
  /** Name of the account. */
  AccountType: string
  AccountNo: string
  AccountDesc: string
  AccountBalance: number
  IsDefault: 0 | 1
  Remark: string
  CreateTime: string
  StoreID: number
}

/** An incoming or outgoing payment. */
export interface StoreAccountLog {
  AccountID: number
  /** Purpose of the payment. */
  LogType: string
  /** Negative for outgoing payments. */
  ChangeAmount: number
  /** When the payment was made. */
  OperatingTime: string
  DocUrls: string
  Operator: string
  /** Absent if nobody was chosen. The same goes for `CustomerID`. */
  OperatorID?: number
  BillNo: string
  Customer: string
  CustomerID?: number
  Supplier: string
  SupplierID: string
  Remark: string
  AccountType: string
  /** When the payment was recorded. */
  CreateTime: string
  StoreID: number
}

export interface AccountStatistics {
  IncomeAmount: number
  IncomeCount: number
  OutlayAmount: number
  OutlayCount: number
  /** Income less expenses. */
  TotalAmount: number
}

/** 0 for all entries, 1 for outgoing payments, 2 for incoming ones. */
export type Direction = 0 | 1 | 2

interface JournalWhere {
  InOut: Direction
  AccountID?: number | string
}

export interface MoneyOperations {
  '/api/Store/QueryStoreAccounts': PagedOperation<StoreAccount>
  /** `AccountBalance` is the opening balance. */
  '/api/store/CreateStoreAccount': Operation<Partial<StoreAccount>, unknown>
  '/api/store/EditStoreAccount': Operation<Change<StoreAccount, 'ID'>, unknown>
  '/api/Store/SetDefaultAccount': Operation<{ AccountID: number }, unknown>
  '/api/Store/DelStoreAccount': Operation<{ AccountID: number }, unknown>
  '/api/store/RecordStoreAccountLog': Operation<
    Omit<StoreAccountLog, 'AccountType' | 'CreateTime' | 'StoreID'> & {
      /** 0 paid, 1 received. */
      PayType: 0 | 1
    },
    unknown
  >
  '/api/Store/QueryStoreAccountLogs': PagedOperation<StoreAccountLog, JournalWhere>
  '/api/store/QueryStoreAccountLogstatistics': Operation<JournalWhere, AccountStatistics>
}
