import { expect, test, vi } from 'vitest'
import type { Page } from '@/records/operations'
import { findRow, type Paging, readAllRows } from '@/utils/servers/pages'
import { usePaging } from './paging'

const { Post } = vi.hoisted(() => ({ Post: vi.fn() }))
vi.mock('@/utils/servers/request', async (original) => ({ ...(await original<object>()), Post }))

/** A server with numbered rows, three per page, that replies when told to. */
function numbers(TotalCount: number) {
  const answers: ((failed?: boolean) => void)[] = []
  const asked: number[] = []
  const ask = ({ PageNum: CurrentPageNum }: Paging) =>
    new Promise<Page<number>>((resolve, reject) => {
      asked.push(CurrentPageNum)
      const start = (CurrentPageNum - 1) * 3
      const ArrayData = Array.from({ length: Math.min(3, TotalCount - start) }, (_, i) => start + i)
      const reply = { ArrayData, TotalCount, CurrentPageSize: 3, CurrentPageNum }
      answers.push((failed) => (failed ? reject(new Error('refused')) : resolve(reply)))
    })
  return { ask, answers, asked }
}

test('a failed page is asked for again, and nothing while a page is on its way', async () => {
  const { ask, answers, asked } = numbers(7)
  const list = usePaging(ask)
  const first = list.show()
  list.more()
  answers[0]()
  await first
  const second = list.more()
  list.more()
  answers[1](true)
  await expect(second).rejects.toThrow()
  expect([list.rows, list.hasMore, list.busy]).toEqual([[0, 1, 2], true, false])
  for (const turn of [2, 3]) {
    const next = list.more()
    answers[turn]()
    await next
  }
  expect(asked).toEqual([1, 2, 2, 3])
  expect([list.rows, list.hasMore]).toEqual([[0, 1, 2, 3, 4, 5, 6], false])
})

test('a slow answer to an old question does not replace the newer one', async () => {
  const { ask, answers } = numbers(9)
  const list = usePaging(ask)
  const old = list.show(1)
  const latest = list.show(3)
  answers[1]()
  await latest
  answers[0]()
  await old
  expect([list.rows, list.page, list.busy]).toEqual([[6, 7, 8], 3, false])
})

test('a list without pages is complete', async () => {
  const list = usePaging(async () => [1, 2])
  await list.show()
  expect([list.total, list.hasMore]).toEqual([2, false])
})

test('further pages keep to the filter that the rows answer', async () => {
  let typed = 'a'
  const asked: string[] = []
  const list = usePaging(
    async ({ PageNum: CurrentPageNum }, keyword) => {
      asked.push(`${keyword}${CurrentPageNum}`)
      if (keyword === 'refused') throw new Error()
      return { ArrayData: [keyword], TotalCount: 9, CurrentPageSize: 1, CurrentPageNum }
    },
    () => typed,
  )
  await list.show()
  typed = 'refused'
  await list.more()
  await expect(list.show()).rejects.toThrow()
  expect(list.failed).toBe(true)
  await list.more()
  typed = 'b'
  await list.show()
  expect(asked).toEqual(['a1', 'a2', 'refused1', 'a3', 'b1'])
  expect([list.rows, list.failed]).toEqual([['b'], false])
})

test('a cleared list drops what is on its way and starts again at page 1', async () => {
  const { ask, answers, asked } = numbers(7)
  const list = usePaging(ask)
  const dropped = list.show()
  list.clear()
  answers[0]()
  await dropped
  expect([list.rows, list.busy]).toEqual([[], false])
  const next = list.more()
  answers[1]()
  await next
  expect([asked, list.rows]).toEqual([
    [1, 1],
    [0, 1, 2],
  ])
})

