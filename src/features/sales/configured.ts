import { sharesOf } from '@/features/bill/lines'
import type { ConfiguredSaleItem } from '@/records/sales'
import { $c } from '@/utils/exact'
import { type SaleLine, saleItem, shareSale } from './saleLines'

/** Lets the user say from which batches goods come: their count follows, whatever an order wants. */
export async function configure(line: SaleLine) {
  const shares = await shareSale({ ...line, row: { ...line.row, DemandItemID: 0 } })
  if (!shares) return
  const units = shares.reduce((sum, share) => sum.add(share.units), $c(0)).value
  line.limit = undefined
  line.count = units
  line.allotment = { units, shares }
}

/** A line with what its goods have cost, as the screens that sell them take it. */
export function configuredItem(line: SaleLine): ConfiguredSaleItem {
  const item = saleItem(line)
  const cost = (sharesOf(line) ?? []).reduce(
    (sum, { units, cost = 0 }) => sum.add($c(units).multiply(cost)),
    $c(0),
  )
  return {
    ...item,
    TotalCost: cost.value,
    AvgCost: item.SaleCount ? cost.divide(item.SaleCount).value : 0,
  }
}
