import type {
  AccountNamed,
  CustomerSettlement,
  DebtRefund,
  GoodsRefund,
  Settlement,
} from '@/records/settlements'
import { $c, centsUpTo, sumOf } from '@/utils/exact'
import { inUnits } from '@/utils/quantity'
import { openDebt } from './repayment'

/** A batch of which some can go back. */
interface RefundLine<Row> {
  ID: number
  row: Row
  name: string
  unit: string
  /** Of one unit. */
  price: number
  /** How many can go back at most. */
  left: number
  /** Missing until it is good. */
  count?: number
  remark: string
}

/** What can go back of a bill, and how its money stands. */
export interface Returnable<Row> {
  lines: RefundLine<Row>[]
  /** The same money is for other goods, too: what is owed may be owed for them. */
  isPart?: boolean
  /** Missing where the servers don't tell how the bill was settled. */
  balance?: Balance
  /** Nobody may tell what was paid since: it is what isn't owed any more. */
  isPresumed?: boolean
}

/** Goods of a bill that go back, as `RefundPage` shows them. */
export interface ReturnBill<Row> {
  read: () => Promise<Returnable<Row>>
  /** What must hold beside the counts. */
  checks?: (lines: RefundLine<Row>[], refund: Refund, balance: Balance) => [boolean, string][]
  save: (
    lines: RefundLine<Row>[],
    refund: Refund,
    money: AccountNamed & { StoreAccount: string; StoreRemark: string },
  ) => Promise<unknown>
  saved: () => unknown
  listPage: string
  words: {
    kind: '采购' | '销售'
    money: string
    discount: string
    account: string
    payment: string
    paid: string
    /** Said when nothing can go back, and when nothing was typed. */
    none: string
    nothing: string
  }
}

/** How the money for a bill stands. What is neither owed nor paid was let off. */
export interface Balance {
  /** What its goods cost by their prices, and what of it those do that have not come back. */
  total: number
  value: number
  debt: number
  /** What was paid and has not been paid back. */
  paid: number
  /** What is still to be paid back for goods that have come back. */
  credit: number
  /** How often some of it has come back: each time, its price was rounded. */
  parts: number
}

/** What is left of a settlement after its repayments, and after what has come back of its goods. */
export const balanceOf = (
  bill: Pick<Settlement, 'TotalAmount' | 'DebtAmount' | 'PaymentAmount'> & {
    DebtRefundAmount: number
  },
  repayments: Pick<DebtRefund, 'DebtRefundPaymentAmount'>[],
  returns: Omit<GoodsRefund, 'StoreRemark'>[],
): Balance => ({
  total: bill.TotalAmount,
  value: $c(bill.TotalAmount).subtract(sumOf(returns.map((one) => one.RepaymentAmount))).value,
  debt: openDebt(bill),
  paid: sumOf([
    bill.PaymentAmount,
    ...repayments.map((one) => one.DebtRefundPaymentAmount),
  ]).subtract(sumOf(returns.map((one) => one.RevokeInComeAmount))).value,
  credit: sumOf(
    returns.map(
      (one) =>
        $c(one.RepaymentAmount)
          .subtract(one.DebtOffsetAmount)
          .subtract(one.RevokeDiscountAmount)
          .subtract(one.RevokeInComeAmount).value,
    ),
  ).toCents().value,
  parts: returns.length,
})

/** How it stands where nobody may tell more than the settlement itself. */
export const presumedBalance = (bill: Parameters<typeof balanceOf>[0]) =>
  balanceOf(bill, [{ DebtRefundPaymentAmount: bill.DebtRefundAmount }], [])

/**
 * A settlement with a customer, as the history of returns would tell it. What was cleared of its credit
 * without a payment was let go.
 */
export function refundBy(
  settlement: CustomerSettlement,
  payments: Pick<DebtRefund, 'DebtRefundPaymentAmount'>[],
): Omit<GoodsRefund, 'StoreRemark'> {
  const { TotalAmount, DiscountAmount, PaymentAmount, DebtRefundAmount } = settlement
  const since = sumOf(payments.map((one) => one.DebtRefundPaymentAmount))
  return {
    RepaymentAmount: TotalAmount,
    DebtOffsetAmount: 0,
    RevokeDiscountAmount: $c(DiscountAmount).add(DebtRefundAmount).subtract(since).value,
    RevokeInComeAmount: since.add(PaymentAmount).value,
  }
}

/** What each side owes the other cancels out. */
export function setOff({ debt, credit, ...rest }: Balance): Balance {
  const both = Math.max(Math.min(debt, credit), 0)
  return {
    ...rest,
    debt: $c(debt).subtract(both).value,
    credit: $c(credit).subtract(both).value,
  }
}

/** How the price of goods that go back is paid. */
interface Refund {
  /** What they have cost, to the cent. */
  total: number
  /** What of it cancels a debt. */
  offset: number
  /** What is let go. */
  discount: number
  /** What is paid. */
  payment: number
}

/** A bill of which nobody tells how it was settled was paid. */
const allPaid = (total: number): Balance => ({
  total,
  value: total,
  debt: 0,
  paid: total,
  credit: 0,
  parts: 0,
})

