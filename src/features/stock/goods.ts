import type { ProductStorage, StoredPackage } from '@/records/productStock'
import { CurrentStoreID, ToPackageName } from '@/utils/pageFunctions'
import { ShowDate } from '@/utils/QLib/text'
import type { Measure } from '@/utils/quantity'
import { Post } from '@/utils/request'
import { type Allocation, type Batch, movements } from './allocation'

/** Goods are counted in the package in which they lie in stock. */
export const measureOfGoods = ({ PackageUnit }: Pick<StoredPackage, 'PackageUnit'>): Measure => ({
  unit: PackageUnit,
  size: 1,
})

interface WantedGoods extends Pick<StoredPackage, 'ProductPackageID'> {
  ProductID?: string
  WarehouseID?: number
}

/** The batches of a package that a movement can take from or bring something onto. */
export async function goodsBatches(
  { ProductPackageID, ProductID, WarehouseID }: WantedGoods,
  movement: Allocation['movement'],
): Promise<Batch[]> {
  const isOut = movements[movement] === '出库'
  const rows = await Post('/api/product/QueryProductStorageByProduceID', {
    ProductPackageID,
    ProductID,
    StoreID: CurrentStoreID(),
    WarehouseID,
    HaveSurplus: isOut ? 1 : undefined,
  })
  return rows.map((row) => ({
    ...batchOfGoods(row, { 原库存: `${row.SurplusCount} ${row.PackageUnit}` }),
    limit: isOut ? row.SurplusCount : undefined,
  }))
}

export const batchOfGoods = (
  { StorageID, ProduceBatchNo, ExpireDate, ProductPackageName, Warehouse }: ProductStorage,
  facts: Batch['facts'],
): Batch => ({
  ID: StorageID,
  title: ProduceBatchNo,
  facts: {
    库存ID: StorageID,
    ...facts,
    过期日期: ShowDate(ExpireDate),
    所在库房: Warehouse,
    生产规格: ToPackageName(ProductPackageName),
  },
})
