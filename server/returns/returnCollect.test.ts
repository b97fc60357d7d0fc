import { expect, test } from 'vitest'
import type { RevokeInCheck } from '../../src/records/saleOut'
import { demoCodes, openingCode } from '../company/goods'
import { warehouses } from '../company/places'
import { ledger, stockLineOf } from '../scans/ledger'
import { testServers } from '../testing/testServers'

const CHECK = '/api/Collect/CheckProductStorageRevokeCollectTaskInfo'
const SUBMIT = '/api/Collect/SubmitProductStorageRevokeCollectTask'
const device = { IsFromCode: 1, IsSyncDevice: 1, SyncDeviceID: 'A' } as const
const [bag, other] = demoCodes.soldBags

const returned = (TaskID: string, WarehouseID: number, ...codes: string[]) =>
  ({
    TaskID,
    Type: 0,
    Customer: '江夏商行',
    WarehouseID,
    Products: [{ ProductNum: 1003, Codes: codes.map((Code) => ({ Code })) }],
  }) as unknown as RevokeInCheck

test('sold goods are returned once, into the chosen warehouse, and a carton with its remaining contents', () => {
  const { world, on } = testServers()
  const post = on('A')
  const [first, second] = warehouses(world).map(({ ID }) => ID)
  const [{ BillNo }] = post('/api/Collect/QueryProductStorageRevokeTasks', {}).ArrayData
  const result = post(CHECK, returned(BillNo, first, bag))
  expect(result.Products).toMatchObject([{ RevokeCount: 1, PlanCounts: [{ Count: 1 }] }])
  post(SUBMIT, { ...result, ...device })
  expect(() => post(SUBMIT, { ...result, ...device })).toThrow('不能重复提交')
  expect(() => post(CHECK, returned(BillNo, first, demoCodes.sold))).toThrow('不能重复提交')

  post(SUBMIT, { ...post(CHECK, returned('t', second, demoCodes.sold)), ...device })
  const placeOf = (code: string) => stockLineOf(world, ledger(world)[code]).WarehouseID
  expect(placeOf(bag)).toBe(first)
  expect(placeOf(demoCodes.sold)).toBe(second)
  expect(placeOf(other)).toBe(second)
})

test.each([
  ['没有销售记录', openingCode(3, 0, 1, 0)],
  ['没有入库记录', demoCodes.unknown],
])('a check refuses goods that were never sold: %s', (reason, code) => {
  const post = testServers().on('A')
  expect(() => post(CHECK, returned('t', 405, bag, code))).toThrow(
    expect.objectContaining({ code: -2, message: expect.stringContaining(reason) }),
  )
})

test("goods sold to another customer can't be returned", () => {
  const post = testServers().on('A')
  const from = (CustomerID: number) => ({ ...returned('t', 405, bag), CustomerID })
  expect(() => post(CHECK, from(8010))).toThrow('已销售给江夏区王秀英食品商行')
  post(CHECK, from(8001))
})
