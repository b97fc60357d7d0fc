import type { StoreAccount, StoreAccountLog } from '../../src/records/money'
import type {
  AccountNamed,
  DebtRefund,
  DebtRefundBill,
  GoodsRefundBill,
  Settlement,
} from '../../src/records/settlements'
import { $c } from '../../src/utils/amounts/exact'
import { billNo, now } from '../clock'
import { accounts, journal } from '../company/money'
import { settings } from '../company/settings'
import type { Member } from '../company/staff'
import { type MemberContext, Refusal } from '../handlers'
import { total } from '../stock'
import { assertOwn, newNumber } from '../storedRecords'
import { type World, worldState } from '../world'

/** Customers pay for sales. The company pays for returns and purchases. */
const kinds = {
  sale: { letters: 'XSJS', word: '销售', sign: 1, account: '请选择收款账户' },
  return: { letters: 'THJS', word: '退货', sign: -1, account: '请选择付款账户' },
  purchase: { letters: 'CGJS', word: '采购', sign: -1, account: '请选择付款账户' },
} as const

/** The customer or supplier of a bill. */
export interface Partner {
  ID: number
  name: string
}

/** How bills are settled: immediately, on credit, or both. */
export interface SettlementBill extends Terms {
  kind: keyof typeof kinds
  BillNo: string
  BillTime: string
  StoreID: number
  PartnerID: number
  /** The salesperson, and who entered the bill. */
  Creater: string
  Recorder: string
  /** The order whose audit created the settlement. */
  DemandBillNo: string
  /** For returns, the number of the request, if any. */
  ApplyBillNo: string
  /** Number of the sale whose goods were returned, if known. */
  SaleBillNo: string
  /** Numbers of the settled bills, which moved the goods. */
  bills: string[]
  refunds: DebtRefundBill[]
  /** Total amount paid back for returned goods. */
  paidBack?: number
  /** For returns, the part that was offset against a debt for the same sale. */
  offset?: number
  isCancelled?: boolean
}

/** How a bill is to be settled. The amounts add up to the total. */
export interface Terms extends Omit<Settlement, 'StoreAccount'> {
  /** 0 if no account pays or is paid. */
  AccountID: number
  /** Paid from the customer's advance payments, so that no money moves. */
  isPrepaid?: true
}

export const settlementNo = (kind: SettlementBill['kind'], number: number, days = 0) =>
  billNo(kinds[kind].letters, number, days)

/** All settlements of sales, returns and purchases, newest first. */
export const settlements = worldState<SettlementBill[]>('settlements', () => [])

export const cents = (amount: Parameters<typeof $c>[0]) => $c(amount).toCents().value

/** Returns how much of a debt was repaid, including allowances. */
export const repaid = ({ refunds }: SettlementBill) =>
  total(refunds.map(({ DebtRefundAmount }) => DebtRefundAmount))

/** Returns the money paid for a settlement, immediately or later. */
export const paid = ({ PaymentAmount, refunds }: SettlementBill) =>
  total([PaymentAmount, ...refunds.map((refund) => refund.DebtRefundPaymentAmount)])

/** Returns the amount that is still to be paid. */
export const openDebt = (bill: SettlementBill) =>
  bill.isCancelled ? 0 : $c(bill.DebtAmount).subtract(repaid(bill)).value

/** -1 cancelled, 1 on credit and not fully paid, 2 done. */
export const statusOf = (bill: SettlementBill) =>
  bill.isCancelled ? -1 : openDebt(bill) > 0 ? 1 : 2

export const debtOf = (bills: SettlementBill[]) => total(bills.map(openDebt))

/** Returns what a partner owes for sales, or is owed for purchases or returns; the total by default. */
export const owed = (world: World, kind: SettlementBill['kind'], PartnerID?: number) =>
  debtOf(
    settlements(world).filter(
      (bill) => bill.kind === kind && (PartnerID === undefined || bill.PartnerID === PartnerID),
    ),
  )

/** Returns the settlements of requested or scanned returns from these sales. */
export function returnsFor(world: World, settled: SettlementBill[]) {
  const numbers = settled.flatMap(({ bills }) => bills)
  return settlements(world).filter(({ SaleBillNo }) => numbers.includes(SaleBillNo))
}

/** Returns what was paid for sales or purchases, less what was paid back for returns. */
export function netPaid(world: World, settled: SettlementBill[]) {
  const out = [
    ...returnsFor(world, settled).map(paid),
    ...settled.map(({ paidBack = 0 }) => paidBack),
  ]
  return total([...settled.map(paid), ...out.map((amount) => -amount)])
}

