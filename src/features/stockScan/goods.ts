import { scannedGoods } from '@/features/stock/goodsCards'
import type { CodesCheckResult } from '@/records/stockScans'
import { noToast, Post } from '@/utils/servers/request'
import type { CheckedWarehouse } from './CheckedStock.vue'
import type { ScannedRow } from './scanBill'

/** Checks the codes of goods, and shows the result. The caller reports a refusal. */
export const scannedStock = {
  check: (Codes: ScannedRow[], options = noToast) =>
    Post('/api/Collect/CheckProductStorageCodes', { Codes }, options),
  show: ({ Products }: CodesCheckResult): CheckedWarehouse[] =>
    Products.map(({ WarehouseName, PlanProducts }) => ({
      name: WarehouseName,
      cards: PlanProducts.map(scannedGoods),
    })),
}
