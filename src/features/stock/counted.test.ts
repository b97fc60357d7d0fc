import { expect, test, vi } from 'vitest'
import type { WantedPage } from '@/components/chooser/choosing'
import { readAgain } from './counted'
import type { Ware } from './wares'

const all = Array.from(
  { length: 450 },
  (_, i) => ({ ID: String(i), name: `n${i}`, stock: i }) as Ware,
)

/** Servers may return fewer rows than requested. */
const query = vi.fn(async ({ PageNum = 1, PageSize = 10, Keyword }: WantedPage) => {
  const found = all.filter(({ name }) => !Keyword || name === Keyword)
  const size = Math.min(PageSize, 90)
  const ArrayData = found.slice((PageNum - 1) * size, PageNum * size)
  const counts = { TotalCount: found.length, CurrentPageSize: size, CurrentPageNum: PageNum }
  return { ArrayData, ...counts }
})

test.each([
  ['one', 1, 1],
  ['a few that lie far behind', 5, 4],
  ['hundreds', 300, 5],
])('%s are read again in few requests', async (_, count, requests) => {
  query.mockClear()
  const wares = all.slice(-count)
  const found = await readAgain({ query }, [...wares, { ID: 'gone', name: 'gone' } as Ware])
  expect(new Set(found)).toEqual(new Set(wares))
  expect(query.mock.calls.length).toBeLessThanOrEqual(requests + 1)
})
