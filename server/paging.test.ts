import { expect, test } from 'vitest'
import { page } from './paging'

const bills = Array.from({ length: 25 }, (_, index) => ({
  BillNo: `B${index + 1}`,
  BillTime: `2025-03-${String(index + 1).padStart(2, '0')} 10:00:00`,
  StoreID: index % 2 ? 2 : 1,
}))
const numbers = (query: Parameters<typeof page>[1]) =>
  page(bills, query, ['BillNo'], 'BillTime').ArrayData.map(({ BillNo }) => BillNo)

test('answers the asked page and counts all rows', () => {
  const last = page(bills, { PageNum: 3, PageSize: 10 }, ['BillNo'])
  expect(last).toMatchObject({ TotalCount: 25, CurrentPageNum: 3, CurrentPageSize: 10 })
  expect(last.ArrayData).toEqual(bills.slice(20))
})

test('filters by keyword, organisation and dates', () => {
  expect(numbers({ Keyword: 'B2' })).toEqual(['B2', 'B20', 'B21', 'B22', 'B23', 'B24', 'B25'])
  expect(numbers({ Keyword: 'B2', StoreID: '1' })).toEqual(['B21', 'B23', 'B25'])
  expect(numbers({ BillSTime: '2025-03-05', BillETime: '2025-03-06' })).toEqual(['B5'])
  expect(numbers({ BillSTime: '2025-03-24', BillETime: '' })).toEqual(['B24', 'B25'])
})