/** Throws if more is to be paid back than was paid for the sale. */
export function refuseExcessRefund(world: World, sale: string, payment: number) {
  if (!sale) return
  // Goods that were shipped again are settled anew, so that a sale may have two settlements.
  const sales = settlementsOf(world, 'sale', sale).flatMap(({ bills }) => bills)
  const settled = new Set(sales.flatMap((one) => settlementsOf(world, 'sale', one)))
  const refundable = Math.max(netPaid(world, [...settled]), 0)
  if (payment > refundable)
    throw new Refusal(-1, `本单已付 ¥${refundable.toFixed(2)}，退款不能超过`)
}

export const settlementsOf = (world: World, kind: SettlementBill['kind'], BillNo: string) =>
  settlements(world).filter((bill) => bill.kind === kind && bill.bills.includes(BillNo))

/** Returns terms under which the whole amount is owed. */
export const onCredit = (TotalAmount: number): Terms => ({
  TotalAmount,
  DiscountAmount: 0,
  DebtAmount: TotalAmount,
  DebtRemark: '',
  PaymentAmount: 0,
  AccountID: 0,
})

/** Returns terms under which everything is paid into an account. The amount is filled in later. */
export const paidInto = ({ ID }: { ID: number }): Terms => ({ ...onCredit(0), AccountID: ID })

type SentTerms = Partial<Settlement> & AccountNamed

export const hasTerms = ({ DiscountAmount, DebtAmount, PaymentAmount }: SentTerms) =>
  [DiscountAmount, DebtAmount, PaymentAmount].some((amount) => cents(amount) !== 0)

/** Reads the terms of a bill. Throws if they don't add up to the cost of its lines. */
export function readTerms(
  context: MemberContext,
  kind: SettlementBill['kind'],
  sent: SentTerms,
  cost: number,
): Terms {
  const [TotalAmount, DiscountAmount, DebtAmount, PaymentAmount] = [
    sent.TotalAmount,
    sent.DiscountAmount,
    sent.DebtAmount,
    sent.PaymentAmount,
  ].map(cents)
  if (TotalAmount !== cost) throw new Refusal(-1, `单据总额已变为 ¥${cost.toFixed(2)}，请重新核对`)
  if (DiscountAmount < 0 || DebtAmount < 0 || PaymentAmount < 0)
    throw new Refusal(-1, '折扣、挂账和支付金额不能小于0')
  if (total([DiscountAmount, DebtAmount, PaymentAmount]) !== TotalAmount)
    throw new Refusal(-1, '折扣、挂账和支付金额之和与单据总额不一致')
  const AccountID = PaymentAmount ? accountFor(context, kind, sent) : 0
  const DebtRemark = sent.DebtRemark ?? ''
  return { TotalAmount, DiscountAmount, DebtAmount, DebtRemark, PaymentAmount, AccountID }
}

/** Returns the id of the account that pays or is paid, given by id or name; 0 if there are no accounts. */
function accountFor(
  { world, member }: MemberContext,
  kind: SettlementBill['kind'],
  { AccountID, StoreAccount }: SentTerms,
) {
  if (settings(world).EnableStoreAccount !== '1') return 0
  const isDivided = settings(world).EnableStoreOrg === '1'
  const own = accounts(world).filter(
    ({ StoreID }) => !isDivided || StoreID === member.CurrentStoreID,
  )
  if (!own.length) return 0
  const account = own.find((row) =>
    AccountID ? row.ID === Number(AccountID) : row.AccountType === StoreAccount,
  )
  if (!account) throw new Refusal(-1, kinds[kind].account)
  return account.ID
}

/** Returns the journal entry for a payment that belongs to a bill. */
export function entryOf(
  kind: SettlementBill['kind'],
  BillNo: string,
  amount: number,
  partner: Partner,
  payment: { account: StoreAccount; member: Member; time: string; Remark: string },
): StoreAccountLog {
  const { account, member, time, Remark } = payment
  const { word, sign } = kinds[kind]
  const isSupplier = kind === 'purchase'
  return {
    AccountID: account.ID,
    LogType: word,
    ChangeAmount: sign * amount,
    OperatingTime: time.slice(0, 16),
    DocUrls: '',
    Operator: member.StaffName,
    OperatorID: member.StaffID,
    BillNo,
    Customer: isSupplier ? '' : partner.name,
    CustomerID: isSupplier ? undefined : partner.ID,
    Supplier: isSupplier ? partner.name : '',
    SupplierID: isSupplier ? String(partner.ID) : '',
    Remark,
    AccountType: account.AccountType,
    CreateTime: time,
    StoreID: account.StoreID,
  }
}

