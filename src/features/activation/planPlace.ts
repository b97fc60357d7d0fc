import type { ProducePlan } from '@/records/produce'
import { CurrentStoreID } from '@/utils/organisations'
import { Post } from '@/utils/request'

/** Where the bags of a finished plan lie. Some servers only name the warehouse, and want its id all the same. */
export async function placeOf({ Warehouse, WarehouseID }: ProducePlan) {
  if (WarehouseID) return { Warehouse, WarehouseID }
  const query = { PageSize: 1000, StoreID: CurrentStoreID() }
  const { ArrayData } = await Post('/api/Storage/Warehouses', query)
  const found = ArrayData.find(({ Name }) => Name === Warehouse)
  return { Warehouse: found ? Warehouse : '', WarehouseID: found?.ID ?? null }
}
