import { ref } from 'vue'
import { storage } from '@/platform/storage'
import { blockTaps, choose, type PageParams, usePage } from '@/screen'
import { currentUserKey } from '@/store'
import { staysInOrg } from '../currentOrg'
import { SqlHelper } from '../device/SqlHelper'
import { formatDate } from '../QLib/dates'
import { randomId } from '../QLib/randomId'
import { watchForNetwork } from '../servers/connection'
import { ServerFailure } from '../servers/request'
import { outcomeKnownFrom } from '../servers/slowServers'

/** What the user found out about an unanswered request: it took effect (`booked`) or it didn't (`open`). */
export type Verdict = 'booked' | 'open'

/** A submission that must not be repeated if it has taken effect. */
export interface Attempt {
  readonly id: string
  readonly page: string
  /** Tells apart several forms on one page. */
  readonly form: string
  /** Ids of the submitted record and of what it belongs to. */
  readonly record: PageParams
  /** Describes the record to the user, such as by customer and amount. Must not contain secrets. */
  readonly about: string
  /** The page that lists such records, unless it is the form's own. */
  readonly listPage?: string
  readonly time: number
  /** The user's answer, if given in another copy of the form than the one that sent the record. */
  readonly verdict?: Verdict
}

const changes = ref(0)
// Another window of the app has changed the notes.
addEventListener('storage', () => void changes.value++)

const key = () => `Attempts_${SqlHelper.dbName}`

/** Returns the signed-in user's unanswered submissions, oldest first. Reactive. */
function notes() {
  void [changes.value, currentUserKey()]
  return storage.get<Attempt[]>(key()) ?? []
}

function saveAttempts(attempts: Attempt[]) {
  storage.set(key(), attempts)
  changes.value++
}

export const noteOf = (attempt?: Attempt) => notes().find(({ id }) => id === attempt?.id)

export const forget = ({ id }: Attempt) => saveAttempts(notes().filter((one) => one.id !== id))

const KEPT_ANSWERS = 20

/**
 * Notes the user's answer. The form that sent the record may still be open, and reacts to it. Only the latest
 * answers are kept, as most of these forms are gone.
 */
export function conclude({ id }: Attempt, verdict: Verdict) {
  const all = notes()
  const old = all.filter((one) => one.verdict).slice(0, -KEPT_ANSWERS)
  const kept = all.filter((one) => !old.includes(one))
  saveAttempts(kept.map((one) => (one.id === id ? { ...one, verdict } : one)))
}

/** Keeps only numbers and ids, which identify a record. Other parameters say where the user came from. */
const idsIn = (given: object): PageParams =>
  Object.fromEntries(
    Object.entries(given)
      .filter(([name, value]) => /(no|id)$/i.test(name) && value)
      .map(([name, value]) => [name, String(value)]),
  )

/** Notes and finds the submissions of one form on this page. */
export function useAttempts(form = '') {
  const { address, params } = usePage()
  const page = address.split('?')[0]
  const idsOf = (record: object) => idsIn({ ...params, ...record })
  return {
    begin(record: object, about: string, listPage?: string): Attempt {
      const time = Date.now()
      return { id: randomId(), page, form, record: idsOf(record), about, listPage, time }
    },

    /** Returns the record's unanswered submissions. An id that an attempt lacks matches any. */
    unanswered(record: object) {
      const ids = Object.entries(idsOf(record))
      const here = notes().filter((one) => one.page === page && one.form === form && !one.verdict)
      return here.filter(({ record }) => ids.every(([name, id]) => id === (record[name] ?? id)))
    },
  }
}

/** Sends a request. An `attempt` is noted first, and forgotten once the outcome is known. */
export async function send<Result>(submit: () => Promise<Result>, attempt?: Attempt) {
  if (attempt) saveAttempts([...notes(), attempt])
  const hadNoNetwork = watchForNetwork()
  let isLost = false
  try {
    return await submit()
  } catch (error) {
    isLost = error instanceof ServerFailure && error.isUnanswered && !hadNoNetwork()
    throw error
  } finally {
    if (attempt && !isLost) forget(attempt)
  }
}

/**
 * Returns a function that sends something without a form, but never twice: it first asks about unanswered
 * attempts, and returns false if one must be checked. `about` must describe all that is sent.
 */
export function useSending(form: string, review: () => unknown) {
  const attempts = useAttempts(form)
  return async (record: object, about: string, submit: () => Promise<unknown>) => {
    for (const attempt of attempts.unanswered(record)) {
      const from = outcomeKnownFrom(attempt.time)
      const choice = choose({
        title: '上次提交没有收到答复',
        message: `${attempt.about}\n${formatDate(attempt.time, 'M月D日 HH:mm')} 提交，可能已经生效，请先核对${from && `\n${from} 后可选“未生效”`}`,
        buttons: ['去核对', '已生效', ...(from ? [] : ['未生效，再次提交'])],
      })
      // The next taps are still meant for the button that was there before.
      blockTaps()
      const chosen = await choice
      if (chosen === '去核对') review()
      if (chosen === '去核对' || !chosen) return false
      forget(attempt)
      if (chosen === '已生效' && attempt.about === about) return true
    }
    if (!(await staysInOrg())) return false
    await send(submit, attempts.begin(record, about))
    return true
  }
}
