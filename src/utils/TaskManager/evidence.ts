import { type CodeInfo, CodeState } from '@/records/trace'
import { Post, ServerFailure } from '../request'

/** Asked by the app itself: nobody is to take a lost look-up for a refused scan. */
export const unnoticed = { custom: { hideToast: true, unfelt: true } }

const MOST = 10

/** So many of the codes, spread over all of them: one bill moves them all or none. */
export function spread(codes: string[]): string[] {
  if (codes.length <= MOST) return codes
  const step = (codes.length - 1) / (MOST - 1)
  return Array.from({ length: MOST }, (_, index) => codes[Math.round(index * step)])
}

/** What the servers know of a code; undefined when that is nothing. */
async function lookUp(Code: string): Promise<CodeInfo | undefined> {
  try {
    return (await Post('/api/TraceCode/QueryCodeInfo', { Code }, unnoticed)) ?? undefined
  } catch (failure) {
    if (failure instanceof ServerFailure && !failure.isUnanswered) return undefined
    throw failure
  }
}

/** What the servers know of the codes, unless it doesn't hold of each of them. */
export async function knownAs(
  codes: string[],
  holds: (info: CodeInfo) => boolean,
): Promise<CodeInfo[] | undefined> {
  const [first, ...others] = spread(codes)
  const known = first ? await lookUp(first) : undefined
  if (!known || !holds(known)) return undefined
  const rest = await Promise.all(others.map(lookUp))
  const areAll = (infos: (CodeInfo | undefined)[]): infos is CodeInfo[] =>
    infos.every((info) => info && holds(info))
  return areAll(rest) ? [known, ...rest] : undefined
}

/** The bill that has moved all the codes to where they are wanted, if there is one. */
async function billThat(codes: string[], isThere: (info: CodeInfo) => boolean) {
  const bills = (await knownAs(codes, isThere))?.map(({ Code }) => Code?.RelatedBillNo)
  return bills && new Set(bills).size === 1 ? bills[0] : undefined
}

/** A sale bill whose goods have left. */
export async function shippedBill(BillNo: string) {
  const bill = await Post('/api/bill/ProductSaleBillAndItems', { BillNo }, unnoticed)
  // A number that names no sale bill gives none.
  const status = Number(bill?.BillInfo?.BillStatus ?? WAITING)
  return status >= 0 && status !== WAITING ? bill?.BillInfo : undefined
}

/** Of a sale bill whose goods nobody has collected yet. */
const WAITING = 3

/** Says where the codes are when one bill has sold them all to the customer. */
export async function soldTo(Saler: string, codes: string[]): Promise<string | false> {
  const BillNo = await billThat(codes, ({ Code }) => Code?.Status === CodeState.sold)
  const bill = BillNo && (await shippedBill(BillNo))
  return !!bill && bill.Saler === Saler && shippedBy(bill)
}

export const shippedBy = ({ Saler, BillNo }: { Saler: string; BillNo: string }) =>
  `货物已发往${Saler}，销售单${BillNo}`

/** Says so when one bill has written all the codes off. */
export async function brokenBy(codes: string[]): Promise<string | false> {
  const BillNo = await billThat(codes, ({ Code }) => Code?.Status === CodeState.broken)
  return BillNo !== undefined && '货物已报损'
}

/** Says where the codes are when one bill has taken them all back into the warehouse. */
export async function returnedTo(warehouse: string, codes: string[]): Promise<string | false> {
  const BillNo = await billThat(
    codes,
    ({ Code, WarehouseName }) =>
      Code?.Status === CodeState.collected && WarehouseName === warehouse,
  )
  return BillNo !== undefined && `货物已退回${warehouse}，单据${BillNo}`
}
