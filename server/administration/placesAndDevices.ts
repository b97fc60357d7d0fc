import type { Request } from '../../src/records'
import type { StoreCollectDevice } from '../../src/records/company'
import { now } from '../clock'
import { actionLogs, backgroundTasks } from '../company/activity'
import { devices } from '../company/devices'
import { equipments } from '../company/equipment'
import { factories, pipelines, warehouses } from '../company/places'
import { staff } from '../company/staff'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { isWanted, page } from '../paging'
import { isInStock, stockWhere } from '../stock'
import { newNumber, ownOrganisation, recordHandlers, removeWhere } from '../storedRecords'
import type { World } from '../world'

const warehouse = recordHandlers(warehouses, 'ID', { ID: newNumber, StoreID: ownOrganisation })
const factory = recordHandlers(factories, 'FactoryID', {
  FactoryID: newNumber,
  StoreID: ownOrganisation,
})
const pipeline = recordHandlers(pipelines, 'PipelineID', {
  PipelineID: newNumber,
  StoreID: ownOrganisation,
  CreateTime: now,
  CheckTime: () => '',
})
const device = recordHandlers(devices, 'DeviceID', { DeviceID: () => '' })

const userOf = (world: World, { BindStaffName }: StoreCollectDevice) =>
  staff(world).find(({ StaffName }) => StaffName === BindStaffName)

function queryDevices(
  query: Request<'/api/Store/QueryStoreCollectDevices'>,
  { world }: Pick<MemberContext, 'world'>,
) {
  const { Types, Role, StoreID } = query
  const found = devices(world).filter((row) => {
    const user = userOf(world, row)
    return (
      isWanted(row.DeviceType, Types) &&
      (!Role || user?.IsSuper || user?.RoleNames?.split(',').includes(Role)) &&
      (!StoreID || user?.OrgIDs.includes(Number(StoreID)))
    )
  })
  return page(found, query, ['DeviceName', 'Remark', 'DeviceID', 'BindStaffName'])
}

export const administration: Handlers = {
  '/api/Storage/Warehouses': (query, { world }) => {
    const found = warehouse
      .list(world)
      .filter(
        ({ Type, StoreID }) =>
          isWanted(Type, query.Types) && String(StoreID) !== String(query.ExStoreID),
      )
    return page(found, query, ['Name', 'Location'])
  },
  '/api/Storage/CreateWarehouse': warehouse.create,
  '/api/Storage/EditWarehouse': warehouse.modify,
  '/api/Storage/DelWarehouse': (query, context) => {
    if (stockWhere(context.world, { WarehouseID: query.ID }).some(isInStock))
      throw new Refusal(-1, '库房中还有库存，不能删除')
    return warehouse.remove(query, context)
  },
  '/api/produce/QueryFactorys': (query, { world }) =>
    page(factory.list(world), query, ['FactoryName', 'FactoryLocation']),
  '/api/produce/CreateFactory': factory.create,
  '/api/produce/ModifyFactory': (sent, context) => {
    const { FactoryID, FactoryName } = factory.modify(sent, context)
    for (const own of [...pipelines(context.world), ...equipments(context.world)])
      if (own.FactoryID === FactoryID) own.FactoryName = FactoryName
  },
  '/api/Produce/DelFactory': (query, context) => {
    factory.remove(query, context)
    removeWhere(pipelines(context.world), ({ FactoryID }) => FactoryID === query.FactoryID)
    return null
  },
  '/api/produce/QueryPipelines': (query, { world }) => {
    const found = pipeline
      .list(world)
      .filter(({ FactoryID }) => !query.FactoryID || FactoryID === Number(query.FactoryID))
    return page(found, query, ['PipelineName', 'FactoryName'])
  },
  '/api/produce/CreatePipeline': pipeline.create,
  '/api/produce/ModifyPipeline': pipeline.modify,
  '/api/Produce/DelPipeline': pipeline.remove,
  '/api/store/SubmitStoreCollectDeviceInfo': (info, { world, member }) => {
    const known = devices(world).find(({ DeviceID }) => DeviceID === info.DeviceID)
    const current = { ...info, BindStaffName: member.StaffName }
    if (known) Object.assign(known, current)
    else devices(world).unshift({ ...current, DeviceName: '', BindTime: now() })
    return null
  },
  '/api/Store/QueryStoreCollectDevices': queryDevices,
  '/api/Store/QueryStoreOrgCollectDevices': (query, context) => {
    const found = queryDevices(query, context)
    const ArrayData = found.ArrayData.map((row) => {
      const { StaffName = '', StaffID = 0, Orgs = '' } = userOf(context.world, row) ?? {}
      return { ...row, StaffName, BindStaffID: StaffID, Orgs }
    })
    return { ...found, ArrayData }
  },
  '/api/Store/QuerySingleStoreCollectDevice': ({ DeviceID }, { world }) =>
    devices(world).find((row) => row.DeviceID === DeviceID) ?? null,
  '/api/Store/ModifyStoreCollectDeviceName': device.modify,
  '/api/Store/DelStoreCollectDevice': device.remove,
  '/api/Store/QueryBackgroundTasks': (query, { world }) =>
    page(backgroundTasks(world), query, ['TaskDesc', 'TaskType', 'CreaterName']),
  '/api/Store/QueryStoreActionLogs': (query, { world }) =>
    page(actionLogs(world), query, ['Type', 'Content', 'Creater'], 'LogTime'),
}
