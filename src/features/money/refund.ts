import type { AccountNamed, DebtRefund, GoodsRefund, Settlement } from '@/records/settlements'
import { $c, centsUpTo, sumOf } from '@/utils/amounts/exact'
import { inUnits } from '@/utils/amounts/quantity'
import { openDebt } from './repayment'

/** A batch of which some can be returned. */
interface RefundLine<Row> {
  ID: number
  row: Row
  name: string
  unit: string
  /** Price of one unit. */
  price: number
  /** How many can be returned at most. */
  left: number
  /** Missing until valid. */
  count?: number
  remark: string
}

/** What can be returned of a bill, and the balance of its money. */
export interface Returnable<Row> {
  lines: RefundLine<Row>[]
  /** The balance also covers other goods, so that the debt may be for them. */
  coversOtherGoods?: boolean
  /** Missing if the servers don't tell how the bill was settled. */
  balance?: Balance
  /** Later payments are unknown: whatever isn't owed any more counts as paid. */
  isPresumed?: boolean
}

/** Defines the return of goods of a bill, for `RefundPage`. */
export interface ReturnBill<Row> {
  read: () => Promise<Returnable<Row>>
  /** Conditions besides the counts, each with its error message. */
  checks?: () => [boolean, string][]
  save: (
    lines: RefundLine<Row>[],
    refund: Refund,
    money: AccountNamed & { StoreAccount: string; StoreRemark: string },
  ) => Promise<unknown>
  onSaved: () => unknown
  listPage: string
  words: {
    kind: '采购' | '销售'
    money: string
    discount: string
    account: string
    payment: string
    paid: string
    nothingLeft: string
    nothingTyped: string
  }
}

/** The state of the money for a bill, or for all bills that were settled together. */
export interface Balance {
  /** Price of the goods that haven't been returned. */
  value: number
  /** Granted for them when the bill was settled, or when its debt was paid. */
  discounts: number
  debt: number
  /** What was paid, minus refunds. */
  paid: number
  /** What is still to be refunded for returned goods. */
  refundDue: number
  /** Number of returns so far. The price of each was rounded. */
  returnCount: number
}

/** Returns the share of the discounts that belongs to goods with the price `total`. */
export const discountShare = (
  total: number,
  { value, discounts }: Pick<Balance, 'value' | 'discounts'>,
) => (value > 0 ? $c(discounts).multiply(Math.min(total, value)).divide(value).toCents().value : 0)

/** Payments, and typed counts of opened packages, have two decimals. */
const ROUNDING = 0.005

type Settled = Omit<Settlement, 'DebtRemark' | 'StoreAccount'> & { DebtRefundAmount: number }

/**
 * Returns the balance of a settlement after repayments and returns. `ordered` is the price of its order, if
 * there is one, as goods that are shipped again are settled again.
 */
export function balanceOf(
  bill: Settled,
  repayments: Pick<DebtRefund, 'DebtRefundPaymentAmount' | 'DebtRefundDiscountAmount'>[],
  returns: Omit<GoodsRefund, 'StoreRemark'>[],
  ordered = bill.TotalAmount,
): Balance {
  const sum = (field: keyof (typeof returns)[number]) => sumOf(returns.map((one) => one[field]))
  const [back, waived] = [sum('RepaymentAmount').value, sum('RevokeDiscountAmount').value]
  const discounts = sumOf([
    bill.DiscountAmount,
    // Debt that was cleared without any payment was not for these goods, or was offset.
    ...repayments.map((one) => one.DebtRefundPaymentAmount && one.DebtRefundDiscountAmount),
  ]).value
  const first = { value: Math.min(ordered, bill.TotalAmount), discounts }
  const excess = $c(waived).subtract(discountShare(back, first)).value
  // Returns that were discounted by more than their share were damaged. Other goods don't bring that back.
  const deducted = excess > (returns.length + 1) * ROUNDING ? excess : 0
  return {
    value: $c(bill.TotalAmount).subtract(back).value,
    discounts: $c(discounts).subtract(waived).add(deducted).value,
    debt: openDebt(bill),
    paid: sumOf([
      bill.PaymentAmount,
      ...repayments.map((one) => one.DebtRefundPaymentAmount),
    ]).subtract(sum('RevokeInComeAmount')).value,
    refundDue: $c(back)
      .subtract(waived)
      .subtract(sum('DebtOffsetAmount'))
      .subtract(sum('RevokeInComeAmount'))
      .toCents().value,
    returnCount: returns.length,
  }
}

