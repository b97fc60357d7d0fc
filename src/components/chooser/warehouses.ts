import type { Request } from '@/records'
import type { Warehouse } from '@/records/company'
import { isSameId } from '@/records/ids'
import { store } from '@/store'
import { orgsEnabled } from '@/utils/organisations'
import { Post } from '@/utils/servers/request'
import { mapRows } from './choosing'

/** A warehouse, with the name of its organisation if the company works with several. */
export type ListedWarehouse = Warehouse & { Org?: string }

export type WarehouseQuery = Request<'/api/Storage/Warehouses'>

export const orgOf = ({ StoreID }: Pick<Warehouse, 'StoreID'>) =>
  orgsEnabled() ? store.Orgs.find((org) => isSameId(org.StoreID, StoreID))?.OrgName : undefined

export const queryWarehouses = (query: WarehouseQuery) =>
  mapRows(
    Post('/api/Storage/Warehouses', query),
    (warehouse): ListedWarehouse => ({ ...warehouse, Org: orgOf(warehouse) }),
  )
