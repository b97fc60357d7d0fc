import { reactive, shallowRef, toRefs } from 'vue'
import { toast, waitFor } from '@/screen'
import { problemOf, type Renewal, useRenewal } from './renewal'
import { quietly } from './request'

/** A record that a page reads before it can show it. */
export interface Reading<Value> extends Renewal {
  /** Missing until it has been read; what was read before stays until then. */
  value: Value | undefined
  failed: boolean
  /** Reads the record, at first or as a tap asks for it. False when that has failed, which shows in its place. */
  read(): Promise<boolean>
}

/** Reads a record at once, and hands it on. A slow answer never takes the place of a later one. */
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

/** What a page has to know beside its records, such as a setting of the company. */
interface Answer<Value> extends Renewal {
  /** Missing until it is known: nothing may go by its absence. */
  value: Value | undefined
  /**
   * For a tap that depends on it: asks at once, and waits unless the user goes back. Undefined when it still
   * isn't known, which the user is told.
   */
  needed(): Promise<Value | undefined>
}

/** Asks the servers in silence until they have answered, and hands the answer on. */
export function useAnswer<Value>(
  ask: () => Promise<Value>,
  heard?: (value: Value) => unknown,
): Answer<Value> {
  const value = shallowRef<Value>()
  const renewal = useRenewal(async () => {
    const told = await ask()
    value.value = told
    heard?.(told)
  })
  renewal.renew()
  return reactive({
    ...toRefs(renewal),
    value,
    async needed() {
      if (!renewal.isOld) return value.value
      const hasWaited = await waitFor(renewal.renew(), () => '请求中...')
      if (hasWaited && renewal.isOld) toast.bad(renewal.problem)
      return value.value
    },
  }) as Answer<Value>
}
