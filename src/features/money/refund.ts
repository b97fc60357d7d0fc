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
export interface RefundLine<Row> {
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

/** Goods of a bill that go back, as `RefundPage` shows them. */
export interface ReturnBill<Row> {
  read: () => Promise<{ lines: RefundLine<Row>[]; balance?: Balance }>
  /** What must hold beside the counts. */
  checks?: (lines: RefundLine<Row>[], balance: Balance) => [boolean, string][]
  /** Whether the debt is for other bills, too: then it doesn't keep this one from coming back whole. */
  sharesDebt: () => boolean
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
  /** What its goods cost by their prices, without those that have come back. */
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

/** A settlement with a customer, as the history of returns would tell it. */
export const refundBy = (settlement: CustomerSettlement): Omit<GoodsRefund, 'StoreRemark'> => ({
  RepaymentAmount: settlement.TotalAmount,
  DebtOffsetAmount: 0,
  RevokeDiscountAmount: settlement.DiscountAmount,
  RevokeInComeAmount: $c(settlement.PaymentAmount).add(settlement.DebtRefundAmount).value,
})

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
export interface Refund {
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

type Counted = Pick<RefundLine<unknown>, 'count' | 'left'>

/** How many go back: what reads like all that is left means exactly that. */
export const goingBack = ({ count = 0, left }: Counted) => inUnits(count, { size: 1 }, left)

/** What the goods have cost: the exact sum, rounded once. */
export const costOf = (lines: (Counted & { price: number })[]) =>
  sumOf(lines.map((line) => $c(goingBack(line)).multiply(line.price))).toCents().value

/** Counts of packages are typed, and money is paid, to two places. */
const ROUNDING = 0.005

/**
 * What all that is left of a bill has cost: what the parts before have left of its price, as each of them
 * was rounded. What differs by more was agreed on.
 */
export function costOfRest(lines: Parameters<typeof costOf>[0], { value, parts }: Balance) {
  const cost = costOf(lines)
  const most = sumOf([1, ...lines.map(({ price }) => price)]).multiply(parts * ROUNDING)
  const apart = Math.abs($c(value).subtract(cost).value)
  return apart <= most.value ? value : cost
}
