import type { AccountNamed, DebtRefund, GoodsRefundBill, Settlement } from '@/records/settlements'
import { $c, centsUpTo, sumOf } from '@/utils/amounts/exact'
import { inUnits } from '@/utils/amounts/quantity'
import type { Check } from '@/utils/forms/checks'
import { openDebt } from './repayment'

/** A batch of which some can be returned. */
interface RefundLine<Row> {
  ID: number | string
  row: Row
  name: string
  unit: string
  /** Price of one unit. */
  price: number
  /** How many can be returned at most. */
  left: number
  /** Missing until valid. */
  count?: number
  /** Even 0 must be typed, as others have changed what is left since the last count. */
  mustCount?: boolean
  remark: string
}

/** What can be returned of a bill, and the balance of its money. */
export interface Returnable<Row> {
  lines: RefundLine<Row>[]
  /** The balance also covers other goods, so that the debt may be for them. */
  coversOtherGoods?: boolean
  balance?: Balance
  /** Requests to return the same goods. The user has to see new ones before the return is sent. */
  openRequests?: string[]
}

/** Defines the return of goods of a bill, for `RefundPage`. */
export interface ReturnBill<Row> {
  read: () => Promise<Returnable<Row>>
  /** Those besides the counts. */
  checks?: () => Check[]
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
  /** What was let off for them. */
  discounts: number
  /** What is owed, but not for goods that a closed order never shipped. */
  debt: number
  /** What was paid, minus refunds. */
  paid: number
  /** What was paid beyond the discounted price of the shipped goods. Negative if some of that is still owed. */
  overpaid: number
  /** What is still to be refunded for returned goods. */
  refundDue: number
  /** Number of returns so far. The price of each was rounded. */
  returnCount: number
  /** Why payments or returns are missing. The user decides then what is refunded beyond known payments. */
  problem?: string
}

/** Returns the share of what was let off that belongs to goods with the price `total`. */
const discountShare = (
  total: number,
  { value, discounts }: Pick<Balance, 'value' | 'discounts'>,
) => (value > 0 ? $c(discounts).multiply(Math.min(total, value)).divide(value).toCents().value : 0)

/** Payments, and typed counts of opened packages, have two decimals. */
const ROUNDING = 0.005

type Settled = Omit<Settlement, 'DebtRemark' | 'StoreAccount'> & { DebtRefundAmount: number }

type PastReturn = Omit<GoodsRefundBill, 'StoreRemark' | 'Recorder' | 'BillNo'>

/** Returns what happened before first, and of the same second what the servers list last. */
const oldestFirst = <Record extends { BillTime: string }>(records: Record[]) =>
  [...records].reverse().sort((one, other) => one.BillTime.localeCompare(other.BillTime))

type Repaid = Pick<DebtRefund, 'DebtRefundPaymentAmount' | 'DebtRefundDiscountAmount'>

const isPaid = (one: Repaid) => Number(one.DebtRefundPaymentAmount) > 0

/** Whether old repayments are missing, or lack their amounts. The settlement still counts them. */
function lacksRepayments({ DebtRefundAmount }: Settled, repayments: Repaid[], offset: number) {
  const cleared = (some: Repaid[]) =>
    sumOf(some.flatMap((one) => [one.DebtRefundPaymentAmount, one.DebtRefundDiscountAmount])).value
  // Some servers also list what returned goods have offset, without a payment.
  const withoutPayment = Math.max(offset, cleared(repayments.filter((one) => !isPaid(one))))
  const listed = cleared(repayments.filter(isPaid)) + withoutPayment
  return DebtRefundAmount - listed > ROUNDING
}

/**
 * Returns the balance of a settlement after repayments and returns. `ordered` is the price of its order, if there
 * is one, as goods that are shipped again are settled again. Once the order is closed, only what was `shipped` of
 * it counts.
 */
