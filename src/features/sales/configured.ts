import { shareOut, sharesOf } from '@/features/bill/lines'
import type { ConfiguredSaleItem } from '@/records/sales'
import { $c, sumOf } from '@/utils/exact'
import { type SaleLine, saleItem, shareSale } from './saleLines'

/** Lets the user say from which batches goods come: their count follows, whatever an order wants. */
export async function configure(line: SaleLine) {
  const shares = await shareSale({ ...line, row: { ...line.row, DemandItemID: 0 } })
  if (!shares) return
  line.limit = undefined
  shareOut(line, shares)
}

/** A line with what its goods have cost, as the screens that sell them take it. */
export function configuredItem(line: SaleLine): ConfiguredSaleItem {
  const item = saleItem(line)
  const cost = sumOf((sharesOf(line) ?? []).map(({ units, cost }) => $c(units).multiply(cost)))
  return {
    ...item,
    TotalCost: cost.value,
    AvgCost: item.SaleCount ? cost.divide(item.SaleCount).value : 0,
  }
}
