import type { Operation, PagedOperation } from './operations'

/** How a bill is settled. Amounts are in yuan, to the cent. */
export interface Settlement {
  /** Sum of all lines. */
  TotalAmount: number
  DiscountAmount: number
  /** Amount left on credit, and a note on it. */
  DebtAmount: number
  DebtRemark: string
  /** Amount paid immediately: the total less discount and credit. */
  PaymentAmount: number
  /** Name of the account that pays or is paid; empty if the company has no accounts. */
  StoreAccount: string
}

/** How a customer's bill is settled. */
export interface SettlementOrder extends Settlement {
  /** The total less the discount. */
  ReceivableAmount: number
}

/** The id of the account, in addition to its name. */
export interface AccountNamed {
  AccountID?: number | string
}

/** How a sale or return was settled with a customer, and what has been paid since. */
export interface CustomerSettlement extends Omit<SettlementOrder, 'StoreAccount' | 'DebtRemark'> {
  BillNo: string
  /** 1 on credit and not fully paid, 2 done, -1 cancelled. */
  BillStatus: -1 | 1 | 2
  /** 1 while part of the credit is unpaid. */
  DebtStatus: 0 | 1
  Customer: string
  /** The salesperson, and who entered the bill. */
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
  /** The order whose audit created the settlement. */
  DemandBillNo: string
  /** Comma-separated numbers of the settled sale bills. */
  SaleBillNo: string
}

/** What the company pays for returned goods. */
export interface ProductStorageRevokeSettlementBill extends CustomerSettlement {
  /** Numbers of the return request, and of the bill by which its goods entered stock. */
  ProductStorageRevokeApplyBillNo: string
  ProductStorageRevokeBillNo: string
}

/** A repayment of a debt. */
export interface DebtRefund extends AccountNamed {
  SettlementBillNo: string
  /** The amount no longer owed: allowance plus payment. */
  DebtRefundAmount: number
  DebtRefundDiscountAmount: number
  DebtRefundPaymentAmount: number
  /** Who received the money; empty for the signed-in user. */
  DebtRefunder: string
  DebtRefunderID: number | string
  StoreAccount: string
  StoreRemark: string
}

export interface DebtRefundBill extends DebtRefund {
  BillNo: string
  BillTime: string
}

/** How returned goods are refunded. */
export interface GoodsRefund {
  /** What the goods cost. */
  RepaymentAmount: number
  /** How the amount is split: offset against a debt, waived, and paid. */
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
      /** 1 leaves out paid settlements. */
      IsDebt?: 0 | 1
    }
  >
  '/api/bill/QuerySaleSettlementBillByBillNo': Operation<{ BillNo: string }, SaleSettlementBill>
  /** Returns the repayments of a settlement, or of all settlements of a sale. */
  '/api/bill/QuerySaleDebtRefundBills': Operation<
    { SettlementBillNo?: string; SaleBillNo?: string },
    DebtRefundBill[]
  >
  '/api/bill/CreateSaleDebtRefundBill': Operation<DebtRefund, unknown>

  '/api/Bill/QueryProductStorageRevokeSettlementBills': PagedOperation<
    ProductStorageRevokeSettlementBill,
    { IsDebt?: 0 | 1 }
  >
  /** Only returns how much of the credit is unpaid. */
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
