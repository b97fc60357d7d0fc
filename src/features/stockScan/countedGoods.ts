import type { CodesCheckResult, ScannedGoods } from '@/records/stockScans'
import { $c } from '@/utils/amounts/exact'
import { packageCountText } from '@/utils/amounts/goodsText'
import { unitsByName } from '@/utils/QLib/packages'
import { noFeedback } from '@/utils/servers/request'
import { wasSentLongAgo } from '@/utils/servers/slowServers'
import type { Trace } from '@/utils/TaskManager/evidence'
import { scannedStock } from './goods'
import type { SentBill } from './scanBill'

interface Line {
  goods: ScannedGoods
  /** Weight of what was scanned. */
  counted: number
  stock: number
}

/** Adds up each line of stock by weight, as its packages may differ in size. */
function linesOf({ Products }: CodesCheckResult) {
  const lines = new Map<number, Line>()
  for (const goods of Products.flatMap(({ PlanProducts }) => PlanProducts)) {
    const { StorageID, Count, SurplusCount } = goods
    const weight = weightOf(goods)
    const counted = (lines.get(StorageID)?.counted ?? 0) + Count * weight
    lines.set(StorageID, { goods, counted, stock: SurplusCount * weight })
  }
  return lines
}

/** Packages without a weight count alike. */
const weightOf = ({ PackageWeight }: ScannedGoods) => Number(PackageWeight) || 1

/**
 * Tolerates small differences, as servers round what isn't a whole number of packages: one of 24 bags is 0.0417
 * boxes, or 1.0008 bags. Half of a smallest unit already counts.
 */
function isSame(one: number, other: number, goods: ScannedGoods) {
  const part = Math.min(0.01, 0.5 / unitsByName(goods.ProductPackageName))
  return Math.abs(one - other) <= Math.max(one / 10_000, other / 10_000, weightOf(goods) * part)
}

/** Describes what a count has missed of each line of stock. */
export const missingGoods = (found: CodesCheckResult): string[] =>
  [...linesOf(found).values()]
    .filter(({ goods, counted, stock }) => counted < stock && !isSame(counted, stock, goods))
    .map(({ goods, counted, stock }) => {
      const missing = $c(stock).subtract(counted).divide(weightOf(goods)).value
      return `【${goods.BatchNo}】${goods.ProductName} 盘亏 ${packageCountText(missing, goods)}`
    })

/**
 * Finds out whether a count was booked: it was if stock has become what was counted, and wasn't if stock is
 * still unchanged once slow servers are done. Until then, a repeat could be booked too, and overwrite stock
 * that has moved meanwhile. All other counts are untraceable, such as those without a difference.
 */
export async function traceCount(
  { Codes, found }: SentBill<unknown, CodesCheckResult>,
  CreateTime: string,
): Promise<Trace> {
  const before = [...linesOf(found)]
  if (before.every(([, { goods, counted, stock }]) => isSame(counted, stock, goods)))
    return 'untraceable'
  const rows = Codes.map((Code) => ({ Code, Stack: '0' }))
  const now = linesOf(await scannedStock.check(rows, noFeedback))
  const isEach = (field: 'counted' | 'stock') =>
    before.every(([ID, line]) => isSame(line[field], now.get(ID)?.stock ?? Number.NaN, line.goods))
  if (isEach('counted')) return { seen: '库存已与盘点结果一致' }
  return isEach('stock') && wasSentLongAgo(CreateTime) ? 'notFound' : 'untraceable'
}
