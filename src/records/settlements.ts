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
