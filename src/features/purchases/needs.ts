import type { BillLine } from '@/features/bill/lines'
import { measureOfMaterial } from '@/features/stock/materials'
import type { StorageDemandItem } from '@/records/needs'
import type { StorageItem } from '@/records/supply'
import { StorageItemPackageName } from '@/utils/QLib/packages'
import { inPackages } from '@/utils/quantity'

/** Counts are typed in the largest package. */
export type NeedLine = BillLine<StorageItem | StorageDemandItem>

export const needLine = (row: StorageItem | StorageDemandItem): NeedLine => {
  const measure = measureOfMaterial(row)
  return {
    ID: row.ItemID,
    row,
    name: row.ItemName,
    packing: StorageItemPackageName(row),
    measure,
    remark: row.Remark,
    ...('DemandCount' in row && { count: inPackages(row.DemandCount, measure) }),
  }
}
