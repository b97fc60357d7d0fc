import { markRaw } from 'vue'
import { choose, toast, usePage } from '@/screen'
import { type Attempt, forget, idsIn, note, notedAttempts, type Place } from './attemptNotes'
import { watchForNetwork } from './connection'
import { formatDate } from './QLib/dates'
import { randomId } from './randomId'
import { ServerFailure } from './request'

/** Said when what was changed after it took effect can't be sent any more. */
export const changeIsLost = '上次提交已生效，之后的修改没有保存'

const isAt = ({ page, form, record }: Place, other: Place) =>
  page === other.page &&
  form === (other.form ?? form) &&
  Object.entries(record).every(([name, id]) => id === (other.record[name] ?? id))

/** What was sent from there and never answered, the oldest first. */
export async function unansweredAt(place: Place): Promise<Attempt[]> {
  return (await notedAttempts()).filter(
    (attempt) => attempt.state === 'unanswered' && attempt.place && isAt(place, attempt.place),
  )
}

export const newAttempt = (about = '', place?: Place): Attempt =>
  markRaw({ id: randomId(), place, about, time: Date.now(), state: 'sent' })

function end(attempt: Attempt, state: 'booked' | 'open') {
  attempt.state = state
  forget(attempt)
}

/** Notes it on the device, sends it, and keeps in mind how that ends. */
export async function send<Result>(attempt: Attempt, submit: () => Promise<Result>) {
  if (attempt.place) await note(attempt)
  const hadNoNetwork = watchForNetwork()
  try {
    const result = await submit()
    end(attempt, 'booked')
    return result
  } catch (error) {
    const isLost = error instanceof ServerFailure && error.isUnanswered && !hadNoNetwork()
    if (isLost) attempt.state = 'unanswered'
    else end(attempt, 'open')
    throw error
  }
}

interface Question {
  /** Shows where it would have left its traces. */
  review: () => unknown
  booked?: string
  open?: string
}

/** Asks its user what became of it. Undefined as long as he doesn't know. */
export async function askForEnd(
  attempt: Attempt,
  { review, booked = '已生效', open = '未生效，重新填写' }: Question,
): Promise<'booked' | 'open' | undefined> {
  const way = await choose({
    title: '上次提交没有收到答复',
    message: [
      `${formatDate(attempt.time, 'M月D日 HH:mm')} ${attempt.about}`.trim(),
      '服务器可能已经保存，也可能稍后才保存。请先核对，以免重复登记。',
    ].join('\n'),
    buttons: ['去核对', booked, open],
  })
  if (way === '去核对') review()
  const state = way === booked ? 'booked' : way === open ? 'open' : undefined
  if (state) end(attempt, state)
  return state
}

/**
 * For a button that sends without a form what must not take effect twice. False as long as it hasn't taken
 * effect, or nobody knows. `about` says all that is sent.
 */
export function useAttempts(form: string, review: () => unknown) {
  const page = usePage().address.split('?')[0]
  return async (record: object, about: string, submit: () => Promise<unknown>) => {
    const place = { page, form, record: idsIn(record) }
    for (const attempt of await unansweredAt(place)) {
      const state = await askForEnd(attempt, { review, open: '未生效，再次提交' })
      if (state === 'booked' && attempt.about === about) return true
      if (state === 'booked') toast('现在填写的内容尚未提交')
      if (state !== 'open') return false
    }
    await send(newAttempt(about, place), submit)
    return true
  }
}
