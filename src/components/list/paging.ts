import { reactive } from 'vue'
import type { Page } from '@/records/operations'

export interface PagedRows<Row> {
  rows: Row[]
  /** -1 until the first reply. */
  total: number
  /** The page of the latest reply; 0 while there is none. */
  page: number
  hasMore: boolean
  busy: boolean
  /** The latest question got no answer. */
  failed: boolean
  /** Shows a page in place of what was there. */
  show(page?: number): Promise<void>
  /** Adds a page, the next one as a rule, unless an answer is still on its way. */
  more(page?: number): Promise<void>
  /** Empties the list, also of what is still on its way. */
  clear(): void
}

/**
 * Pages through a list of the server. Only the latest question is answered: a slow reply to an
 * older one is dropped. A failed question leaves everything as it was and can be asked again.
 * `currentFilter` reads what the user filters by; later pages keep to the filter of the rows shown,
 * whatever has been typed since.
 */
export function usePaging<Row, Filter = undefined>(
  ask: (page: number, filter: Filter) => Promise<Page<Row> | Row[]>,
  currentFilter: () => Filter = () => undefined as Filter,
): PagedRows<Row> {
  let shownFilter: Filter
  let latest = 0

  const list = reactive<PagedRows<unknown>>({
    rows: [],
    total: -1,
    page: 0,
    hasMore: false,
    busy: false,
    failed: false,

    show: (wanted = 1) =>
      load(wanted, (received) => {
        list.rows = received
      }),

    async more(wanted = list.page + 1) {
      if (!list.busy) await load(wanted, (received) => list.rows.push(...received))
    },

    clear() {
      latest++
      list.rows = []
      list.page = 0
      list.busy = false
    },
  }) as PagedRows<Row>

  async function load(wanted: number, place: (received: Row[]) => void) {
    const question = ++latest
    const filter = wanted === 1 || list.page === 0 ? currentFilter() : shownFilter
    list.busy = true
    list.failed = false
    try {
      const reply = await ask(wanted, filter)
      if (question !== latest) return
      // Some operations answer with the whole list at once.
      const isWhole = Array.isArray(reply)
      const received = isWhole ? reply : reply.ArrayData
      place(received)
      shownFilter = filter
      list.page = wanted
      list.total = isWhole ? received.length : reply.TotalCount
      list.hasMore = !isWhole && continues(reply)
    } catch (error) {
      if (question === latest) list.failed = true
      throw error
    } finally {
      if (question === latest) list.busy = false
    }
  }

  return list
}

const continues = ({ ArrayData, CurrentPageSize, CurrentPageNum, TotalCount }: Page<unknown>) =>
  ArrayData.length === CurrentPageSize && CurrentPageSize * CurrentPageNum < TotalCount
