import type { Page, PageQuery } from '../src/records/operations'

/** Whether a value is among the comma-separated ones of a query. */
export const isAmong = (value: unknown, named: unknown) =>
  String(named).split(',').includes(String(value))

/** Like `isAmong`, for filters: a query that names no values asks for all. */
export const isWanted = (value: unknown, named: unknown) => !named || isAmong(value, named)

/** Returns the searchable text of a field. Lists of items are searched by name. */
const textOf = (value: unknown): string =>
  Array.isArray(value)
    ? value.map(({ Name, ItemName }) => Name ?? ItemName).join(' ')
    : String(value ?? '')

/** Returns the organisations that see a record: its own, and the one that receives the goods. */
const orgsOf = (row: { StoreID?: unknown; InStoreID?: unknown }) => [row.StoreID, row.InStoreID]

/** Returns the requested page of a list, after searching the fields `searched` for the keyword. */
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
      (!StoreID || !('StoreID' in row) || orgsOf(row).some((org) => isAmong(org, StoreID))) &&
      // The end is exclusive: a single day is queried as that day and the next.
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
