/*
 * Checks that the generated opening data agrees with itself: weights, the tree of dealers, stock
 * against its logs, goods against their material, and batches. The data is dated relative to the
 * current day, so tests that depend on the date fake `Date` first and build a fresh world or
 * server afterwards. They go back to real timers at their end.
 */
import { expect, test, vi } from 'vitest'
import { type StockLine, stock, stockLogs, stockWhere, total } from '../stock'
import { itemInfo } from '../stock/items'
import { testServers } from '../testing/testServers'
import { newWorld, worldOf } from '../world'
import { customers } from './customers'
import { factoryOrg } from './organisations'
import { productPackages } from './products'
import { inTonnes } from './trade'

const world = worldOf('world=company')

test('a package weighs what it holds', () => {
  // A pallet holds 40 cartons of 4 packs of 6 cups at 200 each, which makes 192,000.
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
    // A dealer without a parent counts as below level 0 and must have level 1. A `PID` that
    // matches no customer yields undefined, which fails too.
    expect(PID === null ? 0 : levelOf.get(PID)).toBe(DealerLevel - 1)
  }
})

test('the opening data is the same at any time of the day', () => {
  // Moves just the hour within today and asks fresh servers, so a difference can come only from
  // data that depends on the time of day.
  const debtsAt = (hour: number) => {
    vi.useFakeTimers({ now: new Date().setHours(hour), toFake: ['Date'] })
    const query = { PageNum: 1, PageSize: 99, Keyword: '', IsDebt: 1 } as const
    const { ArrayData } = testServers().on('')('/api/Bill/QuerySaleSettlementBills', query)
    return ArrayData.map(({ BillNo, DebtAmount }) => [BillNo, DebtAmount])
  }
  expect(debtsAt(1)).toEqual(debtsAt(20))
  vi.useRealTimers()
})

test('on any day, the opening data lies in the past and adds up to the stock', () => {
  // Covers the first minutes of a year, a leap day, the last minutes of a month and an ordinary
  // noon, where relative dates break most easily.
  for (const now of [
    '2027-01-01 00:05',
    '2028-02-29 03:30',
    '2027-03-31 23:55',
    '2027-06-15 12:00',
  ]) {
    vi.useFakeTimers({ now: new Date(now), toFake: ['Date'] })
    const world = newWorld()
    const left = new Map<number, number>()
    // Replays the logs from the oldest on. The filter also keeps the running count of each stock
    // line: changes of 10, -4 and -7 give 10, 6 and -1, and the last entry is reported.
    const impossible = stockLogs(world)
      .toReversed()
      .filter(({ StorageID, CountChange, LogTime }) => {
        const count = total([left.get(StorageID) ?? 0, CountChange])
        left.set(StorageID, count)
        // Both times are text with the same layout, so comparing them as strings compares them by
        // time.
        return count < 0 || LogTime > `${now}:00`
      })
    expect(impossible).toEqual([])
    expect(left).toEqual(new Map(stock(world).map(({ ID, SurplusCount }) => [ID, SurplusCount])))
  }
  vi.useRealTimers()
})

test('goods come from the factory, and from no less material than they weigh', () => {
  const world = newWorld()
  const kilograms = (isWanted: (line: StockLine) => boolean) =>
    total(
      stock(world)
        .filter(isWanted)
        .map((line) => {
          const { Weight, WeightUnit, size } = itemInfo(world, line)
          // The weight applies to `size` units, so the count is divided by `size`: at 6 kg for 24
          // units, 48 units weigh 12 kg.
          return (1000 * inTonnes(Weight, WeightUnit) * line.MadeOrBoughtCount) / size
        }),
    )
  const isMeat = ({ ItemID }: StockLine) => ItemID === 'M2010'
  const isBeef = (line: StockLine) => itemInfo(world, line).ItemName === '酱香牛肉'
  expect(kilograms(isMeat)).toBeGreaterThan(kilograms(isBeef))
  const makers = stockWhere(world, { ItemSource: 'ProductItem' }).filter(
    ({ MadeOrBoughtCount }) => MadeOrBoughtCount > 0,
  )
  expect(new Set(makers.map(({ StoreID }) => StoreID))).toEqual(new Set([factoryOrg]))
})

test('each batch in the opening data was produced once', () => {
  // On this date, an expired batch still has some stock left.
  vi.useFakeTimers({ now: new Date(2026, 11, 25), toFake: ['Date'] })
  const lines = stockWhere(newWorld(), { ItemSource: 'ProductItem' }).map(
    ({ BillNo, ItemID, WarehouseID }) => `${BillNo} ${ItemID} ${WarehouseID}`,
  )
  // Keeps a line if an equal one stands earlier: of a, b, a, the second a is reported.
  expect(lines.filter((line, index) => lines.indexOf(line) < index)).toEqual([])
  vi.useRealTimers()
})
