import { expect, test } from 'vitest'
import type { SaleOutCheck } from '../../src/records/saleOut'
import { demoCodes, openingCode } from '../company/goods'
import { ledger, stockLineOf } from '../scans/ledger'
import { testServers } from '../testing/testServers'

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

test('a sale bill waits until its goods are collected', () => {
  const post = testServers().on('A')
  const [{ BillNo, Saler }] = post('/api/Collect/QueryProductSaleTasks', {}).ArrayData
  const status = () => post('/api/bill/ProductSaleBillAndItems', { BillNo })?.BillInfo
  expect(status()).toMatchObject({ Saler, BillStatus: 3 })
  post(SHIP, { ...post(CHECK, mixed(BillNo, demoCodes.carton)), ...device })
  expect(status()?.BillStatus).toBe(2)
})

test('a package is shipped once, with all its contents', () => {
  const { world, on } = testServers()
  const post = on('A')
  const result = post(CHECK, mixed('t', demoCodes.carton))
  expect(result.Items).toMatchObject([{ Name: '核桃桃酥', SaleCount: 1, PackageUnit: '箱' }])
  post(SHIP, { ...result, ...device })
  const { BillNo } = ledger(world)[demoCodes.carton]
  const sold = Object.values(ledger(world)).filter((entry) => entry.BillNo === BillNo)
  expect(sold).toHaveLength(9)
  expect(() => post(SHIP, { ...result, ...device })).toThrow('不能重复提交')
  expect(post('/api/TraceCode/QueryCodeInfo', { Code: demoCodes.carton })?.Code?.Status).toBe(2)
})

test('a carton holds the boxes that came back, but none that was sold before it', () => {
  const { world, on } = testServers()
  const post = on('A')
  const sell = (TaskID: string, code: string) =>
    post(SHIP, { ...post(CHECK, mixed(TaskID, code)), ...device })
  const [box, other] = [0, 1].map((number) => openingCode(0, 2, 2, number))
  const left = () => post(CHECK, mixed('second', demoCodes.carton)).Items
  const { WarehouseID } = stockLineOf(world, ledger(world)[box])
  sell('returned', demoCodes.carton)
  for (const Code of [box, other, demoCodes.carton]) {
    const back = post('/api/Collect/CheckReturnInScanMixCodes', { Codes: [{ Code }] })
    post('/api/Collect/SubmitScanMixCodesReturnIn', { ...back, WarehouseID, WarehouseName: '' })
  }
  expect(left()).toMatchObject([{ PackageUnit: '箱', SaleCount: 1 }])

  sell('first', box)
  const { BillNo } = ledger(world)[box]
  expect(left()).toMatchObject([{ PackageUnit: '箱', SaleCount: 0.5 }])
  sell('second', demoCodes.carton)
  expect(ledger(world)[box].BillNo).toBe(BillNo)
  expect(ledger(world)[other].BillNo).not.toBe(BillNo)
})

test('a bill is kept for the device that has marked it', () => {
  const { on } = testServers()
  const [first, second] = [on('A'), on('B')]
  const bills = () => first('/api/Collect/QueryProductSaleTasks', { DeviceID: 'A' }).ArrayData
  const [{ BillNo }] = bills()
  second('/api/collect/ProductSaleTaskMarkSync', { BillNo, DeviceID: 'B' })
  expect(bills().map((bill) => bill.BillNo)).not.toContain(BillNo)
  const mark = { BillNo, DeviceID: 'A' }
  expect(() => first('/api/collect/ProductSaleTaskMarkSync', mark)).toThrow('其他设备')
  const result = first(CHECK, mixed(BillNo, ...demoCodes.boxes))
  expect(() => first(SHIP, { ...result, ...device })).toThrow('其他设备')
  second(SHIP, { ...result, ...device, SyncDeviceID: 'B' })
  expect(() => second(CHECK, mixed(BillNo, demoCodes.bag))).toThrow('已提交')
})

test('a check refuses a code whose package is in the task too', () => {
  const post = testServers().on('A')
  const box = openingCode(0, 1, 2, 0)
  expect(() => post(CHECK, mixed('t', box, demoCodes.bag))).toThrow(demoCodes.bag)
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
  const none = post(CHECK, mixed('t', demoCodes.locked))
  expect(() => post(SHIP, { ...none, ...device })).toThrow('没有可以出库的产品')
})
