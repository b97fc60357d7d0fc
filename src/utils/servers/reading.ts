import { reactive, shallowRef, toRefs } from 'vue'
import { toast, waitFor } from '@/screen'
import { problemOf, type Renewal, useRenewal } from './renewal'
import { quietly, unreadText, watchRefusals } from './request'

/** A record that a page must load before it can show it. */
export interface Reading<Value> extends Renewal {
  /** Undefined until first loaded. Reloading keeps the old value until the new one arrives. */
  value: Value | undefined
  failed: boolean
  /** Loads the record, at first or as the user retries. Returns false on failure, which the page shows. */
  read(): Promise<boolean>
}

/** Loads a record at once and passes it to `taken`. A slow reply never replaces a later one. */
export function useReading<Value>(
  load: () => Promise<Value>,
  taken?: (value: Value) => void,
): Reading<Value> {
  let latest = 0

  /** Returns false if a later request has superseded this one. */
  async function take() {
    const question = ++latest
    const wasRefused = watchRefusals()
    try {
      const value = await load()
      if (question === latest) {
        renewal.hasSeenRefusal = wasRefused()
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
        if (await quietly(take)) renewal.markUpToDate()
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

/** Something that a page has to know besides its records, such as a company setting. */
interface Answer<Value> extends Renewal {
  /** Undefined until known, which must not be mistaken for an answer. */
  value: Value | undefined
  /**
   * Waits for the value when a tap depends on it, and asks again if the servers have refused it. Undefined if it
   * still isn't known. The user is told if no answer came, but not if the servers refuse again.
   */
  waitForValue(): Promise<Value | undefined>
}

/** Asks the servers silently until they answer, and passes the answer to `onValue`. */
export function useAnswer<Value>(
  ask: () => Promise<Value>,
  onValue?: (value: Value) => unknown,
): Answer<Value> {
  const value = shallowRef<Value>()
  const renewal = useRenewal(async () => {
    const wasRefused = watchRefusals()
    const answer = await ask()
    // After a second refusal, a default counts.
    renewal.hasSeenRefusal = value.value === undefined && wasRefused()
    value.value = answer
    onValue?.(answer)
  })
  renewal.renew()
  return reactive({
    ...toRefs(renewal),
    value,
    async waitForValue() {
      if (!renewal.isOld && !renewal.hasSeenRefusal) return value.value
      const hasWaited = await waitFor(renewal.renew(), () => '请求中...')
      if (hasWaited && renewal.isOld) toast.bad(unreadText('企业设置', renewal.problem))
      return value.value
    },
  }) as Answer<Value>
}
