import { expect, test, vi } from 'vitest'
import type { WantedPage } from '@/components/chooser/choosing'
import { askPage, takeHandedOver } from '@/screen'
import { type Allocation, allocationRows, missingIn, setTypedCount, sharesOf } from './allocation'
import { askBatches, type StockListKind, withStock } from './counted'
import { type CountedLine, validShares } from './stockLines'
import type { Ware } from './wares'

vi.mock('@/screen', async (original) => ({
  ...(await original<typeof import('@/screen')>()),
  askPage: vi.fn(),
}))

const all = Array.from(
  { length: 450 },
  (_, i) => ({ ID: String(i), name: `n${i}`, stock: i }) as Ware<object>,
)

/** Servers may return fewer rows than requested, and omit the total. */
const query = vi.fn(async ({ PageNum = 1, PageSize = 10, Keyword }: WantedPage) => {
  const found = all.filter(({ name }) => !Keyword || name === Keyword)
  const size = Math.min(PageSize, 90)
  const ArrayData = found.slice((PageNum - 1) * size, PageNum * size)
  const counts = { TotalCount: 0, CurrentPageSize: size, CurrentPageNum: PageNum }
  return { ArrayData, ...counts }
})

test.each([
  ['one', 1, 1],
  ['a few that lie far behind', 5, 5],
  ['hundreds', 300, 5],
])('%s are read again in few requests', async (_, count, requests) => {
  query.mockClear()
  const chosen = { stock: 1, row: { ItemBrand: '禾溪谷', SurplusCount: 1 } }
  const wares = all.slice(-count).map(({ ID, name }) => ({ ...chosen, ID, name }) as Ware<object>)
  const gone = { ...chosen, ID: 'gone', name: 'gone' } as Ware<object>
  const now = await withStock({ query }, [...wares, gone])
  expect(now.pop()).toMatchObject(gone)
  for (const [i, { stock: SurplusCount }] of all.slice(-count).entries())
    expect(now[i]).toMatchObject({
      stock: SurplusCount,
      row: { ItemBrand: '禾溪谷', SurplusCount },
    })
  expect(query.mock.calls.length).toBeLessThanOrEqual(requests + 1)
})

test('a transfer shows the stock of both warehouses', async () => {
  const there = async (wanted: WantedPage) => {
    const page = await query(wanted)
    return { ...page, ArrayData: page.ArrayData.map((ware) => ({ ...ware, stock: 0 })) }
  }
  const ware = { ID: '7', name: 'n7', stock: 9, targetStock: 3, row: { SurplusCount: 3 } }
  const [now] = await withStock({ query, queryRows: there }, [ware as Ware<object>])
  expect(now).toMatchObject({ stock: 7, targetStock: 0, row: { SurplusCount: 0 } })
})

test('batches for another quantity are corrected, but a surplus is not where others were missing', () => {
  const shares = [{ ID: 1, units: 5, remark: '' }]
  const presetFor = (count: number) => {
    const line = { ware: { stock: 9 }, count, Remark: '', batchChoice: { units: 5, shares } }
    askBatches({ purpose: '盘点' } as StockListKind<unknown>, line as unknown as CountedLine)
    return takeHandedOver<{ preset: unknown }>('allocation')?.preset
  }
  expect(presetFor(5)).toBe(shares)
  expect(presetFor(14)).toBeUndefined()
})

test('a check needs other batches if the recorded stock has changed while they were chosen', async () => {
  const line = { ware: { stock: 9 }, count: 5, Remark: '' } as CountedLine
  vi.mocked(askPage).mockImplementationOnce(async () => {
    line.ware = { ...line.ware, stock: 8 }
    return [{ ID: 1, units: 4, remark: '' }]
  })
  await askBatches({ purpose: '盘点' } as StockListKind<unknown>, line)
  expect(validShares('盘点', line)).toBeUndefined()
})

test.each([
  ['报损', 7, [5 / 3, 5 / 3], 3.33, 10 / 3],
  ['报损', 7, [10 / 3], 3.33, 10 / 3],
  ['盘点', 7, [5 / 3, 5 / 3], 3.67, 11 / 3],
  ['盘点', 20 / 3, [5 / 3, 5 / 3], 3.33, 10 / 3],
  ['盘点', 20 / 3, [4 / 3, 4 / 3], 4, 4],
] as const)(
  "%s of %d: batches of %j can go, although a third of a box can't be typed",
  async (purpose, stock, limits, count, exact) => {
    const measure = { unit: '箱', size: 1 }
    const line = { ware: { stock, measure }, count, Remark: '' } as CountedLine
    const batches = limits.map((limit, ID) => ({ ID, title: '', facts: {}, limit }))
    vi.mocked(askPage).mockImplementationOnce(async () => {
      const allocation = takeHandedOver<Allocation>('allocation') as Allocation
      const rows = allocationRows(batches, allocation)
      for (const row of rows) {
        expect(missingIn(rows, allocation)).toBeGreaterThan(0)
        setTypedCount(row, row.batch.limit?.toFixed(2) ?? '', rows, allocation)
      }
      expect(missingIn(rows, allocation)).toBe(0)
      return sharesOf(rows)
    })
    await askBatches({ purpose } as StockListKind<unknown>, line)
    expect(validShares(purpose, line)?.map(({ units }) => units)).toEqual(limits)
    expect(line.count).toBeCloseTo(exact, 9)
    expect(Number.isInteger(line.count)).toBe(Number.isInteger(exact))
  },
)

test('124 g are not written off as 120 g, although both are displayed as 0.12 kg', () => {
  const ware = { stock: 5.12, measure: { unit: 'kg', size: 1 } }
  const line = { ware, count: 0.124, Remark: '' } as CountedLine
  askBatches({ purpose: '报损' } as StockListKind<unknown>, line)
  const { isEnough } = takeHandedOver<Allocation>('allocation') as Allocation
  expect([0.12, 0.124].map((units) => isEnough?.(units))).toEqual([false, true])
})
