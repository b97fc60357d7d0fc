import { reactive } from 'vue'
import type { Page } from '@/records/operations'
import type { Paging } from '@/utils/servers/pages'
import { problemOf } from '@/utils/servers/renewal'

export interface PagedRows<Row, Filter = unknown> {
  rows: Row[]
  /** The filter that the rows match. */
  filter?: Filter
  /** -1 until the first reply. */
  total: number
  /** Page of the latest reply; 0 if there is none. */
  page: number
  /** In rows, as far as the servers allow. */
  pageSize: number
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
   * Reloads all pages with the same filter. After a deletion, users keep their position, and the next page
   * doesn't skip rows that have moved up.
   */
  reload(): Promise<void>
  /** Empties the list and ignores pending replies. */
  clear(): void
}

/**
 * Pages through a server list. Only the latest request counts: a late reply to an earlier one is dropped. A
 * failed request changes nothing and can be repeated. `currentFilter` returns the user's filter; further
 * pages keep the filter of the rows shown, whatever was typed since.
 */
export function usePaging<Row, Filter = undefined>(
  ask: (page: Paging, filter: Filter) => Promise<Page<Row> | Row[]>,
  currentFilter: () => Filter = () => undefined as Filter,
  pageSize = 10,
): PagedRows<Row, Filter> {
  let latest = 0
  /** Number of rows on the pages that were read, including repeated ones. */
  let count = 0

  const list = reactive<PagedRows<unknown, unknown>>({
    rows: [],
    total: -1,
    page: 0,
    pageSize,
    hasMore: false,
    queryCount: 0,
    busy: false,
    failed: false,
    problem: '',

    show(wanted = 1) {
      list.queryCount++
      return load([wanted], wanted === 1)
    },

    async more(wanted = list.page + 1) {
      if (list.busy) return
      list.queryCount++
      await load([wanted], false, true)
    },

    reload: () => load(Array.from({ length: list.page || 1 }, (_, i) => i + 1)),

    clear() {
      latest++
      list.rows = []
      list.page = 0
      list.busy = false
    },
  }) as PagedRows<Row, Filter>

  /** Asks for several pages as one, unless the servers limit the page size. */
  async function askPages(pages: number[], PageSize: number, filter: Filter) {
    if (pages.length > 1) {
      const count = pages.length * PageSize
      const joined = asPage(await ask({ PageNum: 1, PageSize: count }, filter))
      if (joined.ArrayData.length >= Math.min(count, joined.TotalCount || count)) return [joined]
    }
    const replies = pages.map((PageNum) => ask({ PageNum, PageSize }, filter))
    return (await Promise.all(replies)).map(asPage)
  }

  async function load(pages: number[], isNewFilter = false, isAdded = false) {
    const question = ++latest
    const filter = isNewFilter || list.page === 0 ? currentFilter() : (list.filter as Filter)
    const PageSize = isNewFilter ? pageSize : list.pageSize
    list.busy = true
    list.failed = false
    try {
      const replies = await askPages(pages, PageSize, filter)
      if (question !== latest) return
      const rows = isAdded ? list.rows : []
      if (!isAdded) count = 0
      for (const { ArrayData, TotalCount, CurrentPageSize } of replies) {
        const others = ArrayData.slice(repeated(rows, ArrayData))
        rows.push(...others)
        count += ArrayData.length
        list.total = Math.max(TotalCount, rows.length)
        // Not every operation returns the total. Without it, a full page may be followed by another.
        list.hasMore = TotalCount
          ? ArrayData.length > 0 && count < TotalCount
          : others.length > 0 && ArrayData.length >= CurrentPageSize
      }
      list.rows = rows
      list.filter = filter
      list.page = pages[pages.length - 1]
      // Servers may limit the page size without saying so.
      if (isNewFilter) list.pageSize = list.hasMore ? Math.min(pageSize, count) : pageSize
    } catch (error) {
      if (question === latest) Object.assign(list, { failed: true, problem: problemOf(error) })
      throw error
    } finally {
      if (question === latest) list.busy = false
    }
  }

  return list
}

/** Some operations return the whole list at once. */
const asPage = <Row>(reply: Page<Row> | Row[]) =>
  Array.isArray(reply)
    ? { ArrayData: reply, TotalCount: reply.length, CurrentPageSize: Infinity }
    : reply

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
