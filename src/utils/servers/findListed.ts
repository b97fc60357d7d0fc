import type { Page, PageQuery } from '@/records/operations'
import { billsSince } from '../QLib/dates'
import { ShowDate } from '../QLib/text'
import { findRow } from './pages'

/** A number to look for, and the time since which there can be a row for it. Undefined if that is unknown. */
export interface Wanted {
  BillNo: string
  since: () => string | undefined | Promise<string | undefined>
}

/**
 * Finds a row of one of the servers' lists that names a bill. As not every list can be searched by such numbers,
 * this then goes through all rows since its time. Undefined if there is none.
 */
export async function findListed<Row>(
  list: (query: PageQuery) => Promise<Page<Row>>,
  { BillNo, since }: Wanted,
  isWanted: (row: Row) => boolean,
): Promise<Row | undefined> {
  const search = (filter: Omit<PageQuery, 'PageNum' | 'PageSize'>) =>
    findRow((page) => list({ ...filter, ...page }), isWanted)
  const row = await search({ Keyword: BillNo })
  if (row) return row
  const day = ShowDate(await since())
  return day ? search({ Keyword: '', ...billsSince(day) }) : undefined
}
