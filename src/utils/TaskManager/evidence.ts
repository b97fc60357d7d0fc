import dayjs from 'dayjs'
import { type Id, isSameId } from '@/records/ids'
import type { PageQuery } from '@/records/operations'
import { type CodeInfo, CodeState } from '@/records/trace'
import { findListed } from '../servers/findListed'
import { noFeedback, Post, ServerFailure } from '../servers/request'

/** Where the goods of an unanswered request are, which shows that it was booked. In words for the user. */
export interface Found {
  seen: string
}

/** What the servers show of an unanswered request; `untraceable` if no operation can tell. */
export type Trace = Found | 'notFound' | 'untraceable'

export const isFound = (outcome?: object | string): outcome is Found =>
  typeof outcome === 'object' && 'seen' in outcome

const TRANSFERS = '/api/Bill/QueryProductStorageTransferBillsIncludeItems'
const SAMPLE_SIZE = 10

/** Returns a few codes from all over the list. That is enough, as a bill moves all its codes or none. */
function sampleOf(codes: string[]): string[] {
  if (codes.length <= SAMPLE_SIZE) return codes
  const step = (codes.length - 1) / (SAMPLE_SIZE - 1)
  return Array.from({ length: SAMPLE_SIZE }, (_, index) => codes[Math.round(index * step)])
}

/** Returns what the servers know of a code and the bills that moved it; undefined if nothing. */
async function lookUp(Code: string): Promise<CodeInfo | undefined> {
  try {
    const info = await Post('/api/TraceCode/QueryCodeInfo', { Code, IncludeSub: 1 }, noFeedback)
    return info ?? undefined
  } catch (failure) {
    if (failure instanceof ServerFailure && !failure.isUnanswered) return undefined
    throw failure
  }
}

/** Looks up a sample of the codes, or `asked`. Undefined as soon as one is unknown or fails `holds`. */
export async function infosIfEvery(
  codes: string[],
  holds: (info: CodeInfo) => boolean,
  asked = sampleOf(codes),
): Promise<CodeInfo[] | undefined> {
  const known: CodeInfo[] = []
  while (known.length < asked.length) {
    // Start with one code, which may settle it.
    const next = asked.slice(known.length, known.length + (known.length ? SAMPLE_SIZE : 1))
    for (const info of await Promise.all(next.map(lookUp))) {
      if (!info || !holds(info)) return undefined
      known.push(info)
    }
  }
  return known.length > 0 ? known : undefined
}

/** Returns the bills that moved the codes to where they are. */
const billsOf = (infos: CodeInfo[]) => [
  ...new Set(infos.map(({ Code }) => Code?.RelatedBillNo ?? '')),
]

/** The state of a published bill whose goods haven't been collected yet. */
const WAITING = 3

/** Whether the goods of a published bill were collected. An unknown state counts as waiting. */
export const isFulfilled = (BillStatus: unknown = WAITING) =>
  Number(BillStatus) >= 0 && Number(BillStatus) !== WAITING

/** Returns a sale bill if its goods were shipped. */
export async function shippedBill(BillNo: string) {
  const bill = await Post('/api/bill/ProductSaleBillAndItems', { BillNo }, noFeedback)
  // The reply is empty if no sale bill has this number.
  return isFulfilled(bill?.BillInfo?.BillStatus) ? bill?.BillInfo : undefined
}

const isSold = ({ Code }: CodeInfo) => Code?.Status === CodeState.sold

/** Returns the return bills by which a code came back into stock. */
const returnsOf = ({ BillCodes }: CodeInfo) =>
  (BillCodes ?? []).filter(({ BillType }) => BillType.includes('退'))

const hasLeft = (info: CodeInfo) => isSold(info) || returnsOf(info).length > 0

/** Whether this sale bill shipped all the codes, even if some were returned from it since. */
async function haveLeftBy(BillNo: string, infos: CodeInfo[]): Promise<boolean> {
  const others = infos.filter(({ Code }) => Code?.RelatedBillNo !== BillNo)
  if (others.length === 0) return true
  const sale = await Post('/api/bill/ProductSaleBillInfoIncludeAll', { BillNo }, noFeedback)
  const returns = new Set(sale.RevokeBills?.map(({ BillInfo }) => BillInfo.BillNo))
  return others.every((info) => returnsOf(info).some(({ BillNo }) => returns.has(BillNo)))
}

export async function hasBillShipped(
  BillNo: string,
  codes: string[],
  asked?: string[],
): Promise<boolean> {
  const infos = await infosIfEvery(codes, hasLeft, asked)
  return !!infos && haveLeftBy(BillNo, infos)
}

