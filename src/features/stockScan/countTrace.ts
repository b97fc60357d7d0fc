import type { CodesCheckResult } from '@/records/stockScans'
import { unnoticed } from '@/utils/TaskManager/evidence'
import { scannedStock } from './goods'
import type { SentBill } from './scanBill'

interface Line {
  /** As the codes say. */
  counted: number
  stock: number
}

/** What was found in each line of stock, by weight: its packages may be of several sizes. */
function linesOf({ Products }: CodesCheckResult) {
  const lines = new Map<number, Line>()
  for (const { StorageID, Count, SurplusCount, PackageWeight } of Products.flatMap(
    ({ PlanProducts }) => PlanProducts,
  )) {
    const counted = (lines.get(StorageID)?.counted ?? 0) + Count * PackageWeight
    lines.set(StorageID, { counted, stock: SurplusCount * PackageWeight })
  }
  return lines
}

/** Servers round what is no whole number of packages. */
const isSame = (one: number, other: number) =>
  Math.abs(one - other) <= Math.max(one, other) / 10_000

/**
 * A count that has found a difference is booked when stock has become what was counted, and not when it
 * is as it was. Anything else tells nothing.
 */
export async function traceCount({ Codes, found }: SentBill<unknown, CodesCheckResult>) {
  const before = [...linesOf(found)]
  if (before.every(([, { counted, stock }]) => isSame(counted, stock))) return undefined
  const rows = Codes.map((Code) => ({ Code, Stack: '0' }))
  const now = linesOf(await scannedStock.check(rows, unnoticed))
  const isEach = (field: keyof Line) =>
    before.every(([ID, line]) => isSame(line[field], now.get(ID)?.stock ?? Number.NaN))
  if (isEach('counted')) return '库存已与盘点结果一致'
  return isEach('stock') ? false : undefined
}
