import { expect, test } from 'vitest'
import type { SaleOutCheck } from '../src/records/saleOut'
import { demoCodes } from './company/goods'
import { ledger } from './ledger'
import { testServers } from './testServers'

const mixed = (TaskID: string, ...codes: string[]) =>
  ({
    TaskID,
    Type: -1,
    Saler: '江夏商行',
    SalerID: 8002,
    Products: [{ ProductID: 'Chaos', CollectCount: 1, Codes: codes.map((Code) => ({ Code })) }],
  }) as SaleOutCheck

const CHECK = '/api/Collect/CheckProductSaleOutCollectTaskInfo'
const SHIP = '/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver'
const device = { IsFromCode: 1, IsSyncDevice: 1, SyncDeviceID: 'A' } as const

test('a shipment takes a package with all that is in it to the customer, once', () => {
  const { world, on } = testServers()
  const post = on('A')
  const result = post(CHECK, mixed('t', demoCodes.carton))
  expect(result.Items).toMatchObject([{ Name: '核桃桃酥', SaleCount: 1, PackageUnit: '箱' }])
  post(SHIP, { ...result, ...device })
  const sold = Object.values(ledger(world)).filter(({ BillNo }) => BillNo.includes('-01'))
  expect(sold).toHaveLength(9)
  expect(() => post(SHIP, { ...result, ...device })).toThrow('不能重复提交')
  expect(post('/api/TraceCode/QueryCodeInfo', { Code: demoCodes.carton })?.Code?.Status).toBe(2)
})

test.each([
  ['没有入库记录', demoCodes.unknown],
  ['不属于本企业', demoCodes.foreign],
  ['已销售给', demoCodes.sold],
])('a check refuses a code: %s', (reason, code) => {
  const post = testServers().on('A')
  expect(() => post(CHECK, mixed('t', demoCodes.bag, code))).toThrow(
    expect.objectContaining({
      code: -2,
      data: { Code: code },
      message: expect.stringContaining(reason),
    }),
  )
})

test('a locked batch stays, the rest may leave', () => {
  const post = testServers().on('A')
  const { Items, DelaySaleCodes } = post(CHECK, mixed('t', demoCodes.bag, demoCodes.locked))
  expect(Items).toHaveLength(1)
  expect(DelaySaleCodes).toMatchObject([{ Code: demoCodes.locked }])
})