/** Returns the balance if only the settlement itself is known: cleared debt counts as paid. */
export const presumedBalance = (bill: Settled) =>
  balanceOf(
    bill,
    [{ DebtRefundPaymentAmount: bill.DebtRefundAmount, DebtRefundDiscountAmount: 0 }],
    [],
  )

/** How the price of returned goods is settled. */
interface Refund {
  /** Price of the goods, rounded to cents. */
  total: number
  /** The part that is deducted from a debt. */
  offset: number
  /** The part that is waived. */
  discount: number
  payment: number
}

/** If it is unknown how a bill was settled, it counts as paid. */
const allPaid = (total: number): Balance => ({
  value: total,
  discounts: 0,
  debt: 0,
  paid: total,
  refundDue: 0,
  returnCount: 0,
})

/** Offsets what both sides owe each other. */
export function netBalance({ debt, refundDue, ...rest }: Balance): Balance {
  const both = Math.max(Math.min(debt, refundDue), 0)
  return {
    ...rest,
    debt: $c(debt).subtract(both).value,
    refundDue: $c(refundDue).subtract(both).value,
  }
}

/** Returns what was paid and isn't due for a refund already. */
const netPaid = ({ paid, refundDue }: Balance) => Math.max($c(paid).subtract(refundDue).value, 0)

/**
 * Returns the balance once an order is closed: customers owe nothing beyond the goods that they have, whose price
 * is `held`. Discounts granted with payments were for the others first.
 */
export function afterClosing(balance: Balance, held: number, bill: Settled): Balance {
  const { value, discounts } = balance
  const others = Math.max($c(value).subtract(held).value, 0)
  const agreed = discountShare(value, { value: bill.TotalAmount, discounts: bill.DiscountAmount })
  const rest = Math.max($c(discounts).subtract(others).value, Math.min(agreed, discounts))
  const due = $c(held)
    .subtract(discountShare(held, { value, discounts: rest }))
    .subtract(netPaid(balance))
  return { ...balance, discounts: rest, debt: Math.min(balance.debt, Math.max(due.value, 0)) }
}

/**
 * Settles the price of returned goods: what is owed for their bill is deducted. The rest is paid back, less the
 * goods' share of the discounts, or what the user typed. Never refunds more than was paid.
 */
export function splitRefund(
  total: number,
  balance: Balance = allPaid(total),
  typedDiscount?: number,
): Refund {
  const offset = Math.min(total, Math.max(balance.debt, 0))
  const rest = $c(total).subtract(offset).value
  const least = $c(rest).subtract(netPaid(balance)).value
  const discount = Math.max(centsUpTo(rest, typedDiscount ?? discountShare(total, balance)), least)
  return { total, offset, discount, payment: $c(rest).subtract(discount).value }
}

type Counted = Pick<RefundLine<unknown>, 'count' | 'left'>

/** Returns how many units are returned. A count that looks like all that is left means exactly that. */
export const returnedUnits = ({ count = 0, left }: Counted) => inUnits(count, { size: 1 }, left)

type Costing = (Counted & { price: number })[]

/** Returns the price of the returned goods: the exact sum, rounded once. */
export const returnedPrice = (lines: Costing) =>
  sumOf(lines.map((line) => $c(returnedUnits(line)).multiply(line.price))).toCents().value

/**
 * Returns the price of the returned goods. If these are all that is left of a bill, they take what earlier
 * returns have left of its value, which makes up for rounding. A larger difference was agreed on, and stays.
 */
export function returnedValue(lines: Costing, { value, returnCount }: Balance) {
  const cost = returnedPrice(lines)
  const opened = lines.filter(({ left }) => !Number.isInteger(left))
  // The price of each part, of the whole bill and of these goods was rounded.
  const most = sumOf([1, ...opened.map(({ price }) => price)]).multiply(
    (returnCount + 2) * ROUNDING,
  )
  return Math.abs($c(value).subtract(cost).value) <= most.value ? value : cost
}

/** What the user has typed for a return. */
type Typed = Pick<Returnable<unknown>, 'coversOtherGoods' | 'balance'> & {
  lines: Costing
  /** Missing until typed. */
  discount?: number
}

/** Returns how the typed return is settled. */
export const refundFor = ({ lines, balance, discount }: Typed): Refund =>
  splitRefund(balance ? returnedValue(lines, balance) : returnedPrice(lines), balance, discount)

/** Whether some debt would remain once all goods are returned, besides refunds that are still due. */
export const leavesDebt = (typed: Typed) =>
  !typed.coversOtherGoods &&
  typed.lines.every((line) => returnedUnits(line) === line.left) &&
  !!typed.balance &&
  refundFor(typed).total < netBalance(typed.balance).debt
