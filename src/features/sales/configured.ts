import { shareOut, sharesOf } from '@/features/bill/lines'
import type { ConfiguredSaleItem } from '@/records/sales'
import { $c, sumOf } from '@/utils/amounts/exact'
import { type SaleLine, saleItem, shareSale } from './saleLines'

/** Lets the user choose the batches of a line, which set its count, whatever an order asks for. */
export async function configure(line: SaleLine) {
  const shares = await shareSale({ ...line, row: { ...line.row, DemandItemID: 0 } })
  if (!shares) return
  line.limit = undefined
  shareOut(line, shares)
}

/** Converts a line, and adds the cost of its goods. */
export function configuredItem(line: SaleLine): ConfiguredSaleItem {
  const item = saleItem(line)
  const cost = sumOf((sharesOf(line) ?? []).map(({ units, cost }) => $c(units).multiply(cost)))
  return {
    ...item,
    TotalCost: cost.value,
    AvgCost: item.SaleCount ? cost.divide(item.SaleCount).value : 0,
  }
}
