import { computed, type Ref, reactive, ref, toRefs } from 'vue'
import { toast, waitFor } from '@/screen'
import { type Renewal, useRenewal } from './renewal'
import { unreadText } from './request'

/** A record that a page must load before it can show it. */
export interface Reading<Value> extends Renewal {
  /** Undefined until first loaded. Reloading keeps the old value until the new one arrives. */
  value: Value | undefined
  /** Whether there is nothing to show, as loading has failed. */
  failed: boolean
  /** Loads the record to retry, or before an action that needs the latest. Resolves to false if none arrives. */
  read(): Promise<boolean>
}

/** Loads a record at once and passes it to `taken`. If that fails, the user has to retry, unless `keepsTrying`. */
export function useReading<Value>(
  load: () => Promise<Value>,
  taken?: (value: Value) => unknown,
  keepsTrying = false,
): Reading<Value> {
  const value = ref() as Ref<Value | undefined>
  function take(now: Value) {
    taken?.(now)
    value.value = now
  }
  const renewal = useRenewal(load, take, () => keepsTrying || value.value !== undefined)
  renewal.renew()
  return reactive({
    ...toRefs(renewal),
    value,
    failed: computed(() => value.value === undefined && renewal.problem !== ''),
    async read() {
      renewal.problem = ''
      await renewal.renew()
      return !renewal.isOld
    },
  }) as Reading<Value>
}

/** Something that a page has to know besides its records, such as a company setting. */
interface Answer<Value> extends Reading<Value> {
  /**
   * Waits for the value when a tap depends on it, and asks again if the servers have refused it. Undefined if it
   * still isn't known. The user is told if no answer came, but not if the servers refuse again.
   */
  waitForValue(): Promise<Value | undefined>
}

/** Like `useReading`, but keeps trying. Actions that depend on the value have to call `waitForValue`. */
export function useAnswer<Value>(
  ask: () => Promise<Value>,
  onValue?: (value: Value) => unknown,
): Answer<Value> {
  const answer = useReading(ask, onValue, true)
  return Object.assign(answer, {
    async waitForValue() {
      if (!answer.isOld && !answer.hasSeenRefusal) return answer.value
      // The servers have been asked before, unless they couldn't be reached.
      const isAskedAgain = !answer.problem
      const hasWaited = await waitFor(answer.renew(), () => '请求中...')
      // After a second refusal, a default counts.
      if (isAskedAgain && answer.value !== undefined) answer.hasSeenRefusal = false
      if (hasWaited && answer.isOld) toast.bad(unreadText('企业设置', answer.problem))
      return answer.value
    },
  })
}
