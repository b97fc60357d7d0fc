import { factories, pipelines, warehouses } from './company/places'
import { staff } from './company/staff'
import { type Handlers, Refusal } from './handlers'
import { page } from './paging'

export const administration: Handlers = {
  '/api/store/SearchStoreStaffs': (query, { world }) => {
    const { RoleName, StoreID } = query
    const found = staff(world).filter(
      ({ RoleNames, OrgIDs }) =>
        (!RoleName || RoleNames?.split(',').includes(RoleName)) &&
        (!StoreID || OrgIDs.includes(Number(StoreID))),
    )
    return page(found, query, ['StaffName', 'StaffPhoneNum'])
  },
  '/api/Store/DelStoreStaffAccount': ({ StaffID }, { world }) => {
    const member = staff(world).find((other) => other.StaffID === Number(StaffID))
    if (!member) throw new Refusal(-1, '员工不存在')
    member.Account = null
    return null
  },
  '/api/Storage/Warehouses': (query, { world }) => {
    const types = query.Types ? query.Types.split(',') : undefined
    const found = warehouses(world).filter(
      ({ Type, StoreID }) =>
        (!types || (Type && types.includes(Type))) && String(StoreID) !== String(query.ExStoreID),
    )
    return page(found, query, ['Name', 'Location'])
  },
  '/api/produce/QueryFactorys': (query, { world }) =>
    page(factories(world), query, ['FactoryName', 'FactoryLocation']),
  '/api/produce/QueryPipelines': (query, { world }) => {
    const found = pipelines(world).filter(
      ({ FactoryID }) => !query.FactoryID || FactoryID === Number(query.FactoryID),
    )
    return page(found, query, ['PipelineName', 'FactoryName'])
  },
}
