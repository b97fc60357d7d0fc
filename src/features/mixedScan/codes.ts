import { ref, shallowRef } from 'vue'

/** Where the codes of a mixed scan are kept. */
export interface CodeStore<Row extends { Code: string }> {
  count(): Promise<number> | number
  /** The newest first. */
  latest(count?: number): Promise<Row[]> | Row[]
  find(Code: string): Promise<Row | null> | Row | null | undefined
  /** Gives the row that is there already in place of a new one. */
  add(row: Row): Promise<Row | undefined> | Row | undefined
  change(row: Row): unknown
  remove(Code: string): unknown
}

export type MixedCodes<Row extends { Code: string }> = ReturnType<typeof useMixedCodes<Row>>

/** Codes of any goods: their number and the newest of them. */
export function useMixedCodes<Row extends { Code: string }>(
  store: CodeStore<Row>,
  /** How many are shown unasked. */
  most = 10,
) {
  const count = ref(0)
  const shown = shallowRef<Row[]>([])

  async function load() {
    count.value = await store.count()
    shown.value = await store.latest(most)
  }

  return {
    count,
    shown,
    load,
    find: store.find,
    async showAll() {
      shown.value = await store.latest()
    },
    async add(row: Row) {
      const known = await store.add(row)
      if (known) return known
      count.value++
      shown.value = [row, ...shown.value.slice(0, most - 1)]
    },
    async remove(Code: string) {
      await store.remove(Code)
      await load()
    },
    async change(changed: Row) {
      await store.change(changed)
      shown.value = shown.value.map((row) => (row.Code === changed.Code ? changed : row))
    },
  }
}

/** Keeps codes only for as long as their page is open; those with the same key are the same. */
export function codesInMemory<Row extends { Code: string } = { Code: string }>(
  key = (Code: string) => Code,
) {
  const codes = new Map<string, Row>()
  const keep = (row: Row) => codes.set(key(row.Code), row)
  return {
    count: () => codes.size,
    latest: (count?: number) => [...codes.values()].reverse().slice(0, count),
    find: (Code: string) => codes.get(key(Code)),
    add(row: Row) {
      const known = codes.get(key(row.Code))
      if (!known) keep(row)
      return known
    },
    change: keep,
    remove: (Code: string) => codes.delete(key(Code)),
    clear: () => codes.clear(),
  }
}
