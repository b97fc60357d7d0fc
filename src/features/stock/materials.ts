import type { StoragePurchaseItem } from '@/records/materialStock'
import type { StorageItemPackage } from '@/records/supply'
import { CurrentStoreID } from '@/utils/pageFunctions'
import { largestPackage } from '@/utils/QLib/packages'
import { ShowDate } from '@/utils/QLib/text'
import { type Measure, quantityText } from '@/utils/quantity'
import { Post } from '@/utils/request'
import type { Allocation, Batch } from './allocation'

/** Materials are counted in smallest units, and shown and typed in their largest package. */
export const measureOfMaterial = (item: StorageItemPackage): Measure =>
  largestPackage(item) ?? { unit: item.Unit, size: 1 }

/** The purchased batches from which a movement can take a material. */
export async function materialBatches(
  { ItemID, WarehouseID }: { ItemID: string; WarehouseID?: number },
  movement: Allocation['movement'],
): Promise<Batch[]> {
  const rows = await Post('/api/storage/StoragePurchaseItemByItemID', {
    ItemID,
    HaveSurplus: 1,
    StoreID: CurrentStoreID(),
    WarehouseID: WarehouseID ?? '',
    IsPicking: movement === '领料' ? 1 : '0',
  })
  return rows.map((row) => ({
    ...batchOfMaterial(row, { 原库存: quantityText(row.SurplusCount, measureOfMaterial(row)) }),
    limit: row.SurplusCount,
  }))
}

export const batchOfMaterial = (
  { ID, BillNo, BatchNo, ExpireDate, WarehouseName }: StoragePurchaseItem,
  facts: Batch['facts'],
): Batch => ({
  ID,
  title: BatchNo || BillNo,
  facts: {
    库存ID: ID,
    ...facts,
    采购单号: BillNo,
    过期日期: ShowDate(ExpireDate),
    所在库房: WarehouseName,
  },
})