export function balanceOf(
  bill: Settled,
  repayments: Repaid[],
  returns: PastReturn[],
  { ordered = bill.TotalAmount, shipped = bill.TotalAmount } = {},
): Balance {
  const sum = (field: keyof (typeof returns)[number]) => sumOf(returns.map((one) => one[field]))
  const [back, waived] = [sum('RepaymentAmount'), sum('RevokeDiscountAmount')]
  const [offset, refunded] = [sum('DebtOffsetAmount'), sum('RevokeInComeAmount')]
  const paid = sumOf([bill.PaymentAmount, ...repayments.map((one) => one.DebtRefundPaymentAmount)])
  const agreed = discountShare(shipped, { value: bill.TotalAmount, discounts: bill.DiscountAmount })
  const allowed = sumOf([
    agreed,
    // Debt that was cleared without any payment was not for these goods, or was offset.
    ...repayments.filter(isPaid).map((one) => one.DebtRefundDiscountAmount),
  ]).value
  const unpaid = $c(shipped).subtract(paid).subtract(offset).value
  // Repayments may also have let off debt for goods that were never shipped, which doesn't count here.
  let discounts = Math.min(allowed, Math.max(unpaid, agreed))
  const overpaid = $c(discounts).subtract(unpaid).value
  let value = Math.min(ordered, shipped)
  for (const one of oldestFirst(returns)) {
    // Goods that were shipped again can come back again.
    value = Math.max(value, one.RepaymentAmount)
    // What was deducted beyond the share of these goods was for damage. Other goods don't bring it back.
    const share = discountShare(one.RepaymentAmount, { value, discounts })
    discounts = $c(discounts).subtract(Math.min(one.RevokeDiscountAmount, share)).value
    value = $c(value).subtract(one.RepaymentAmount).value
  }
  const open = openDebt(bill)
  return {
    value: $c(shipped).subtract(back).value,
    discounts,
    debt: Math.max(shipped < bill.TotalAmount ? Math.min(-overpaid, open) : open, 0),
    paid: paid.subtract(refunded).value,
    overpaid,
    refundDue: back.subtract(waived).subtract(offset).subtract(refunded).toCents().value,
    returnCount: returns.length,
    problem: lacksRepayments(bill, repayments, offset.value) ? '部分还款没有明细' : undefined,
  }
}

const noSettlement: Settled = {
  TotalAmount: 0,
  DiscountAmount: 0,
  DebtAmount: 0,
  DebtRefundAmount: 0,
  PaymentAmount: 0,
}

/** Returns the balance if at most the settlement itself can be read, which tells what is still owed. */
export const partialBalance = (problem: string, bill = noSettlement): Balance => ({
  ...balanceOf(bill, [], []),
  paid: 0,
  problem,
})

/** For goods of no known bill: nothing limits what is paid. */
const unlimited = balanceOf({ ...noSettlement, PaymentAmount: Number.MAX_SAFE_INTEGER }, [], [])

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
 * Settles the price of returned goods: what is owed for their bill is deducted. The rest is paid back, less what
 * was let off for these and earlier ones, or what the user typed. Never refunds more than was paid, unless the
 * user says so while some payments are unknown.
 */
export function splitRefund(total: number, balance = unlimited, typedDiscount?: number): Refund {
  const offset = Math.min(total, balance.debt)
  const rest = $c(total).subtract(offset).value
  const unpaid = $c(rest).subtract(netPaid(balance)).value
  const share = Math.max(discountShare(total, balance), unpaid)
  // If payments may be missing, the user can refund more than is known to be paid.
  const discount = Math.max(centsUpTo(rest, typedDiscount ?? share), balance.problem ? 0 : unpaid)
  return { total, offset, discount, payment: $c(rest).subtract(discount).value }
}

type Counted = Pick<RefundLine<unknown>, 'count' | 'left'>

/** Returns how many units are returned. A count that looks like all that is left means exactly that. */
export const returnedUnits = ({ count = 0, left }: Counted) => inUnits(count, { size: 1 }, left)

type Costing = (Counted & { price: number })[]

/** Returns the price of the returned goods: the exact sum, rounded once. */
export const returnedPrice = (lines: Costing) =>
  sumOf(lines.map((line) => $c(returnedUnits(line)).multiply(line.price))).toCents().value

/** What the user has typed for a return. */
interface Typed extends Pick<Returnable<unknown>, 'coversOtherGoods' | 'balance'> {
  lines: Costing
  /** Missing until typed. */
  discount?: number
}

const isAllThatIsLeft = ({ coversOtherGoods, lines }: Typed) =>
  !coversOtherGoods && lines.every((line) => returnedUnits(line) === line.left)

/**
 * Returns the price of the returned goods. If these are all that is left of a bill, they take what earlier
 * returns have left of its value, which makes up for rounding. A larger difference was agreed on, and stays.
 */
export function returnedValue(typed: Typed) {
  const cost = returnedPrice(typed.lines)
  const { value, returnCount } = typed.balance ?? unlimited
  const opened = isAllThatIsLeft(typed)
    ? typed.lines.filter(({ left }) => !Number.isInteger(left))
    : []
  // The price of each part, of the whole bill and of these goods was rounded.
  const most = sumOf([1, ...opened.map(({ price }) => price)]).multiply(
    (returnCount + 2) * ROUNDING,
  )
  return Math.abs($c(value).subtract(cost).value) <= most.value ? value : cost
}

/** Returns how the typed return is settled. */
export const refundFor = (typed: Typed): Refund =>
  splitRefund(returnedValue(typed), typed.balance, typed.discount)

/** Whether some debt would remain once all goods are returned, besides refunds that are still due. */
export const leavesDebt = (typed: Typed) =>
  !!typed.balance && isAllThatIsLeft(typed) && returnedValue(typed) < netBalance(typed.balance).debt
