import { onScopeDispose, reactive } from 'vue'
import { quietly, ServerFailure } from './request'

const FIRST_PAUSE = 3000
const LONGEST_PAUSE = 60_000

/** Records that may be out of date, as something has happened since they were read. */
export interface Renewal {
  isOld: boolean
  /** Why the records could not be read again so far. */
  problem: string
  /** Reads them again in silence until that works. The promise ends with the first try. */
  renew(): Promise<void>
  /** Says that they have just been read. */
  settle(): void
}

/** Why a reading has failed, for the place where its record would stand. */
export function problemOf(error: unknown) {
  if (error instanceof ServerFailure) return error.reason
  // A record that was promised, and didn't come.
  console.warn(error)
  return '数据有误'
}

export function useRenewal(read: () => Promise<unknown>): Renewal {
  let turn = 0
  let pause = FIRST_PAUSE
  let timer: ReturnType<typeof setTimeout> | undefined

  function stop() {
    turn++
    clearTimeout(timer)
  }
  onScopeDispose(stop)

  const renewal = reactive<Renewal>({
    isOld: false,
    problem: '',
    async renew() {
      stop()
      const own = turn
      renewal.isOld = true
      try {
        await quietly(read)
        if (own === turn) renewal.settle()
      } catch (error) {
        if (own !== turn) return
        renewal.problem = problemOf(error)
        timer = setTimeout(renewal.renew, pause)
        pause = Math.min(2 * pause, LONGEST_PAUSE)
      }
    },
    settle() {
      stop()
      pause = FIRST_PAUSE
      Object.assign(renewal, { isOld: false, problem: '' })
    },
  })
  return renewal
}