/**
 * Finds the codes if one sale bill shipped them all to the customer. They are untraceable if all came back
 * after `since`, as nothing shows from which sale.
 */
export async function traceSale(Saler: string, codes: string[], since?: string): Promise<Trace> {
  const infos = await infosIfEvery(codes, hasLeft)
  if (!infos) return 'notFound'
  const sales = billsOf(infos.filter(isSold))
  for (const BillNo of sales) {
    const bill = await shippedBill(BillNo)
    if (bill?.Saler === Saler && (await haveLeftBy(BillNo, infos))) return foundAtBuyer(bill)
  }
  const cameBack = (info: CodeInfo) =>
    returnsOf(info).some(({ CreateTime }) => dayjs(CreateTime).isAfter(since))
  return since && sales.length === 0 && infos.every(cameBack) ? 'untraceable' : 'notFound'
}

export const foundAtBuyer = ({ Saler, BillNo }: { Saler: string; BillNo: string }): Found => ({
  seen: `货物已发往${Saler}，销售单${BillNo}`,
})

/**
 * Whether a transfer brought the codes to this warehouse. The organisation is compared too, as another one may
 * have a warehouse of the same name.
 */
export async function wereTransferredTo(
  { InStoreID, InWarehouseName }: { InStoreID: Id; InWarehouseName: string },
  codes: string[],
): Promise<boolean> {
  const isThere = ({ Code, WarehouseName }: CodeInfo) =>
    Code?.Status === CodeState.collected && WarehouseName === InWarehouseName
  const infos = (await infosIfEvery(codes, isThere)) ?? []
  const bills = billsOf(infos)
  const moves = infos.flatMap(({ BillCodes }) => BillCodes ?? [])
  const leadThere = bills.map(async (BillNo) => {
    const since = () => moves.find((move) => move.BillNo === BillNo)?.CreateTime
    const list = (query: PageQuery) => Post(TRANSFERS, query, noFeedback)
    const bill = await findListed(list, { BillNo, since }, (row) => row.BillNo === BillNo)
    return bill?.InWarehouseName === InWarehouseName && isSameId(bill.InStoreID, InStoreID)
  })
  return bills.length > 0 && (await Promise.all(leadThere)).every(Boolean)
}

/** Finds the codes if one bill has written them all off. */
export async function traceBreakage(codes: string[]): Promise<Trace> {
  const infos = await infosIfEvery(codes, ({ Code }) => Code?.Status === CodeState.broken)
  return infos && billsOf(infos).length === 1 ? { seen: '货物已报损' } : 'notFound'
}

const LONGEST_BOOKING = 60_000

/** Whether the codes came back at the same time, even if on several bills: there is one for each dealer. */
function cameAtOnce(infos: CodeInfo[]): boolean {
  const times = infos.map((info) => {
    const last = returnsOf(info).find(({ BillNo }) => BillNo === info.Code?.RelatedBillNo)
    return last ? dayjs(last.CreateTime).valueOf() : Number.NaN
  })
  return Math.max(...times) - Math.min(...times) <= LONGEST_BOOKING
}

/**
 * Finds the codes if they were all returned to the warehouse at once. They are untraceable if they have moved
 * on since, and nothing shows whether this task had returned them.
 */
export async function traceReturn(
  warehouse: string,
  codes: string[],
  task: { BillNo?: string; since?: string } = {},
): Promise<Trace> {
  const isThere = ({ Code, WarehouseName }: CodeInfo) =>
    Code?.Status === CodeState.collected && WarehouseName === warehouse
  const hasComeBack = (info: CodeInfo) =>
    returnsOf(info).some(({ BillNo, CreateTime }) =>
      task.BillNo ? BillNo === task.BillNo : dayjs(CreateTime).isAfter(task.since),
    )
  const infos = await infosIfEvery(codes, (info) => isThere(info) || hasComeBack(info))
  if (!infos) return 'notFound'
  const bills = billsOf(infos)
  if (infos.every(isThere) && (bills.length === 1 || cameAtOnce(infos)))
    return foundReturned(warehouse, bills.join('、'))
  if (!infos.every(hasComeBack)) return 'notFound'
  return task.BillNo ? foundReturned(warehouse, task.BillNo) : 'untraceable'
}

const foundReturned = (warehouse: string, BillNo: string): Found => ({
  seen: `货物已退回${warehouse}，单据${BillNo}`,
})
