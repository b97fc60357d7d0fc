import { expect, test } from 'vitest'
import { salesOrg } from '../company/organisations'
import { warehouses } from '../company/places'
import { settings } from '../company/settings'
import { testServers } from '../testing/testServers'

test('a record keeps the fields that the servers own, and ids are never reused', () => {
  const { world, on } = testServers()
  const post = on('A')
  const create = () => {
    post('/api/Storage/CreateWarehouse', { Name: '样品间', StoreID: 1 })
    return warehouses(world).slice(-1)[0]
  }
  const first = create()
  expect(first.StoreID).toBe(warehouses(world)[0].StoreID)
  post('/api/Storage/EditWarehouse', { ...first, StoreID: 1, Name: '样品库' })
  expect(warehouses(world).slice(-1)).toEqual([{ ...first, Name: '样品库' }])
  post('/api/Storage/DelWarehouse', { ID: first.ID })
  expect(() => post('/api/Storage/DelWarehouse', { ID: first.ID })).toThrow('不存在')
  expect(create().ID).not.toBe(first.ID)
  expect(() => post('/api/Storage/DelWarehouse', warehouses(world)[0])).toThrow('还有库存')
})

test('an organisation can see the records of another, but not change them', () => {
  const { world, on } = testServers()
  const post = on('A')
  post('/api/Storage/CreateWarehouse', { Name: '样品间' })
  post('/api/Store/SwitchAccountCurrentStore', { OrgID: salesOrg, DeviceID: 'A' })
  settings(world).EnableStoreOrg = '1'
  const [{ ID }] = post('/api/Storage/Warehouses', { Keyword: '样品间' }).ArrayData
  const [batch] = post('/api/TraceCode/QueryTraceCodeBatchs', {}).ArrayData
  const changes = [
    () => post('/api/TraceCode/BatchStartStopChange', { BatchID: batch.ID, Change: -1 }),
    () => post('/api/Storage/EditWarehouse', { ID, Name: '样品库' }),
    () => post('/api/Storage/DelWarehouse', { ID }),
    () => post('/api/Store/SetDefaultAccount', { AccountID: 31 }),
  ]
  for (const change of changes) expect(change).toThrow('其他组织')
})

test('the production lines of a workshop carry its new name, and go with it', () => {
  const post = testServers().on('A')
  const [{ FactoryID }] = post('/api/produce/QueryFactorys', {}).ArrayData
  const before = post('/api/produce/QueryPipelines', {}).TotalCount
  post('/api/produce/ModifyFactory', { FactoryID, FactoryName: '新烘焙车间' })
  const own = post('/api/produce/QueryPipelines', { Keyword: '新烘焙车间' }).TotalCount
  post('/api/Produce/DelFactory', { FactoryID })
  expect(post('/api/produce/QueryPipelines', {}).TotalCount).toBe(before - own)
})

test('a device keeps its name when it registers again', () => {
  const post = testServers().on('A')
  const device = {
    DeviceID: 'A',
    Remark: 'X 1',
    DeviceOS: 'android',
    DeviceOSVersion: '9',
    CID: '',
    DeviceType: '移动协同设备',
  }
  post('/api/store/SubmitStoreCollectDeviceInfo', device)
  post('/api/Store/ModifyStoreCollectDeviceName', { DeviceID: 'A', DeviceName: '门口手机' })
  post('/api/store/SubmitStoreCollectDeviceInfo', { ...device, DeviceOSVersion: '10' })
  expect(post('/api/Store/QueryStoreCollectDevices', { Keyword: '门口' }).ArrayData).toMatchObject([
    { DeviceName: '门口手机', DeviceOSVersion: '10' },
  ])
})
