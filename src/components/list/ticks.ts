import { computed, type Ref, ref, watch } from 'vue'

interface Listed<Row> {
  rows: Row[]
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
  function toggleAll() {
    keys.value = hasAll.value ? [] : (list.value?.rows.map(keyOf) ?? [])
  }

  return { ticked, hasAll, isTicked, toggle, toggleAll }
}
