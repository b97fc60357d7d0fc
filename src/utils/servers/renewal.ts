import { onScopeDispose, reactive, watch } from 'vue'
import { useParked } from '@/screen'
import { quietly, ServerFailure, watchRefusals } from './request'

const FIRST_PAUSE = 3000
const LONGEST_PAUSE = 60_000

/** Whether records may have changed since they were read, and how to reload them. */
export interface Renewal {
  isOld: boolean
  /** Why reloading has failed so far. */
  problem: string
  /** Whether the servers refused something while this was last read. They may only have been busy. */
  hasSeenRefusal: boolean
  /** Reloads silently until that works. The promise resolves after the first try. */
  renew(): Promise<void>
  /** Marks the records as just read. */
  markUpToDate(): void
}

/** Returns why loading failed, to be shown in place of the record. */
export function problemOf(error: unknown) {
  if (error instanceof ServerFailure) return error.reason
  // The servers answered, but without a record that the page relies on.
  console.warn(error)
  return '数据有误'
}

/** Calls `read` with each `renew`. `taken` gets the answer, unless `renew` was called again meanwhile. */
export function useRenewal<Value>(
  read: () => Promise<Value>,
  taken?: (value: Value) => unknown,
  keepsTrying = () => true,
): Renewal {
  let turn = 0
  let pause = FIRST_PAUSE
  let timer: ReturnType<typeof setTimeout> | undefined
  const isParked = useParked()
  // Pauses reloading while the page is parked. Records that were up to date are kept: forms compare them with the
  // latest ones before they are sent, and would otherwise miss what colleagues have changed. If the page is closed,
  // a watcher with this flush no longer runs.
  watch(isParked, () => renewal.isOld && renewal.renew(), { flush: 'post' })

  function stop() {
    turn++
    clearTimeout(timer)
  }
  onScopeDispose(stop)

  const renewal = reactive<Renewal>({
    isOld: false,
    problem: '',
    hasSeenRefusal: false,
    async renew() {
      stop()
      const own = turn
      renewal.isOld = true
      if (isParked.value) return
      const wasRefused = watchRefusals()
      try {
        const value = await quietly(read)
        if (own !== turn) return
        renewal.hasSeenRefusal = wasRefused()
        taken?.(value)
        renewal.markUpToDate()
      } catch (error) {
        if (own !== turn) return
        renewal.problem = problemOf(error)
        if (!keepsTrying()) return
        timer = setTimeout(renewal.renew, pause)
        pause = Math.min(2 * pause, LONGEST_PAUSE)
      }
    },
    markUpToDate() {
      stop()
      pause = FIRST_PAUSE
      Object.assign(renewal, { isOld: false, problem: '' })
    },
  })
  return renewal
}

/**
 * Also reloads up-to-date records once their user has signed in again. Only for what stands beside a form, such as
 * stock: what a form began with must stay.
 */
export function renewAfterLogin(renewal: Renewal) {
  // While the page is parked, this only marks them as old.
  watch(useParked(), (isParked) => isParked && renewal.renew(), { flush: 'post' })
}
