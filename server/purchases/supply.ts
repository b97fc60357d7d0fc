import { materials } from '../company/materials'
import { suppliers } from '../company/suppliers'
import { type Handlers, Refusal } from '../handlers'
import { owed, settlementsOf } from '../money/settlements'
import { page } from '../paging'
import { total } from '../stock'
import { withStock } from '../stock/materials'
import { newNumber, ownOrganisation, recordHandlers } from '../storedRecords'
import type { World } from '../world'
import { purchases } from './purchases'

const supplier = recordHandlers(suppliers, 'ID', { ID: newNumber, TotalAmount: () => 0 })
const material = recordHandlers(materials, 'ItemID', {
  ItemID: (context) => `M${newNumber(context)}`,
  Status: () => 0 as const,
  AlarmCount: () => 0,
  StoreID: ownOrganisation,
})

/** Returns the total amount purchased from a supplier, without cancelled purchases. */
const boughtFrom = (world: World, ID: number) =>
  total(
    purchases(world)
      .filter(({ SupplierID, isCancelled }) => SupplierID === ID && !isCancelled)
      .flatMap(({ BillNo }) => settlementsOf(world, 'purchase', BillNo))
      .map(({ TotalAmount }) => TotalAmount),
  )

function mustBeNamed({ SupplierName }: { SupplierName?: string }) {
  if (!SupplierName?.trim()) throw new Refusal(-1, '企业名称不能为空')
}

export const supply: Handlers = {
  '/api/Storage/SuppliersIncludeTotalPurchase': (query, { world }) => {
    const found = page(supplier.list(world), query, ['SupplierName', 'Contacter', 'Address'])
    const ArrayData = found.ArrayData.map((row) => ({
      ...row,
      TotalAmount: boughtFrom(world, row.ID),
    }))
    return { ...found, ArrayData }
  },
  '/api/Storage/CreateSupplier': (sent, context) => {
    mustBeNamed(sent)
    return supplier.create({ ...sent, TotalAmount: 0 }, context)
  },
  '/api/Storage/EditSupplier': (sent, context) => {
    mustBeNamed({ ...supplier.read(sent, context), ...sent })
    return supplier.modify(sent, context)
  },
  '/api/Storage/DelSupplier': (query, context) => {
    if (owed(context.world, 'purchase', Number(query.ID)) > 0)
      throw new Refusal(-1, '尚有应付该供应商的欠款，不能删除')
    return supplier.remove(query, context)
  },
  '/api/Storage/StorageItems': (query, { world }) => {
    const excluded = query.ExcludeItemType?.split(',') ?? []
    const found = material
      .list(world)
      .filter(
        ({ Status, ItemType }) =>
          (query.Status === undefined || Status === query.Status) &&
          (!query.Type || ItemType === query.Type) &&
          !excluded.includes(ItemType),
      )
      .map((row) => withStock(world, row))
    return page(found, query, ['ItemName', 'ItemBrand', 'ItemType', 'ItemCode'])
  },
  '/api/Storage/StorageSingleItem': ({ ItemID }, { world }) =>
    materials(world).find((row) => row.ItemID === ItemID) ?? null,
  '/api/Storage/StorageItemTypes': (_, { world }) => [
    ...new Set(materials(world).map(({ ItemType }) => ItemType)),
  ],
  '/api/storage/CreateStorageItem': material.create,
  '/api/storage/ModifyStorageItem': material.modify,
  '/api/Storage/ChangeStorageItemStatus': ({ Status, ...query }, context) => {
    material.readOwn(query, context).Status = Status
    return null
  },
}
