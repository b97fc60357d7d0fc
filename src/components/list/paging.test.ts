import { expect, test } from 'vitest'
import type { Page } from '@/records/operations'
import { usePaging } from './paging'

/** A server with numbered rows, three per page, that replies when told to. */
function numbers(TotalCount: number) {
  const answers: ((failed?: boolean) => void)[] = []
  const asked: number[] = []
  const ask = (CurrentPageNum: number) =>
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
    async (CurrentPageNum, keyword) => {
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

test.each([
  ['all at once', 99, [1, 2, 1, 3]],
  ['from servers that bring three rows at the most', 3, [1, 2, 1, 1, 2, 3]],
])(
  'after a deletion the list is read again %s, and the next page misses no row',
  async (_, most, questions) => {
    const people = ['a', 'b', 'c', 'd', 'e', 'f', 'g']
    const asked: number[] = []
    let keyword = 'typed before'
    const list = usePaging(
      async (CurrentPageNum, filter, pages) => {
        asked.push(CurrentPageNum)
        expect(filter).toBe('typed before')
        const CurrentPageSize = Math.min(2 * pages, most)
        const start = (CurrentPageNum - 1) * CurrentPageSize
        const ArrayData = people.slice(start, start + CurrentPageSize)
        return { ArrayData, TotalCount: people.length, CurrentPageSize, CurrentPageNum }
      },
      () => keyword,
    )
    await list.show()
    await list.more()
    keyword = 'typed since'
    people.splice(1, 1)
    await list.reload()
    expect(list.rows).toEqual(['a', 'c', 'd', 'e'])
    await list.more()
    expect([list.rows, list.total]).toEqual([people, 6])
    expect(asked).toEqual(questions)
  },
)

test('a row that a colleague has moved to the next page is listed once', async () => {
  const rows = [5, 4, 3, 2, 1].map((ID) => ({ ID }))
  const list = usePaging(async (CurrentPageNum) => ({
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
