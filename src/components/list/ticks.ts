import { computed, type Ref, ref, watch } from 'vue'
import { toast } from '@/screen'

interface Listed<Row> {
  rows: Row[]
  /** Number of rows on all pages. */
  total: number
  queryCount: number
}

/**
 * Lets the user tick several rows of a `q-page`. A tick belongs to a record rather than a position, as the
 * list may be reloaded. Requests for other rows clear all ticks.
 */
export function useTicks<Row>(
  list: Readonly<Ref<Listed<Row> | null>>,
  /** Identifies a row, however often it is read. */
  keyOf: (row: Row) => string,
  /** Keys of the ticked rows, if the page stores them itself. */
  keys: Ref<string[]> = ref([]),
) {
  watch(
    () => list.value?.queryCount,
    () => {
      keys.value = []
    },
  )

  const isTicked = (row: Row) => keys.value.includes(keyOf(row))
  const ticked = computed(() => list.value?.rows.filter(isTicked) ?? [])
  const hasAll = computed(
    () => ticked.value.length > 0 && ticked.value.length === list.value?.rows.length,
  )

  function toggle(row: Row) {
    const key = keyOf(row)
    keys.value = isTicked(row) ? keys.value.filter((other) => other !== key) : [...keys.value, key]
  }
  /** Ticks what is listed. Tells the user if that isn't all, as further pages clear the ticks. */
  function toggleAll() {
    const { rows = [], total = 0 } = list.value ?? {}
    const isAll = hasAll.value
    keys.value = isAll ? [] : rows.map(keyOf)
    if (!isAll && total > rows.length)
      toast.bad(`只选中了已加载的${rows.length}条，共${total}条。请先【加载更多】，再全选`)
  }

  return { ticked, hasAll, isTicked, toggle, toggleAll }
}