/** What was paid and isn't to be paid back anyway. */
const keptOf = ({ paid, credit }: Balance) => $c(paid).subtract(credit).value

/** Of what was let off, the part that goods take along. */
export function letOffWith(total: number, balance: Balance = allPaid(total)) {
  const { value, debt } = balance
  const letOff = $c(value).subtract(debt).subtract(keptOf(balance)).value
  return value > 0 && letOff > 0
    ? $c(letOff).multiply(Math.min(total, value)).divide(value).value
    : 0
}

/**
 * What is still owed for the goods comes first. Of what was let off, they take their part along, unless
 * something else is typed. No more is paid back than was paid.
 */
export function refundOf(
  total: number,
  balance: Balance = allPaid(total),
  typedDiscount?: number,
): Refund {
  const offset = Math.min(total, Math.max(balance.debt, 0))
  const rest = $c(total).subtract(offset).value
  const least = Math.max($c(rest).subtract(Math.max(keptOf(balance), 0)).value, 0)
  const discount = Math.max(centsUpTo(rest, typedDiscount ?? letOffWith(total, balance)), least)
  return { total, offset, discount, payment: $c(rest).subtract(discount).value }
}

/** For goods that never leave: what is still owed, and what was paid. */
export interface Undue {
  debt: number
  paid: number
}

/**
 * What was settled with an order for goods that never leave. Of what was let off, they take their part. A
 * debt that was forgiven since was forgiven for them.
 */
export function undueOf(
  price: number,
  { TotalAmount, DiscountAmount }: Pick<Settlement, 'TotalAmount' | 'DiscountAmount'>,
  balance: Balance,
): Undue {
  const agreed = $c(TotalAmount).subtract(DiscountAmount)
  const agreedFor = (part: number) =>
    part > 0 ? agreed.multiply(part).divide(TotalAmount).toCents().value : 0
  const due = agreedFor($c(balance.value).subtract(price).value)
  const beyond = sumOf([balance.debt, keptOf(balance)]).subtract(due).value
  const undue = Math.max(Math.min(beyond, agreedFor(price)), 0)
  const debt = Math.min(undue, Math.max(balance.debt, 0))
  return { debt, paid: $c(undue).subtract(debt).value }
}

/** How the money stands for what has left or still will. */
export const withoutUndue = (balance: Balance, price: number, undue: Undue): Balance => ({
  ...balance,
  total: $c(balance.total).subtract(price).value,
  value: $c(balance.value).subtract(price).value,
  debt: $c(balance.debt).subtract(undue.debt).value,
  paid: $c(balance.paid).subtract(undue.paid).value,
})

type Counted = Pick<RefundLine<unknown>, 'count' | 'left'>

/** How many go back: what reads like all that is left means exactly that. */
export const goingBack = ({ count = 0, left }: Counted) => inUnits(count, { size: 1 }, left)

/** What the goods have cost: the exact sum, rounded once. */
export const costOf = (lines: (Counted & { price: number })[]) =>
  sumOf(lines.map((line) => $c(goingBack(line)).multiply(line.price))).toCents().value

/** Money is paid, and counts of opened packages are typed, to two places. */
const ROUNDING = 0.005

type Costing = Parameters<typeof costOf>[0]

/** Whether sums for the same goods differ by no more than what was rounded, so many times. */
function isSameCost(sum: number, other: number, lines: Costing, times = 1) {
  const opened = lines.filter(({ left }) => !Number.isInteger(left))
  const most = sumOf([1, ...opened.map(({ price }) => price)]).multiply(times * ROUNDING)
  return Math.abs($c(sum).subtract(other).value) <= most.value
}

/**
 * What all that is left of a bill has cost: what the parts before have left of its price, as each of them
 * was rounded. What differs by more was agreed on.
 */
export function costOfRest(lines: Costing, { value, parts }: Balance) {
  const cost = costOf(lines)
  return isSameCost(value, cost, lines, parts + 1) ? value : cost
}

/** Whether more than these goods was settled together. */
export const settlesMore = ({ total }: Balance, lines: Costing) =>
  !isSameCost(total, costOf(lines), lines)

/** What is typed of the goods that go back. */
type Typed = Pick<Returnable<unknown>, 'isPart' | 'balance'> & {
  lines: Costing
  /** Missing until it is typed. */
  discount?: number
}

const isRest = ({ isPart, lines }: Typed) =>
  !isPart && lines.every((line) => goingBack(line) === line.left)

/** What goods of a bill bring that go back. */
export function refundFor(typed: Typed): Refund {
  const { lines, balance, discount } = typed
  const cost = balance && isRest(typed) ? costOfRest(lines, balance) : costOf(lines)
  return refundOf(cost, balance, discount)
}

/**
 * Whether something would still be owed once all goods are back. What is to be paid back for those that came
 * back before needs no payment from the other side.
 */
export const leavesDebt = (typed: Typed) =>
  isRest(typed) && !!typed.balance && refundFor(typed).total < setOff(typed.balance).debt
