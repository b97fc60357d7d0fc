import { type Ref, ref } from 'vue'
import type { Page } from '@/records/operations'

/**
 * Pages through a list of the server. Only the latest question is answered: a slow reply to an
 * older one is dropped. A failed question leaves everything as it was and can be asked again.
 * `currentFilter` reads what the user filters by; later pages keep to the filter of the rows shown,
 * whatever has been typed since.
 */
export function usePaging<Row, Filter = undefined>(
  ask: (page: number, filter: Filter) => Promise<Page<Row> | Row[]>,
  currentFilter: () => Filter = () => undefined as Filter,
) {
  const rows = ref([]) as Ref<Row[]>
  /** -1 until the first reply. */
  const total = ref(-1)
  /** The page of the latest reply; 0 while there is none. */
  const page = ref(0)
  const hasMore = ref(false)
  const busy = ref(false)
  /** The latest question got no answer. */
  const failed = ref(false)
  let shownFilter: Filter
  let latest = 0

  async function load(wanted: number, place: (received: Row[]) => void) {
    const question = ++latest
    const filter = wanted === 1 || page.value === 0 ? currentFilter() : shownFilter
    busy.value = true
    failed.value = false
    try {
      const reply = await ask(wanted, filter)
      if (question !== latest) return
      // Some operations answer with the whole list at once.
      const isWhole = Array.isArray(reply)
      const received = isWhole ? reply : reply.ArrayData
      place(received)
      shownFilter = filter
      page.value = wanted
      total.value = isWhole ? received.length : reply.TotalCount
      hasMore.value = !isWhole && continues(reply)
    } catch (error) {
      if (question === latest) failed.value = true
      throw error
    } finally {
      if (question === latest) busy.value = false
    }
  }

  return {
    rows,
    total,
    page,
    hasMore,
    busy,
    failed,

    /** Shows a page in place of what was there. */
    show: (wanted = 1) =>
      load(wanted, (received) => {
        rows.value = received
      }),

    /** Adds a page, the next one as a rule, unless an answer is still on its way. */
    async more(wanted = page.value + 1) {
      if (!busy.value) await load(wanted, (received) => rows.value.push(...received))
    },

    /** Empties the list, also of what is still on its way. */
    clear() {
      latest++
      rows.value = []
      page.value = 0
      busy.value = false
    },
  }
}

const continues = ({ ArrayData, CurrentPageSize, CurrentPageNum, TotalCount }: Page<unknown>) =>
  ArrayData.length === CurrentPageSize && CurrentPageSize * CurrentPageNum < TotalCount
