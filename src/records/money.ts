import type { Change, Operation, PagedOperation } from './operations'

/** A bank account, a wallet and the like. */
export interface StoreAccount {
  ID: number
  /** The account's name. */
  AccountType: string
  AccountNo: string
  AccountDesc: string
  AccountBalance: number
  IsDefault: 0 | 1
  Remark: string
  CreateTime: string
  StoreID: number
}

/** Money that came in or went out. */
export interface StoreAccountLog {
  AccountID: number
  /** What for. */
  LogType: string
  /** Below 0 when it was paid. */
  ChangeAmount: number
  /** When the money moved. */
  OperatingTime: string
  DocUrls: string
  Operator: string
  /** Absent when nobody was chosen, as the customer's. */
  OperatorID?: number
  BillNo: string
  Customer: string
  CustomerID?: number
  Supplier: string
  SupplierID: string
  Remark: string
  AccountType: string
  /** When it was written down. */
  CreateTime: string
  StoreID: number
}

export interface AccountStatistics {
  IncomeAmount: number
  IncomeCount: number
  OutlayAmount: number
  OutlayCount: number
  /** What is left of the income. */
  TotalAmount: number
}

/** All entries, payments, or receipts. */
export type Direction = 0 | 1 | 2

interface JournalWhere {
  InOut: Direction
  AccountID?: number | string
}

export interface MoneyOperations {
  '/api/Store/QueryStoreAccounts': PagedOperation<StoreAccount>
  /** `AccountBalance` is what the account starts with. */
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
