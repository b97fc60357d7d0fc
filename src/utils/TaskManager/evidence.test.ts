import { expect, test, vi } from 'vitest'
import { customers } from '../../../server/company/customers'
import { openingCode } from '../../../server/company/goods'
import { productWarehouses } from '../../../server/company/places'
import { testServers } from '../../../server/testing/testServers'
import type { SaleOutCheck } from '../../records/saleOut'
import { Post } from '../servers/request'
import { hasBillShipped, traceReturn, traceSale } from './evidence'

vi.mock('../servers/request', () => ({ Post: vi.fn(), noFeedback: {} }))

const bags = Array.from({ length: 12 }, (_, bag) => openingCode(3, 0, 1, bag))
const before = '2026-01-01 00:00:00'
const later = '2999-01-01 00:00:00'

/** Answers the app's requests as a company that can ship codes and take them back. */
function company() {
  const { world, on } = testServers()
  const post = on('A')
  vi.mocked(Post).mockImplementation((async (path: never, request: never) =>
    post(path, request)) as never)
  const [{ SalerName: Saler }] = customers(world)
  return {
    Saler,
    warehouse: productWarehouses(world)[0].Name,
    ship(codes: string[], buyer = 0) {
      const { ID: SalerID } = customers(world)[buyer]
      const Products = [{ ProductID: 'Chaos', Codes: codes.map((Code) => ({ Code })) }]
      const task = { TaskID: codes.join(), Type: -1, Saler, SalerID, Products }
      const checked = post(
        '/api/Collect/CheckProductSaleOutCollectTaskInfo',
        task as unknown as SaleOutCheck,
      )
      const sent = { ...checked, IsFromCode: 1, IsSyncDevice: 1, SyncDeviceID: 'A' } as const
      post('/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver', sent)
      return post('/api/TraceCode/QueryCodeInfo', { Code: codes[0] })?.Code?.RelatedBillNo ?? ''
    },
    takeBack(codes: string[]) {
      const Codes = codes.map((Code) => ({ Code }))
      const flow = post('/api/Collect/CheckReturnInScanMixCodes', { Codes })
      const [{ ID: WarehouseID, Name: WarehouseName }] = productWarehouses(world)
      post('/api/Collect/SubmitScanMixCodesReturnIn', { ...flow, WarehouseID, WarehouseName })
      return {
        WarehouseName,
        BillNo: post('/api/TraceCode/QueryCodeInfo', { Code: codes[0] })?.Code?.RelatedBillNo ?? '',
      }
    },
  }
}

test('codes have left by a bill also when some have come back from it', async () => {
  const { Saler, ship, takeBack } = company()
  expect(await traceSale(Saler, bags, before)).toBe('notFound')
  const BillNo = ship(bags)
  takeBack([bags[0]])
  const seen = `货物已发往${Saler}，销售单${BillNo}`
  expect(await traceSale(Saler, bags, before)).toEqual({ seen })
  expect(await traceSale('别的客户', bags, before)).toBe('notFound')
  expect(await hasBillShipped(BillNo, bags)).toBe(true)

  takeBack(bags.slice(1))
  expect(await hasBillShipped(BillNo, bags)).toBe(true)
  // Nothing shows from which sale they came back, unless that was before the sale in question.
  expect(await traceSale(Saler, bags, before)).toBe('untraceable')
  expect(await traceSale(Saler, bags, later)).toBe('notFound')
})

test('goods have come back also when they have left again since', async () => {
  const { ship, takeBack } = company()
  ship(bags)
  const { WarehouseName, BillNo } = takeBack(bags)
  const isBack = (task: object) => traceReturn(WarehouseName, bags, task)
  const seen = `货物已退回${WarehouseName}，单据${BillNo}`
  expect(await isBack({ BillNo })).toEqual({ seen })
  ship(bags.slice(0, 1))
  expect(await isBack({ BillNo })).toEqual({ seen })
  expect(await isBack({ BillNo: 'another' })).toBe('notFound')
  // A return that was made on the device has no bill to be compared with.
  expect(await isBack({ since: before })).toBe('untraceable')
  expect(await isBack({ since: later })).toBe('notFound')
})

test('goods that come back while they are looked for are found the next time', async () => {
  const { warehouse, ship, takeBack } = company()
  ship(bags)
  const answer = vi.mocked(Post).getMockImplementation() as typeof Post
  vi.mocked(Post).mockImplementationOnce((async (...asked: Parameters<typeof Post>) => {
    const info = await answer(...asked)
    takeBack(bags)
    return info
  }) as typeof Post)
  const look = () => traceReturn(warehouse, bags, { since: before })
  expect(await look()).toBe('notFound')
  expect(await look()).toHaveProperty('seen')
})

test('goods of two customers have come back when that was at one time', async () => {
  const { ship, takeBack } = company()
  const parts = [bags.slice(0, 6), bags.slice(6)]
  parts.forEach(ship)
  const { WarehouseName } = takeBack(bags)
  expect(await traceReturn(WarehouseName, bags)).toEqual({
    seen: expect.stringMatching(/单据CPTH.+、CPTH/),
  })

  parts.forEach(ship)
  takeBack(parts[0])
  vi.useFakeTimers({ now: Date.now() + 600_000, toFake: ['Date'] })
  takeBack(parts[1])
  vi.useRealTimers()
  expect(await traceReturn(WarehouseName, bags)).toBe('notFound')
})

test('a bill that took nearly the same goods has not taken all the codes', async () => {
  const { ship } = company()
  const BillNo = ship(bags.filter((_, bag) => bag !== 3))
  expect(await hasBillShipped(BillNo, bags, bags)).toBe(false)
})
