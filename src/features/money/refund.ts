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
  isPart?: boolean
  /** Missing if the servers don't tell how the bill was settled. */
  balance?: Balance
  /** Later payments are unknown: whatever isn't owed any more counts as paid. */
  isPresumed?: boolean
}

/** Defines the return of goods of a bill, for `RefundPage`. */
export interface ReturnBill<Row> {
  read: () => Promise<Returnable<Row>>
  /** Conditions besides the counts, each with its error message. */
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
    /** Messages if nothing can be returned, and if nothing was typed. */
    none: string
    nothing: string
  }
}

/** The state of the money for a bill. Whatever is neither owed nor paid was waived. */
export interface Balance {
  /** Price of all goods, and of those that haven't been returned. */
  total: number
  value: number
  debt: number
  /** What was paid, minus refunds. */
  paid: number
  /** What is still to be refunded for returned goods. */
  credit: number
  /** Number of returns so far. The price of each was rounded. */
  parts: number
}

/** Returns the balance of a settlement after repayments and returns. */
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

/** Returns the balance if only the settlement itself is known: cleared debt counts as paid. */
export const presumedBalance = (bill: Parameters<typeof balanceOf>[0]) =>
  balanceOf(bill, [{ DebtRefundPaymentAmount: bill.DebtRefundAmount }], [])

/**
 * Converts a settlement with a customer to an entry of the return history. Credit that was cleared without a
 * payment was waived.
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

/** Offsets what both sides owe each other. */
export function setOff({ debt, credit, ...rest }: Balance): Balance {
  const both = Math.max(Math.min(debt, credit), 0)
  return {
    ...rest,
    debt: $c(debt).subtract(both).value,
    credit: $c(credit).subtract(both).value,
  }
}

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
  total,
  value: total,
  debt: 0,
  paid: total,
  credit: 0,
  parts: 0,
})

/** Returns what was paid and isn't due for a refund already. */
const keptOf = ({ paid, credit }: Balance) => $c(paid).subtract(credit).value

/** Returns the share of the waived amount that belongs to goods with the price `total`. */
export function letOffWith(total: number, balance: Balance = allPaid(total)) {
  const { value, debt } = balance
  const letOff = $c(value).subtract(debt).subtract(keptOf(balance)).value
  return value > 0 && letOff > 0
    ? $c(letOff).multiply(Math.min(total, value)).divide(value).value
    : 0
}

/**
 * Settles the price of returned goods. Their debt is deducted first. Then they take their share of the waived
 * amount, unless a discount was typed. Never refunds more than was paid.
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

/** What is still owed, and what was paid, for goods that will never be shipped. */
export interface Undue {
  debt: number
  paid: number
}

/**
 * Returns what was settled with an order for goods that will never be shipped, less their share of the
 * discount. Debt that was forgiven since counts as forgiven for them.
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

/** Returns the balance for the goods that were or will be shipped. */
export const withoutUndue = (balance: Balance, price: number, undue: Undue): Balance => ({
  ...balance,
  total: $c(balance.total).subtract(price).value,
  value: $c(balance.value).subtract(price).value,
  debt: $c(balance.debt).subtract(undue.debt).value,
  paid: $c(balance.paid).subtract(undue.paid).value,
})

type Counted = Pick<RefundLine<unknown>, 'count' | 'left'>

/** Returns how many units are returned. A count that looks like all that is left means exactly that. */
export const goingBack = ({ count = 0, left }: Counted) => inUnits(count, { size: 1 }, left)

/** Returns the price of the returned goods: the exact sum, rounded once. */
export const costOf = (lines: (Counted & { price: number })[]) =>
  sumOf(lines.map((line) => $c(goingBack(line)).multiply(line.price))).toCents().value

/** Payments, and typed counts of opened packages, have two decimals. */
const ROUNDING = 0.005

type Costing = Parameters<typeof costOf>[0]

/** Whether two sums for the same goods differ only by rounding, which happened `times` times. */
function isSameCost(sum: number, other: number, lines: Costing, times = 1) {
  const opened = lines.filter(({ left }) => !Number.isInteger(left))
  const most = sumOf([1, ...opened.map(({ price }) => price)]).multiply(times * ROUNDING)
  return Math.abs($c(sum).subtract(other).value) <= most.value
}

/**
 * Returns the price of all that is left of a bill. As earlier returns were rounded, the last one gets what
 * they have left of the total. A larger difference was agreed on, and isn't made up for.
 */
export function costOfRest(lines: Costing, { value, parts }: Balance) {
  const cost = costOf(lines)
  return isSameCost(value, cost, lines, parts + 1) ? value : cost
}

/** Whether the settlement also covers other goods. */
export const settlesMore = ({ total }: Balance, lines: Costing) =>
  !isSameCost(total, costOf(lines), lines)

/** What the user has typed for a return. */
type Typed = Pick<Returnable<unknown>, 'isPart' | 'balance'> & {
  lines: Costing
  /** Missing until typed. */
  discount?: number
}

const isRest = ({ isPart, lines }: Typed) =>
  !isPart && lines.every((line) => goingBack(line) === line.left)

/** Returns how the typed return is settled. */
export function refundFor(typed: Typed): Refund {
  const { lines, balance, discount } = typed
  const cost = balance && isRest(typed) ? costOfRest(lines, balance) : costOf(lines)
  return refundOf(cost, balance, discount)
}

/**
 * Whether some debt would remain once all goods are returned. Refunds that are still due for earlier returns
 * are deducted from it.
 */
export const leavesDebt = (typed: Typed) =>
  isRest(typed) && !!typed.balance && refundFor(typed).total < setOff(typed.balance).debt
