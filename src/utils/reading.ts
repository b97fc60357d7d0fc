import { reactive, toRefs } from 'vue'
import { problemOf, type Renewal, useRenewal } from './renewal'
import { quietly } from './request'

/** A record that a page reads before it can show it. */
export interface Reading<Value> extends Renewal {
  /** Missing until it has been read; what was read before stays until then. */
  value: Value | undefined
  failed: boolean
  /** Reads it, at first or because a tap asks for it. False when that has failed, which shows in its place. */
  read(): Promise<boolean>
}

/** Reads a record at once, and hands on what it was. A slow answer never takes the place of a later one. */
export function useReading<Value>(
  load: () => Promise<Value>,
  taken?: (value: Value) => void,
): Reading<Value> {
  let latest = 0

  /** False when a later question will be answered. */
  async function take() {
    const question = ++latest
    try {
      const value = await load()
      if (question === latest) {
        taken?.(value)
        reading.value = value
      }
    } catch (error) {
      if (question === latest) throw error
    }
    return question === latest
  }

  const renewal = useRenewal(take)
  const reading = reactive({
    ...toRefs(renewal),
    value: undefined as unknown,
    failed: false,
    async read() {
      reading.failed = false
      try {
        if (await quietly(take)) renewal.settle()
      } catch (error) {
        renewal.problem = problemOf(error)
        reading.failed = true
      }
      return !reading.failed
    },
  }) as Reading<Value>
  reading.read()
  return reading
}
