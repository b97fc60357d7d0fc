import { expect, test, vi } from 'vitest'
import type { PageQuery } from '@/records/operations'
import { findListed } from './findListed'
import { findRow, type Paging } from './pages'

test.each([
  ['finds it by its number', true, '2026-01-05', 3, ['7']],
  ['goes through all pages since its day', false, '2026-01-05', 5, ['7', '', '', '', '']],
  ['does not look at all bills ever made', false, undefined, 5, ['7']],
  ['does not take a missing date for the year 1', false, '0001-01-01 00:00:00', 9, ['7']],
  ['ends where there is none', false, '2026-01-05', 9, ['7', '', '', '', '']],
])('%s, even if the clock is years behind', async (_, isSearched, day, wanted, asked) => {
  vi.setSystemTime('2015-01-01')
  const rows = Array.from({ length: 8 }, (_, index) => index)
  const queries: PageQuery[] = []
  const list = async (query: PageQuery) => {
    queries.push(query)
    const found = query.Keyword ? rows.filter((row) => isSearched && row === wanted) : rows
    const ArrayData = found.slice(2 * query.PageNum - 2, 2 * query.PageNum)
    return { ArrayData, TotalCount: found.length, CurrentPageSize: 2, CurrentPageNum: 1 }
  }
  const isThere = isSearched || (day && wanted < 8)
  const found = await findListed(list, { BillNo: '7', since: () => day }, (row) => row === wanted)
  expect(found).toBe(isThere ? wanted : undefined)
  expect(queries.map(({ Keyword }) => Keyword)).toEqual(asked)
  for (const { BillSTime, BillETime = '' } of queries.slice(1)) {
    expect(BillSTime).toBe('2026-01-05')
    expect(BillETime > '2026-12-31').toBe(true)
  }
})

test('no row is missed if others are added while pages are read ahead', async () => {
  const rows = [...'abcdefgh']
  async function read({ PageNum }: Paging) {
    // A row is added before the third page is read, but after the fourth.
    if (PageNum === 3 && rows[0] === 'a') {
      await Promise.resolve()
      rows.unshift('new')
    }
    const ArrayData = rows.slice(2 * PageNum - 2, 2 * PageNum)
    return { ArrayData, TotalCount: rows.length, CurrentPageSize: 2, CurrentPageNum: PageNum }
  }
  expect(await findRow(read, (row) => row === 'f')).toBe('f')
})
