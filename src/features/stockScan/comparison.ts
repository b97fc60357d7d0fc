import type { Card } from '@/components/card'
import type { ProductStorageTransferApplyBill } from '@/records/productStock'
import type { CodesCheckResult } from '@/records/stockScans'
import { $c, difference } from '@/utils/amounts/exact'
import { ToPackageName } from '@/utils/amounts/packageNames'
import { shownCount } from '@/utils/QLib/numbers'

export type WantedGoods = Pick<
  ProductStorageTransferApplyBill['Items'][number],
  'ProductID' | 'ProductPackageID' | 'Name' | 'ProductPackageName' | 'PackageUnit' | 'TransferCount'
>

/** Packages of one size: how many were asked for and how many were scanned. */
interface Compared {
  name: string
  packageName: string
  unit: string
  /** 0 if nobody asked for them. */
  wanted: number
  count: number
}

/** Compares what was scanned, in all batches and warehouses, with what an application asks for. */
export function compare(wanted: WantedGoods[], { Products }: CodesCheckResult): Compared[] {
  const goods = new Map<string, Compared>()
  function add(
    line: Omit<WantedGoods, 'Name' | 'TransferCount'>,
    name: string,
    field: 'wanted' | 'count',
    more: number,
  ) {
    const key = `${line.ProductID} ${line.ProductPackageID}`
    const { ProductPackageName: packageName, PackageUnit: unit } = line
    const same = goods.get(key) ?? { name, packageName, unit, wanted: 0, count: 0 }
    goods.set(key, { ...same, [field]: $c(same[field]).add(more).value })
  }
  // Auditors may reduce a line to 0.
  for (const line of wanted.filter(({ TransferCount }) => TransferCount > 0))
    add(line, line.Name, 'wanted', line.TransferCount)
  for (const line of Products.flatMap(({ PlanProducts }) => PlanProducts))
    add(line, line.ProductName, 'count', line.Count)
  return [...goods.values()]
}

export const hasWantedCount = ({ wanted, count }: Compared) => difference(wanted, count) === 0

export const comparedGoods = (goods: Compared): Card => ({
  title: goods.name,
  state: {
    text: `${shownCount(goods.count)}${goods.unit}${goods.wanted ? `/${shownCount(goods.wanted)}${goods.unit}` : ''}`,
    tone: hasWantedCount(goods) ? 'good' : 'bad',
  },
  facts: { 规格: ToPackageName(goods.packageName) },
})
