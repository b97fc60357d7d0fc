import type { BillLine } from '@/features/bill/lines'
import { measureOfMaterial } from '@/features/stock/materials'
import type { StorageDemandItem } from '@/records/needs'
import type { StorageItem } from '@/records/supply'
import { StorageItemPackageName } from '@/utils/QLib/packages'

export type NeedLine = BillLine<StorageItem | StorageDemandItem>

export const needLine = (row: StorageItem | StorageDemandItem): NeedLine => ({
  ID: row.ItemID,
  row,
  name: row.ItemName,
  packing: StorageItemPackageName(row),
  measure: measureOfMaterial(row),
  remark: row.Remark,
  ...('DemandCount' in row && { count: row.DemandCount }),
})
