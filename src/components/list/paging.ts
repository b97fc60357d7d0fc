import { reactive } from 'vue'
import type { Page } from '@/records/operations'
import { problemOf } from '@/utils/renewal'

export interface PagedRows<Row, Filter = unknown> {
  rows: Row[]
  /** What the rows were filtered by. */
  filter?: Filter
  /** -1 until the first reply. */
  total: number
  /** The page of the latest reply; 0 while there is none. */
  page: number
  hasMore: boolean
  /** How often other rows were asked for: reading the same ones again doesn't count. */
  turn: number
  busy: boolean
  /** The latest question got no answer. */
  failed: boolean
  /** Why there was no answer. */
  problem: string
  /** Shows a page in place of what was there. */
  show(page?: number): Promise<void>
  /** Adds a page, the next one as a rule, unless an answer is still on its way. */
  more(page?: number): Promise<void>
  /**
   * Reads all rows again, as one page and under their filter. Whoever has deleted
   * a record stays where he was, and the next page misses none of those that have moved up.
   */
  reload(): Promise<void>
  /** Empties the list, also of what is still on its way. */
  clear(): void
}

/**
 * Pages through a list of the server. Only the latest question is answered: a slow reply to an
 * older one is dropped. A failed question leaves everything as it was and can be asked again.
 * `currentFilter` reads what the user filters by; later pages keep to the filter of the rows shown,
 * whatever has been typed since. `ask` is told how many pages are to come as one.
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
    turn: 0,
    busy: false,
    failed: false,
    problem: '',

    show(wanted = 1) {
      list.turn++
      return load(wanted, wanted === 1, replace)
    },

    async more(wanted = list.page + 1) {
      if (list.busy) return
      list.turn++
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

  /** The first pages as one, or each by itself where the servers bring less at once than was asked for. */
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
      // Some operations answer with the whole list at once.
      const isWhole = Array.isArray(reply)
      place(isWhole ? reply : reply.ArrayData)
      list.filter = filter
      list.page = wanted + pages - 1
      // Not every operation tells how many rows there are.
      list.total = Math.max(isWhole ? 0 : reply.TotalCount, list.rows.length)
      list.hasMore = !isWhole && continues(reply)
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
 * How many rows of the next page are there already: what a colleague has added meanwhile has moved them
 * down from the one before.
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

/** A full page is followed by another one, unless the total says that it was the last. */
export const continues = ({
  ArrayData,
  CurrentPageSize,
  CurrentPageNum,
  TotalCount,
}: Page<unknown>) =>
  ArrayData.length > 0 &&
  ArrayData.length === CurrentPageSize &&
  (!TotalCount || CurrentPageSize * CurrentPageNum < TotalCount)

/** All rows of a paged operation, however many pages that are. */
export async function everyRow<Row>(
  read: (page: { PageNum: number; PageSize: number }) => Promise<Page<Row>>,
): Promise<Row[]> {
  const rows: Row[] = []
  for (let PageNum = 1; ; PageNum++) {
    const page = await read({ PageNum, PageSize: 100 })
    rows.push(...page.ArrayData)
    if (!continues(page)) return rows
  }
}