/** Records a payment into or out of an account. Does nothing without an account or an amount. */
function pay(
  { world, member }: MemberContext,
  { kind, AccountID, BillNo }: Pick<SettlementBill, 'kind' | 'AccountID' | 'BillNo'>,
  amount: number,
  partner: Partner,
  Remark: string,
) {
  const account = accounts(world).find(({ ID }) => ID === AccountID)
  if (!account || !amount) return
  const payment = { account, member, time: now(), Remark }
  journal(world).unshift(entryOf(kind, BillNo, amount, partner, payment))
}

/** Settles a bill: records the debt and moves the money. */
export function settle(
  context: MemberContext,
  bill: Pick<SettlementBill, 'kind' | 'Creater' | 'bills'> &
    Partial<Pick<SettlementBill, 'DemandBillNo' | 'ApplyBillNo' | 'SaleBillNo'>>,
  partner: Partner,
  terms: Terms,
): SettlementBill {
  const { world, member } = context
  const settlement: SettlementBill = {
    DemandBillNo: '',
    ApplyBillNo: '',
    SaleBillNo: '',
    ...bill,
    ...terms,
    BillNo: settlementNo(bill.kind, newNumber(context)),
    BillTime: now(),
    StoreID: member.CurrentStoreID,
    PartnerID: partner.ID,
    Recorder: member.StaffName,
    refunds: [],
  }
  settlements(world).unshift(settlement)
  const about = bill.bills[0] || settlement.DemandBillNo || settlement.ApplyBillNo
  pay(context, { ...settlement, BillNo: about }, terms.PaymentAmount, partner, terms.DebtRemark)
  return settlement
}

/** Repays part of a debt, by a payment, an allowance or both. */
export function repay(
  context: MemberContext,
  settlement: SettlementBill,
  partner: Partner,
  sent: DebtRefund,
): DebtRefundBill {
  const { world, member } = context
  const { kind, BillNo: SettlementBillNo, SaleBillNo } = settlement
  // Any organisation may refund a customer.
  if (kind !== 'return') assertOwn(settlement.StoreID, context)
  const amount = cents(sent.DebtRefundAmount)
  const allowance = cents(sent.DebtRefundDiscountAmount)
  const open = openDebt(settlement)
  if (!(amount > 0)) throw new Refusal(-1, '还款金额必须大于0')
  if (amount > open) throw new Refusal(-1, `剩余挂账为 ¥${open.toFixed(2)}，还款金额不能超过`)
  if (allowance < 0 || allowance > amount) throw new Refusal(-1, '优惠金额不能大于还款金额')
  const money = cents(amount - allowance)
  refuseExcessRefund(world, SaleBillNo, money)
  const AccountID = money ? accountFor(context, kind, sent) : 0
  const bill: DebtRefundBill = {
    BillNo: billNo(`${kinds[kind].letters}HK`, newNumber(context)),
    BillTime: now(),
    SettlementBillNo,
    DebtRefundAmount: amount,
    DebtRefundDiscountAmount: allowance,
    DebtRefundPaymentAmount: money,
    DebtRefunder: sent.DebtRefunder || member.StaffName,
    DebtRefunderID: sent.DebtRefunderID || member.StaffID,
    StoreAccount: sent.StoreAccount ?? '',
    AccountID,
    StoreRemark: sent.StoreRemark ?? '',
  }
  settlement.refunds.unshift(bill)
  pay(context, { kind, AccountID, BillNo: SettlementBillNo }, money, partner, bill.StoreRemark)
  return bill
}

/** Offsets the value of returned goods against debts, as far as there are any. */
function cancelDebt(
  { member }: MemberContext,
  settled: SettlementBill[],
  amount: number,
  BillNo: string,
) {
  let rest = amount
  for (const settlement of settled) {
    const part = Math.min(rest, openDebt(settlement))
    if (!part) continue
    rest = cents(rest - part)
    settlement.refunds.unshift({
      BillNo,
      BillTime: now(),
      SettlementBillNo: settlement.BillNo,
      DebtRefundAmount: part,
      DebtRefundDiscountAmount: part,
      DebtRefundPaymentAmount: 0,
      DebtRefunder: member.StaffName,
      DebtRefunderID: member.StaffID,
      StoreAccount: '',
      AccountID: 0,
      StoreRemark: '退货抵消',
    })
  }
}

