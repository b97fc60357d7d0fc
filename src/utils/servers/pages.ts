import type { Path, Reply, Request } from '@/records'
import type { Page, PageQuery } from '@/records/operations'
import { Post, type RequestOptions } from './request'

/** Operations that reply page by page. */
export type PagedPath = { [P in Path]: Reply<P> extends Page<unknown> ? P : never }[Path]
/** Operations behind lists, which reply page by page or with the whole list. */
export type ListPath = PagedPath | { [P in Path]: Reply<P> extends unknown[] ? P : never }[Path]
export type RowOf<P extends Path> =
  Reply<P> extends Page<infer Row> ? Row : Reply<P> extends (infer Row)[] ? Row : never

export type Paging = Pick<PageQuery, 'PageNum' | 'PageSize'>

/** In rows. Servers may return fewer. */
const LARGE_PAGE = 1000

/** Most pages asked for at once. One after the other, those of a long list would take too long. */
const PAGES_AHEAD = 5

/**
 * Yields the rows of each page. Servers may limit the page size without saying so, omit the total, or ignore
 * the page number. So if the total is unknown, only a page without other rows ends the list.
 */
async function* rowsByPage<Row>(
  read: (page: Paging) => Promise<Page<Row> | Row[]>,
  PageSize = LARGE_PAGE,
  mostAhead = PAGES_AHEAD,
) {
  let last = ''
  let total = 0
  const ahead: ReturnType<typeof read>[] = []
  for (let PageNum = 1, count = 0; ; PageNum++) {
    const early = ahead.shift()
    let reply = await (early ?? read({ PageNum, PageSize }))
    // Rows that were added meanwhile may have moved others to a page that was read before.
    if (early && !Array.isArray(reply) && reply.TotalCount !== total) {
      ahead.length = 0
      reply = await read({ PageNum, PageSize })
    }
    if (Array.isArray(reply)) {
      yield reply
      return
    }
    const { ArrayData, TotalCount } = reply
    if (ArrayData.length === 0) return
    const content = JSON.stringify(ArrayData)
    if (content === last) {
      if (count < TotalCount) throw new Error('The servers keep sending the same page')
      return
    }
    yield ArrayData
    last = content
    total = TotalCount
    count += ArrayData.length
    if (TotalCount && count >= TotalCount) return
    // The second page must begin where the first has ended, even if servers count in requested rows.
    if (PageNum === 1) PageSize = ArrayData.length
    // Begin with few, as the next page may already contain what is looked for.
    const wanted = Math.min(PageNum, mostAhead)
    while (ahead.length < wanted && (PageNum + ahead.length) * PageSize < TotalCount) {
      const next = read({ PageNum: PageNum + ahead.length + 1, PageSize })
      // A failure counts when it is the page's turn.
      next.catch(() => {})
      ahead.push(next)
    }
  }
}

/**
 * Returns all rows of a list, however many pages there are. Throws if one of them can't be read. A query with a
 * `PageSize` is first sent as it is, as some servers refuse a page number where they expect one large page.
 */
export async function readAllRows<P extends ListPath>(
  path: P,
  query: Request<P>,
  options?: RequestOptions,
): Promise<RowOf<P>[]> {
  const { PageSize } = query as Partial<Paging>
  const read = (page: Paging) => {
    const paging = PageSize && page.PageNum === 1 ? {} : page
    return Post(path, { ...query, ...paging }, options) as Promise<Page<RowOf<P>>>
  }
  const rows: RowOf<P>[] = []
  for await (const some of rowsByPage(read, PageSize)) rows.push(...some)
  return rows
}

/**
 * Returns the first wanted row of a list, whatever page it is on. Undefined if there is none. A `PageSize` is for
 * rows that are probably near the start, so that no pages are asked for ahead.
 */
export async function findRow<Row>(
  read: (page: Paging) => Promise<Page<Row> | Row[]>,
  isWanted: (row: Row) => boolean,
  PageSize?: number,
): Promise<Row | undefined> {
  for await (const rows of rowsByPage(read, PageSize, PageSize ? 0 : PAGES_AHEAD)) {
    const row = rows.find(isWanted)
    if (row) return row
  }
}
