import { scannedGoods } from '@/features/stock/goodsCards'
import type { CodesCheckResult, ScannedGoods } from '@/records/stockScans'
import { $c } from '@/utils/exact'
import { countOf } from '@/utils/goodsText'
import { Post, quiet } from '@/utils/request'
import type { CheckedWarehouse } from './CheckedStock.vue'
import type { ScannedRow } from './scanBill'

/** Goods as bills of scanned stock find them; the caller tells a refusal. */
export const scannedStock = {
  check: (Codes: ScannedRow[], options = quiet) =>
    Post('/api/Collect/CheckProductStorageCodes', { Codes }, options),
  show: ({ Products }: CodesCheckResult): CheckedWarehouse[] =>
    Products.map(({ WarehouseName, PlanProducts }) => ({
      name: WarehouseName,
      cards: PlanProducts.map(scannedGoods),
    })),
}

/** What a count has missed of each line of stock, whose packages may be of several sizes. */
export function missingGoods({ Products }: CodesCheckResult): string[] {
  const goods = Products.flatMap(({ PlanProducts }) => PlanProducts)
  const lines = [...new Map(goods.map((line) => [line.StorageID, line])).values()]
  return lines.flatMap((line) => {
    const { StorageID, BatchNo, ProductName, PackageWeight, SurplusCount } = line
    const sizeOf = (other: ScannedGoods) =>
      other === line ? 1 : other.PackageWeight / PackageWeight
    const counted = goods
      .filter((other) => other.StorageID === StorageID)
      .reduce((sum, other) => sum.add($c(other.Count).multiply(sizeOf(other))), $c(0))
    const missing = $c(SurplusCount).subtract(counted).value
    // Servers round what is no whole number of packages.
    const isMissing = missing > SurplusCount / 10_000
    return isMissing ? `【${BatchNo}】${ProductName} 盘亏 ${countOf(missing, line)}` : []
  })
}
