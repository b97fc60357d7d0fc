import { expect, test, vi } from 'vitest'
import { stockAt } from '../stock'
import { testServers } from '../testServers'
import { newWorld, worldOf } from '../world'
import { customers } from './customers'
import { productPackages } from './products'

const world = worldOf('world=company')

test('a package weighs what it holds', () => {
  const pallet = productPackages(world).find(({ PackageLevel }) => PackageLevel === '4级')
  expect(pallet).toMatchObject({
    PackageRatio: '1托盘:40箱:4提:6杯',
    ParentCount: 40,
    PackageWeight: 200 * 6 * 4 * 40,
  })
})

test('every dealer belongs under a customer one level up', () => {
  const levelOf = new Map(customers(world).map(({ ID, DealerLevel }) => [ID, DealerLevel]))
  for (const { DealerLevel, PID } of customers(world)) {
    expect(PID === null ? 0 : levelOf.get(PID)).toBe(DealerLevel - 1)
  }
})

test('who works at night finds the same past as by day', () => {
  const debtsAt = (hour: number) => {
    vi.useFakeTimers({ now: new Date().setHours(hour), toFake: ['Date'] })
    const query = { PageNum: 1, PageSize: 99, Keyword: '', IsDebt: 1 } as const
    const { ArrayData } = testServers().on('')('/api/Bill/QuerySaleSettlementBills', query)
    return ArrayData.map(({ BillNo, DebtAmount }) => [BillNo, DebtAmount])
  }
  expect(debtsAt(1)).toEqual(debtsAt(20))
  vi.useRealTimers()
})

test('each batch of the past was made once', () => {
  // Some of a batch that has expired by then was left.
  vi.useFakeTimers({ now: new Date(2026, 11, 25), toFake: ['Date'] })
  const lines = stockAt(newWorld(), { ItemSource: 'ProductItem' }).map(
    ({ BillNo, ItemID, WarehouseID }) => `${BillNo} ${ItemID} ${WarehouseID}`,
  )
  expect(lines.filter((line, index) => lines.indexOf(line) < index)).toEqual([])
  vi.useRealTimers()
})
