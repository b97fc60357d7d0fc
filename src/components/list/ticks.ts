import { computed, type Ref, ref, watch } from 'vue'

interface Listed<Row> {
  rows: Row[]
  turn: number
}

/**
 * Several rows of a `q-page` at once. A tick belongs to what the row is about, not to its place: the list
 * may be read again meanwhile. Whoever asks for other rows begins anew.
 */
export function useTicks<Row>(
  list: Readonly<Ref<Listed<Row> | null>>,
  /** Tells a row from the others, however often it is read. */
  keyOf: (row: Row) => string,
  /** The keys of the ticked rows, where the page keeps them itself. */
  keys: Ref<string[]> = ref([]),
) {
  watch(
    () => list.value?.turn,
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