test('after a deletion all pages are read again, and the next one misses no row', async () => {
  const people = ['a', 'b', 'c', 'd', 'e', 'f', 'g']
  let keyword = 'typed before'
  const list = usePaging(
    async ({ PageNum, PageSize }, filter) => {
      expect(filter).toBe('typed before')
      const ArrayData = people.slice((PageNum - 1) * PageSize, PageNum * PageSize)
      const counts = { TotalCount: people.length, CurrentPageSize: PageSize }
      return { ArrayData, ...counts, CurrentPageNum: PageNum }
    },
    () => keyword,
    2,
  )
  await list.show()
  await list.more()
  keyword = 'typed since'
  people.splice(1, 1)
  await list.reload()
  expect([list.rows, list.hasMore]).toEqual([['a', 'c', 'd', 'e'], true])
  await list.more()
  expect([list.rows, list.total, list.hasMore]).toEqual([people, 6, false])
})

test('a row that a colleague has moved to the next page is listed once', async () => {
  const rows = [5, 4, 3, 2, 1].map((ID) => ({ ID }))
  const list = usePaging(async ({ PageNum: CurrentPageNum }) => ({
    ArrayData: rows.slice(2 * CurrentPageNum - 2, 2 * CurrentPageNum).map((row) => ({ ...row })),
    TotalCount: rows.length,
    CurrentPageSize: 2,
    CurrentPageNum,
  }))
  await list.show()
  rows.unshift({ ID: 6 })
  await list.more()
  await list.more()
  expect(list.rows.map(({ ID }) => ID)).toEqual([5, 4, 3, 2, 1])
})

const rows = Array.from({ length: 14 }, (_, ID) => ({ ID }))

/** Returns at most 5 rows, after pages of `size` rows. */
function page(
  { PageNum = 1, PageSize }: Paging,
  counts: object = {},
  size = Math.min(PageSize, 5),
) {
  const start = (PageNum - 1) * size
  const ArrayData = rows.slice(start, start + Math.min(PageSize, 5))
  return { ArrayData, TotalCount: 0, CurrentPageSize: 0, ...counts }
}

const asAsked = ({ PageSize }: Paging) => ({ CurrentPageSize: PageSize, TotalCount: 14 })
const servers: [string, (asked: Paging) => Partial<Page<object>> | object[]][] = [
  ['say how many they return', (asked) => page(asked, { CurrentPageSize: 5, TotalCount: 14 })],
  ['hide that they return fewer', (asked) => page(asked, asAsked(asked))],
  ['skip the requested number', (asked) => page(asked, asAsked(asked), asked.PageSize)],
  ['do not know the total', (asked) => page(asked, { CurrentPageSize: 5 })],
  ['count nothing', (asked) => page(asked)],
  ['ignore paging', () => ({ ArrayData: rows, TotalCount: 0, CurrentPageSize: 0 })],
  ['reply without pages', () => rows],
]

test.each(servers)('lists are whole from servers that %s', async (_, reply) => {
  Post.mockImplementation(async (_, asked) => reply(asked))
  const query = { BillNo: 'B1', PageSize: 100 }
  expect(await readAllRows('/api/Bill/SaleBillItems', query)).toEqual(rows)
  // Some servers refuse a page number here.
  expect(Post).toHaveBeenCalledWith('/api/Bill/SaleBillItems', query, undefined)
  const read = async (asked: Paging) => reply(asked) as Page<{ ID: number }>
  expect(await findRow(read, ({ ID }) => ID === 13)).toEqual({ ID: 13 })
  expect(await findRow(read, ({ ID }) => ID === 14)).toBeUndefined()

  const list = usePaging(read)
  for (await list.show(); list.hasMore; await list.more()) await list.reload()
  expect(list.rows).toEqual(rows)
  await list.reload()
  expect([list.rows, list.total, list.hasMore]).toEqual([rows, 14, false])
})

test('a list is not read in part', async () => {
  const first = { PageNum: 1, PageSize: 5 }
  Post.mockImplementation(async () => page(first, { TotalCount: 14 }))
  await expect(readAllRows('/api/Bill/SaleBillItems', {})).rejects.toThrow()
  Post.mockImplementation(async (_, asked) => {
    if (asked.PageNum === 3) throw new Error('refused')
    return page(asked, { TotalCount: 14 })
  })
  await expect(readAllRows('/api/Bill/SaleBillItems', {})).rejects.toThrow('refused')
})
