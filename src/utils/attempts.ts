import { ref } from 'vue'
import { storage } from '@/platform/storage'
import { choose, type PageParams, usePage } from '@/screen'
import { watchForNetwork } from './connection'
import { formatDate } from './QLib/dates'
import { randomId } from './randomId'
import { ServerFailure } from './request'
import { SqlHelper } from './SqlHelper'

/** What the user has found out about a request without an answer: it has taken effect, or it has not. */
export type Verdict = 'booked' | 'open'

/** What a person has sent, and must not send again once it has taken effect. */
export interface Attempt {
  readonly id: string
  readonly page: string
  /** Which form of the page, where it has several. */
  readonly form: string
  /** The ids of the record that was sent, and of what it belongs to. */
  readonly record: PageParams
  /** What tells the record from others, such as customer and amount; never a secret. */
  readonly about: string
  /** Where the record would be listed, when that isn't the form's own page. */
  readonly listPage?: string
  readonly time: number
  /** Missing until the user has told it, in another copy of the form than the one that has sent the record. */
  readonly verdict?: Verdict
}

/** After that time the books of the month are closed: whoever looks for the record finds it there. */
const KEPT_FOR = 30 * 24 * 3600_000

const changes = ref(0)
// Another window of the app has changed the notes.
addEventListener('storage', () => void changes.value++)

const key = () => `Attempts_${SqlHelper.dbName}`

/** What the signed-in person has sent without an answer, the oldest first. Computed values follow its changes. */
function notes() {
  void changes.value
  const kept = storage.get<Attempt[]>(key()) ?? []
  return kept.filter(({ time }) => time > Date.now() - KEPT_FOR)
}

function store(attempts: Attempt[]) {
  try {
    storage.set(key(), attempts)
  } catch (error) {
    // What can't be noted is sent all the same.
    console.warn(error)
  }
  changes.value++
}

export const noteOf = (attempt?: Attempt) => notes().find(({ id }) => id === attempt?.id)

export const forget = ({ id }: Attempt) => store(notes().filter((one) => one.id !== id))

/** Notes what the user has found out: the form that has sent the record may still be open, and learns of it. */
export const conclude = ({ id }: Attempt, verdict: Verdict) =>
  store(notes().map((one) => (one.id === id ? { ...one, verdict } : one)))

/** Records are named by numbers and ids; what else is given only tells where the user has come from. */
const idsIn = (given: object): PageParams =>
  Object.fromEntries(
    Object.entries(given)
      .filter(([name, value]) => /(no|id)$/i.test(name) && value)
      .map(([name, value]) => [name, String(value)]),
  )

/** What is sent from one form of the page, about one record or another. */
export function useAttempts(form = '') {
  const { address, params } = usePage()
  const page = address.split('?')[0]
  const idsOf = (record: object) => idsIn({ ...params, ...record })
  return {
    begin(record: object, about: string, listPage?: string): Attempt {
      const time = Date.now()
      return { id: randomId(), page, form, record: idsOf(record), about, listPage, time }
    },

    /** What was sent about a record after a time without a known end. An id that an attempt lacks may be the same. */
    unanswered(record: object, after = 0) {
      const ids = Object.entries(idsOf(record))
      const here = notes().filter((one) => one.page === page && one.form === form && !one.verdict)
      return here.filter(
        ({ time, record }) =>
          time > after && ids.every(([name, id]) => id === (record[name] ?? id)),
      )
    },
  }
}

/** Sends a request. With an `attempt`, which must not be sent twice, that is noted until the answer comes. */
export async function send<Result>(submit: () => Promise<Result>, attempt?: Attempt) {
  if (attempt) store([...notes(), attempt])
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
 * For a button that sends something without a form, which must not take effect twice. `about` says all that is
 * sent. False when the user must first look what became of an earlier attempt.
 */
export function useSending(form: string, review: () => unknown) {
  const attempts = useAttempts(form)
  return async (record: object, about: string, submit: () => Promise<unknown>) => {
    for (const attempt of attempts.unanswered(record)) {
      const way = await choose({
        title: '上次提交没有收到答复',
        message: `${attempt.about}\n${formatDate(attempt.time, 'M月D日 HH:mm')} 提交，可能已经生效，请先核对`,
        buttons: ['去核对', '已生效', '未生效，再次提交'],
      })
      if (way === '去核对') review()
      if (way === '去核对' || !way) return false
      forget(attempt)
      if (way === '已生效' && attempt.about === about) return true
    }
    await send(submit, attempts.begin(record, about))
    return true
  }
}
