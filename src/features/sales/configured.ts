import { assignBatches, chosenBatches } from '@/features/bill/lines'
import type { ConfiguredSaleItem } from '@/records/sales'
import { $c, sumOf } from '@/utils/amounts/exact'
import { askBatchesForSale, type SaleLine, saleItem } from './saleLines'

/** Lets the user choose the batches of a line, which set its count, whatever an order asks for. */
export async function askLineBatches(line: SaleLine) {
  const shares = await askBatchesForSale({ ...line, row: { ...line.row, DemandItemID: 0 } })
  if (!shares) return
  line.limit = undefined
  assignBatches(line, shares)
}

/** Converts a line, and adds the cost of its goods. */
export function configuredItem(line: SaleLine): ConfiguredSaleItem {
  const item = saleItem(line)
  const cost = sumOf((chosenBatches(line) ?? []).map(({ units, cost }) => $c(units).multiply(cost)))
  return {
    ...item,
    TotalCost: cost.value,
    AvgCost: item.SaleCount ? cost.divide(item.SaleCount).value : 0,
  }
}
