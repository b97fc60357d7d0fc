import type { Page, PageQuery } from '../src/records/operations'

/** Whether an organisation is one of those that a query names, joined by ",". */
export const isAmong = (StoreID: unknown, named: unknown) =>
  String(named).split(',').includes(String(StoreID))

/** A bill is found by the names of what is on it, too. */
const textOf = (value: unknown): string =>
  Array.isArray(value)
    ? value.map(({ Name, ItemName }) => Name ?? ItemName).join(' ')
    : String(value ?? '')

/** The part of a list that a paged query asks for, searched by the keyword in the named fields. */
export function page<Row extends object>(
  rows: Row[],
  query: Partial<PageQuery>,
  searched: (keyof Row)[],
  date?: keyof Row,
): Page<Row> {
  const { Keyword, StoreID, BillSTime, BillETime } = query
  const found = rows.filter(
    (row) =>
      (!Keyword || searched.some((field) => textOf(row[field]).includes(Keyword))) &&
      (!StoreID || !('StoreID' in row) || isAmong(row.StoreID, StoreID)) &&
      // The range ends where its last day begins: one day is asked for as that day and the next.
      (!date || !BillSTime || String(row[date]) >= BillSTime) &&
      (!date || !BillETime || String(row[date]) < BillETime),
  )
  const CurrentPageNum = query.PageNum ?? 1
  const CurrentPageSize = query.PageSize ?? (found.length || 1)
  const start = (CurrentPageNum - 1) * CurrentPageSize
  return {
    ArrayData: found.slice(start, start + CurrentPageSize),
    TotalCount: found.length,
    CurrentPageSize,
    CurrentPageNum,
  }
}