/** Settles returned goods. What is owed for their sale and what the company owes for them cancel out. */
export function settleWithOffset(
  context: MemberContext,
  bill: Parameters<typeof settle>[1] & { SaleBillNo: string },
  partner: Partner,
  terms: Terms,
  most = terms.DebtAmount,
) {
  const settlement = settle(context, bill, partner, terms)
  const sold = settlementsOf(context.world, 'sale', bill.SaleBillNo)
  const offset = Math.min(most, debtOf(sold))
  const BillNo = settlement.bills[0] || settlement.ApplyBillNo
  cancelDebt(context, sold, offset, BillNo)
  cancelDebt(context, [settlement], offset, BillNo)
  settlement.offset = offset
}

/** Settles returned goods of a sale without a request. What isn't offset or waived is still to be paid. */
export function settleWithoutRequest(
  context: MemberContext,
  bill: Parameters<typeof settle>[1] & { SaleBillNo: string },
  partner: Partner,
  { cost, offset, discount }: { cost: number; offset: number; discount: number },
) {
  const terms = { ...onCredit(cost), DiscountAmount: discount, DebtAmount: cents(cost - discount) }
  settleWithOffset(context, bill, partner, terms, offset)
}

/** How the value of returned goods is split: offset against a debt, waived, and paid. */
interface SentReturn extends AccountNamed {
  offset: number
  discount: number
  payment: number
  StoreAccount?: string
}

/** What returned goods cost, and how the money of their bill stands. */
interface Returned {
  cost: number
  /** What is left of the bill's value, which the last goods may cost instead. */
  value: number
  debt: number
  refundable: number
  BillNo: string
  StoreRemark: string
}

/**
 * Pays back the cost of returned goods, after offsetting what is still owed for their bill. Throws if the
 * amounts don't add up, or exceed what is owed or was paid.
 */
export function payBack(
  context: MemberContext,
  settled: SettlementBill[],
  partner: Partner,
  sent: SentReturn,
  { cost, value, debt, refundable, BillNo, StoreRemark }: Returned,
): GoodsRefundBill {
  // The settlement of an order, which may cover other sales too, is the oldest.
  const shared = settled[settled.length - 1]
  const { kind } = shared
  const [offset, discount, payment] = [sent.offset, sent.discount, sent.payment].map(cents)
  const sum = total([offset, discount, payment])
  // The last goods make up for the rounding of earlier returns.
  const isRest = sum === cents(value) && Math.abs(sum - cost) <= cost / 5 + 0.05
  if (Math.min(offset, discount, payment) < 0 || (sum !== cost && !isRest))
    throw new Refusal(-1, `退款总额为 ¥${cost.toFixed(2)}，请重新核对`)
  if (offset > debt) throw new Refusal(-1, `剩余挂账为 ¥${debt.toFixed(2)}，请重新核对退款金额`)
  if (payment > refundable)
    throw new Refusal(-1, `本单已付 ¥${refundable.toFixed(2)}，退款不能超过`)
  const AccountID = payment ? accountFor(context, kind === 'sale' ? 'return' : 'sale', sent) : 0
  cancelDebt(context, settled, offset, BillNo)
  shared.paidBack = total([shared.paidBack ?? 0, payment])
  if (kind === 'sale')
    pay(context, { kind: 'return', AccountID, BillNo }, payment, partner, StoreRemark)
  else pay(context, { kind, AccountID, BillNo }, -payment, partner, StoreRemark)
  return {
    BillNo,
    BillTime: now(),
    Recorder: context.member.StaffName,
    RepaymentAmount: sum,
    DebtOffsetAmount: offset,
    RevokeDiscountAmount: discount,
    RevokeInComeAmount: payment,
    StoreRemark,
  }
}

/**
 * Splits off the terms for a part of a bill: discount and credit are used up first, and the rest is paid.
 * What the part doesn't use stays in `agreed`.
 */
export function splitOffTerms(agreed: Terms, TotalAmount: number): Terms {
  const DiscountAmount = Math.min(agreed.DiscountAmount, TotalAmount)
  const ReceivableAmount = cents(TotalAmount - DiscountAmount)
  const DebtAmount = Math.min(agreed.DebtAmount, ReceivableAmount)
  agreed.DiscountAmount = cents(agreed.DiscountAmount - DiscountAmount)
  agreed.DebtAmount = cents(agreed.DebtAmount - DebtAmount)
  const PaymentAmount = cents(ReceivableAmount - DebtAmount)
  return { ...agreed, TotalAmount, DiscountAmount, DebtAmount, PaymentAmount }
}
