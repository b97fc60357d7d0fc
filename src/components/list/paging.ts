import { reactive } from 'vue'
import type { Page } from '@/records/operations'
import { problemOf } from '@/utils/servers/renewal'

export interface PagedRows<Row, Filter = unknown> {
  rows: Row[]
  /** The filter that the rows match. */
  filter?: Filter
  /** -1 until the first reply. */
  total: number
  /** Page of the latest reply; 0 if there is none. */
  page: number
  hasMore: boolean
  /** Counts requests for other rows. Reloading the same ones doesn't count. */
  queryCount: number
  busy: boolean
  /** Whether the latest request failed. */
  failed: boolean
  /** Why the latest request failed. */
  problem: string
  /** Replaces the rows with a page; the first by default. */
  show(page?: number): Promise<void>
  /** Adds a page; the next by default. Does nothing while a request is pending. */
  more(page?: number): Promise<void>
  /**
   * Reloads all rows as one page with the same filter. After a deletion, users keep their position, and the
   * next page doesn't skip rows that have moved up.
   */
  reload(): Promise<void>
  /** Empties the list and ignores pending replies. */
  clear(): void
}

/**
 * Pages through a server list. Only the latest request counts: a late reply to an earlier one is dropped. A
 * failed request changes nothing and can be repeated. `currentFilter` returns the user's filter; further
 * pages keep the filter of the rows shown, whatever was typed since. `ask` is told how many pages to return
 * as one.
 */
export function usePaging<Row, Filter = undefined>(
  ask: (page: number, filter: Filter, pages: number) => Promise<Page<Row> | Row[]>,
  currentFilter: () => Filter = () => undefined as Filter,
): PagedRows<Row, Filter> {
  let latest = 0
  let pageSize = 0

  const list = reactive<PagedRows<unknown, unknown>>({
    rows: [],
    total: -1,
    page: 0,
    hasMore: false,
    queryCount: 0,
    busy: false,
    failed: false,
    problem: '',

    show(wanted = 1) {
      list.queryCount++
      return load(wanted, wanted === 1, replace)
    },

    async more(wanted = list.page + 1) {
      if (list.busy) return
      list.queryCount++
      await load(wanted, false, (received) => {
        list.rows.push(...received.slice(repeated(list.rows, received)))
      })
    },

    reload: () => load(1, false, replace, list.page || 1),

    clear() {
      latest++
      list.rows = []
      list.page = 0
      list.busy = false
    },
  }) as PagedRows<Row, Filter>

  const replace = (received: Row[]) => {
    list.rows = received
  }

  /** Returns the first pages as one, or reads them one by one if the servers limit the page size. */
  async function askAgain(pages: number, filter: Filter) {
    const reply = await ask(1, filter, pages)
    if (Array.isArray(reply)) return reply
    const { ArrayData, TotalCount } = reply
    if (ArrayData.length >= Math.min(pages * pageSize, TotalCount || Infinity)) return reply
    const replies = await Promise.all(
      Array.from({ length: pages }, (_, i) => ask(i + 1, filter, 1) as Promise<Page<Row>>),
    )
    return { ...replies[pages - 1], ArrayData: replies.flatMap((page) => page.ArrayData) }
  }

  async function load(
    wanted: number,
    isNewFilter: boolean,
    place: (received: Row[]) => void,
    pages = 1,
  ) {
    const question = ++latest
    const filter = isNewFilter || list.page === 0 ? currentFilter() : (list.filter as Filter)
    list.busy = true
    list.failed = false
    try {
      const reply = await (pages > 1 ? askAgain(pages, filter) : ask(wanted, filter, 1))
      if (question !== latest) return
      // Some operations return the whole list at once.
      const isWhole = Array.isArray(reply)
      place(isWhole ? reply : reply.ArrayData)
      list.filter = filter
      list.page = wanted + pages - 1
      // Not every operation returns the total.
      list.total = Math.max(isWhole ? 0 : reply.TotalCount, list.rows.length)
      list.hasMore = !isWhole && hasNextPage(reply)
      if (!isWhole && pages === 1) pageSize = reply.CurrentPageSize
    } catch (error) {
      if (question === latest) Object.assign(list, { failed: true, problem: problemOf(error) })
      throw error
    } finally {
      if (question === latest) list.busy = false
    }
  }

  return list
}

/**
 * Returns how many rows of the next page are already listed, because records added by colleagues have moved
 * them down.
 */
function repeated(rows: unknown[], received: unknown[]) {
  const [known, next] = [rows.slice(-received.length), received].map((some) =>
    some.map((row) => JSON.stringify(row)),
  )
  const isMovedBy = (count: number) =>
    known.slice(-count).every((row, index) => row === next[index])
  for (let count = known.length; count > 0; count--) if (isMovedBy(count)) return count
  return 0
}

/** Whether another page follows: it does after a full page, unless the total says otherwise. */
export const hasNextPage = ({
  ArrayData,
  CurrentPageSize,
  CurrentPageNum,
  TotalCount,
}: Page<unknown>) =>
  ArrayData.length > 0 &&
  ArrayData.length === CurrentPageSize &&
  (!TotalCount || CurrentPageSize * CurrentPageNum < TotalCount)

/** Returns all rows of a paged operation, however many pages there are. */
export async function readAllRows<Row>(
  read: (page: { PageNum: number; PageSize: number }) => Promise<Page<Row>>,
): Promise<Row[]> {
  const rows: Row[] = []
  for (let PageNum = 1; ; PageNum++) {
    const page = await read({ PageNum, PageSize: 100 })
    rows.push(...page.ArrayData)
    if (!hasNextPage(page)) return rows
  }
}
