import type { Operation, PagedOperation } from './operations'

/** How a bill is settled. Amounts are in yuan, to the cent. */
export interface Settlement {
  /** What the lines cost. */
  TotalAmount: number
  DiscountAmount: number
  /** What is left on credit, and a note on it. */
  DebtAmount: number
  DebtRemark: string
  /** What is paid at once: the total less discount and credit. */
  PaymentAmount: number
  /** The name of the account that pays or is paid; empty when the company keeps none. */
  StoreAccount: string
}

/** How a customer's bill is settled. */
export interface SettlementOrder extends Settlement {
  /** The total less the discount. */
  ReceivableAmount: number
}

/** The account by its id, beside its name. */
export interface AccountNamed {
  AccountID?: number | string
}

/** How a sale or a return was settled with a customer, and what was paid since. */
export interface CustomerSettlement extends Omit<SettlementOrder, 'StoreAccount' | 'DebtRemark'> {
  BillNo: string
  /** 1 partly owed, 2 done, -1 cancelled. */
  BillStatus: -1 | 1 | 2
  /** 1 while some of the credit is open. */
  DebtStatus: 0 | 1
  Customer: string
  /** The salesperson, and who has entered it. */
  Creater: string
  Recorder: string
  BillTime: string
  /** How much of the credit has been repaid. */
  DebtRefundAmount: number
  /** The note on the credit. */
  StoreRemark: string
  StoreID: number
}

export interface SaleSettlementBill extends CustomerSettlement {
  /** The order at whose audit it was made. */
  DemandBillNo: string
  /** The bills that it settles, joined by ",". */
  SaleBillNo: string
}

/** What the company pays for goods that come back. */
export interface ProductStorageRevokeSettlementBill extends CustomerSettlement {
  /** The request, and the bill by which its goods came into stock. */
  ProductStorageRevokeApplyBillNo: string
  ProductStorageRevokeBillNo: string
}

/** How some of a debt is paid off. */
export interface DebtRefund extends AccountNamed {
  SettlementBillNo: string
  /** What is no longer owed: the allowance and the money together. */
  DebtRefundAmount: number
  DebtRefundDiscountAmount: number
  DebtRefundPaymentAmount: number
  /** Who has received the money; empty for who is signed in. */
  DebtRefunder: string
  DebtRefunderID: number | string
  StoreAccount: string
  StoreRemark: string
}

export interface DebtRefundBill extends DebtRefund {
  BillNo: string
  BillTime: string
}

/** How goods that go back are paid back. */
export interface GoodsRefund {
  /** What they have cost. */
  RepaymentAmount: number
  /** What of it cancels a debt, what is let go, and what is paid. */
  DebtOffsetAmount: number
  RevokeDiscountAmount: number
  RevokeInComeAmount: number
  StoreRemark: string
}

export interface GoodsRefundBill extends GoodsRefund {
  BillNo: string
  BillTime: string
  Recorder: string
}

export interface SettlementOperations {
  '/api/Bill/QuerySaleSettlementBills': PagedOperation<
    SaleSettlementBill,
    {
      /** 1 leaves out what is paid. */
      IsDebt?: 0 | 1
    }
  >
  '/api/bill/QuerySaleSettlementBillByBillNo': Operation<{ BillNo: string }, SaleSettlementBill>
  /** The payments of a settlement, or of all that settle a sale. */
  '/api/bill/QuerySaleDebtRefundBills': Operation<
    { SettlementBillNo?: string; SaleBillNo?: string },
    DebtRefundBill[]
  >
  '/api/bill/CreateSaleDebtRefundBill': Operation<DebtRefund, unknown>

  '/api/Bill/QueryProductStorageRevokeSettlementBills': PagedOperation<
    ProductStorageRevokeSettlementBill,
    { IsDebt?: 0 | 1 }
  >
  /** How much of its credit is open, and no more. */
  '/api/bill/QueryProductStorageRevokeSettlementBillByBillNo': Operation<
    { BillNo: string },
    Pick<ProductStorageRevokeSettlementBill, 'DebtStatus' | 'DebtAmount' | 'DebtRefundAmount'>
  >
  '/api/bill/QueryProductStorageRevokeDebtRefundBills': Operation<
    { SettlementBillNo: string },
    DebtRefundBill[]
  >
  '/api/bill/CreateProductStorageRevokeDebtRefundBill': Operation<DebtRefund, unknown>
}
