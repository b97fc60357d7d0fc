import { reactive } from 'vue'

/** A record that a page reads before it can show it. */
export interface Reading<Value> {
  /** Missing until it has been read. */
  value: Value | undefined
  failed: boolean
  /** Reads it, at first or again; what was read before stays until then. */
  read(): Promise<void>
}

/** Reads a record at once. A slow answer never takes the place of a later one. */
export function useReading<Value>(load: () => Promise<Value>): Reading<Value> {
  let latest = 0
  const reading = reactive<Reading<unknown>>({
    value: undefined,
    failed: false,
    async read() {
      const question = ++latest
      reading.failed = false
      try {
        const value = await load()
        if (question === latest) reading.value = value
      } catch (error) {
        if (question === latest) reading.failed = true
        throw error
      }
    },
  }) as Reading<Value>
  reading.read()
  return reading
}
