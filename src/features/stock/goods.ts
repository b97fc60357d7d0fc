import { mapRows, type WantedPage } from '@/components/chooser/choosing'
import type { Fact } from '@/components/Facts.vue'
import type { ProductStorage, ProductStorageGroup, StoredPackage } from '@/records/productStock'
import { packageCountText } from '@/utils/amounts/goodsText'
import { ToPackageName } from '@/utils/amounts/packageNames'
import type { Measure } from '@/utils/amounts/quantity'
import { CurrentStoreID, IsSelfOrg, ToOrgName } from '@/utils/organisations'
import { formatTime } from '@/utils/QLib/dates'
import { ShowDate } from '@/utils/QLib/text'
import { Post } from '@/utils/servers/request'
import { type Allocation, type Batch, type Movement, movements, type Share } from './allocation'
import type { BillPurpose } from './stockLines'
import { brandText, type Ware, weighed } from './wares'

/** Goods are counted in the package in which they are stored. */
export const measureOfGoods = ({ PackageUnit }: Pick<StoredPackage, 'PackageUnit'>): Measure => ({
  unit: PackageUnit,
  size: 1,
})

export const goodsWare = (row: ProductStorageGroup): Ware<ProductStorageGroup> => ({
  row,
  ID: row.ProductPackageID,
  name: row.Name,
  packing: ToPackageName(row.ProductPackageName),
  type: row.Type,
  brand: brandText(row.Brand),
  measure: measureOfGoods(row),
  weight: row.PackageWeight,
  weightUnit: row.LiteWeightUnit,
  stock: row.SurplusCount,
})

/** Lists the goods of the user's organisation, or those in one warehouse. */
export const queryGoods = (wanted: WantedPage & { WarehouseID?: number; Status?: 0 }) =>
  mapRows(
    Post('/api/Product/QueryProductStoragesGroupByPackage', {
      ...wanted,
      ItemType: '',
      StoreID: wanted.WarehouseID ? undefined : CurrentStoreID(),
    }),
    goodsWare,
  )

/** What all bills of goods except transfers have in common. */
export const goodsBill = (purpose: BillPurpose) => ({
  purpose,
  query: queryGoods,
  emptyHint: '产品入库后才会列出',
  facts: (ware: Ware<ProductStorageGroup>) => ({
    类型: ware.type,
    [purpose === '盘点' ? '记录数量' : '库存余量']: `${weighed(ware)} 全部库房`,
    规格: ware.packing,
  }),
  batches: ({ row }: Ware<ProductStorageGroup>, movement: Movement) => goodsBatches(row, movement),
})

/** Converts the batches of a line to the form in which bills send them. */
export const goodsShares = (shares?: Share[], isGain = false) =>
  shares &&
  JSON.stringify(
    shares.map(({ ID: StorageID, units, remark }) =>
      isGain
        ? { StorageID, InCount: units, InRemark: remark }
        : { StorageID, OutCount: units, OutRemark: remark },
    ),
  )

interface WantedGoods extends Pick<StoredPackage, 'ProductPackageID'> {
  ProductID?: string
}

/** Returns the batches of a package that a movement can take from or add to, or those in one warehouse. */
export async function goodsBatches(
  { ProductPackageID, ProductID }: WantedGoods,
  movement: Allocation['movement'],
  WarehouseID?: number,
): Promise<Batch[]> {
  const isOut = movements[movement] === '出库'
  const rows = await Post('/api/product/QueryProductStorageByProduceID', {
    ProductPackageID,
    ProductID,
    // Returned goods may belong to a batch of another organisation.
    StoreID: movement === '退货' ? undefined : CurrentStoreID(),
    WarehouseID,
    HaveSurplus: isOut ? 1 : undefined,
    // Locked batches can't be sold, but can still be moved.
    IsSale: movement === '销售' ? 1 : undefined,
  })
  return rows.map((row) => ({
    ...toBatch(row),
    state: `原库存：${packageCountText(row.SurplusCount, row)}`,
    limit: isOut ? row.SurplusCount : undefined,
    cost: row.ReallyCost,
    number: row.ProduceBatchNo,
  }))
}

/** Returns the batches from which a plan got a package. They can take back what they gave. */
export async function pickedGoods(ItemID: string, ProducePlanID: string): Promise<Batch[]> {
  const query = { ItemID, ProducePlanID, StoreID: CurrentStoreID() }
  const rows = await Post('/api/produce/QueryProductStorageItemPickingLog', query)
  return rows.map((row) => ({
    ...toBatch(row),
    state: `领料数量：${packageCountText(row.PickingCount, row)}`,
    limit: row.PickingCount,
  }))
}

/** Marks expired goods. They can be moved and written off, but shouldn't be used. */
function expiry(ExpireDate: string): Fact {
  const date = ShowDate(ExpireDate)
  const isOver = date !== '' && formatTime(ExpireDate) <= formatTime(new Date())
  return isOver ? { text: `${date} 已过期`, tone: 'bad' } : date
}

/** Other organisations often have warehouses of the same names. */
const placeOf = ({ StoreID, Warehouse }: Pick<ProductStorage, 'StoreID' | 'Warehouse'>) =>
  StoreID && !IsSelfOrg(StoreID) ? `${ToOrgName(StoreID)} ${Warehouse}` : Warehouse

const toBatch = ({
  StorageID,
  ProduceBatchNo,
  ProductionDate,
  ExpireDate,
  ProductPackageName,
  ...stock
}: ProductStorage): Batch => ({
  ID: StorageID,
  title: ProduceBatchNo,
  place: placeOf(stock),
  facts: {
    库存ID: StorageID,
    // Tells old goods from new ones if they don't expire.
    生产日期: ShowDate(ProductionDate),
    过期日期: expiry(ExpireDate),
    所在库房: placeOf(stock),
    生产规格: ToPackageName(ProductPackageName),
  },
})
