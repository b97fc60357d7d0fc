import { mapRows, type WantedPage } from '@/components/chooser/choosing'
import { showPurchase } from '@/features/bill/billPages'
import type { StoragePurchaseItem } from '@/records/materialStock'
import type { ListedItem, StorageItemPackage, StoredItem } from '@/records/supply'
import { sumOf } from '@/utils/amounts/exact'
import { type Measure, quantityText } from '@/utils/amounts/quantity'
import { CurrentStoreID } from '@/utils/organisations'
import { shownCount } from '@/utils/QLib/numbers'
import { largestPackage, StorageItemPackageName } from '@/utils/QLib/packages'
import { ShowDate } from '@/utils/QLib/text'
import { Post } from '@/utils/servers/request'
import type { Allocation, Batch, Movement, Share } from './allocation'
import type { BillPurpose } from './stockLines'
import { brandText, type Ware, weighed } from './wares'

/** Materials are counted in smallest units, but shown and typed in their largest package. */
export function measureOfMaterial(item: StorageItemPackage): Measure {
  const largest = largestPackage(item)
  if (!largest || largest.size === 1) return { unit: item.Unit, size: 1 }
  return { ...largest, smallUnit: item.Unit }
}

export const materialWare = (row: StoredItem): Ware<StoredItem> => ({
  row,
  ID: row.ItemID,
  name: row.ItemName,
  packing: StorageItemPackageName(row),
  type: row.ItemType,
  brand: brandText(row.ItemBrand),
  measure: measureOfMaterial(row),
  weight: row.Weight,
  weightUnit: row.WeightUnit,
  stock: row.SurplusCount,
  note: row.Remark,
})

export const listedWare = ({ SurplusCount, ...row }: ListedItem): Ware<StoredItem> => ({
  ...materialWare({ ...row, SurplusCount: SurplusCount ?? 0 }),
  isStockUnknown: SurplusCount === undefined,
})

const queryMaterials = (wanted: WantedPage) =>
  mapRows(
    Post('/api/Storage/StorageWarehouseItems', {
      ...wanted,
      ItemType: '',
      Status: 0,
      StoreID: CurrentStoreID(),
    }),
    listedWare,
  )

const queryStored = (wanted: WantedPage & { IsPicking?: '1' }) =>
  mapRows(
    Post('/api/Storage/StorageItemsCount', { ...wanted, StoreID: CurrentStoreID() }),
    materialWare,
  )

/** Reads the stock of a material in the user's organisation or one warehouse; 0 if it never was there. */
export async function readMaterial({ row }: Ware<StoredItem>, WarehouseID?: number) {
  const { ItemID } = row
  const place = WarehouseID ? { WarehouseID } : { StoreID: CurrentStoreID() }
  const found = await Post('/api/storage/StorageSingleItemCount', { ItemID, ...place })
  return materialWare(found ?? { ...row, SurplusCount: 0 })
}

/** Reads how much of a material can be picked, as some may be expired or have failed acceptance. */
async function readPickable(ware: Ware<StoredItem>) {
  const [stored, batches] = await Promise.all([
    readMaterial(ware),
    materialBatches(ware.row, '领料'),
  ])
  return { ...stored, stock: sumOf(batches.map(({ limit }) => limit)).value }
}

/** What all bills of materials except transfers have in common. */
export const materialBill = (purpose: BillPurpose) => ({
  purpose,
  query: queryMaterials,
  emptyHint: '请先在【物料管理】中新增',
  read: (ware: Ware<StoredItem>) => (purpose === '领料' ? readPickable(ware) : readMaterial(ware)),
  ...(purpose === '领料'
    ? {
        queryStock: (wanted: WantedPage) => queryStored({ ...wanted, IsPicking: '1' }),
        queryRows: queryStored,
      }
    : { queryStock: queryStored }),
  facts: (ware: Ware<StoredItem>) => ({
    类型: ware.type,
    品牌: ware.brand,
    [purpose === '盘点' ? '记录数量' : '库存余量']: `${weighed(ware)} 全部库房`,
    规格: ware.packing,
  }),
  batches: ({ row }: Ware<StoredItem>, movement: Movement) => materialBatches(row, movement),
})

/** Converts the batches of a line to the form in which bills send them. */
export const materialShares = (shares?: Share[]) =>
  shares
    ? JSON.stringify(
        shares.map(({ ID, units, remark }) => ({ ID, OutCount: units, OutRemark: remark })),
      )
    : ''

interface BatchOptions {
  WarehouseID?: number
  measureOf?: typeof measureOfMaterial
}

/** Returns the purchased batches that a movement can take from, or those in one warehouse. */
export async function materialBatches(
  { ItemID }: { ItemID: string },
  movement: Allocation['movement'],
  { WarehouseID, measureOf = measureOfMaterial }: BatchOptions = {},
): Promise<Batch[]> {
  const rows = await Post('/api/storage/StoragePurchaseItemByItemID', {
    ItemID,
    HaveSurplus: 1,
    StoreID: CurrentStoreID(),
    WarehouseID: WarehouseID ?? '',
    IsPicking: movement === '领料' ? 1 : '0',
  })
  return rows.map((row) => ({
    ...toBatch(row),
    state: `原库存：${quantityText(row.SurplusCount, measureOf(row))}`,
    limit: row.SurplusCount,
  }))
}

/** Returns the batches from which a plan got a material. They can take back what they gave. */
export async function pickedMaterials(ItemID: string, ProducePlanID: string): Promise<Batch[]> {
  const query = { ItemID, ProducePlanID, StoreID: CurrentStoreID() }
  const rows = await Post('/api/storage/QueryStorageItemPickingLog', query)
  return rows.map((row) => ({
    ...toBatch(row),
    state: `领料数量：${shownCount(row.PickingCount, 4)} ${row.Unit}`,
    limit: row.PickingCount,
  }))
}

const toBatch = ({
  ID,
  BillNo,
  BatchNo,
  ExpireDate,
  WarehouseName,
}: StoragePurchaseItem): Batch => ({
  ID,
  title: BatchNo || BillNo,
  facts: {
    库存ID: ID,
    采购单号: { text: BillNo, open: () => showPurchase(BillNo) },
    过期日期: ShowDate(ExpireDate),
    所在库房: WarehouseName,
  },
})
