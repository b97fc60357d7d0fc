import { computed, type InjectionKey, type Ref, watch } from 'vue'
import { agrees, events, usePage } from '@/screen'
import { ToUrl } from '../navigation'
import { type Attempt, conclude, forget, noteOf, useAttempts, type Verdict } from './attempts'
import type { Entry, EntryOptions } from './entry'

/** An unanswered submission of this form or another copy of it. It blocks further ones. */
export interface UnansweredSubmission {
  unanswered: Readonly<Ref<Attempt | undefined>>
  /** This copy of the form has sent the record, and can't be changed. */
  isLocked: Readonly<Ref<boolean>>
  /** Shows the place where the record would be listed. */
  review: () => unknown
  answer: (verdict: Verdict) => unknown
  /** Goes on with the next record, if there may be one. This one stays noted. */
  startNext?: () => void
}

export const unansweredOfForm: InjectionKey<UnansweredSubmission> = Symbol('unanswered submission')

/** Whether the record was saved, or confirmed as booked in another copy of the form. */
export const isOver = ({ isSaved, attempt }: Entry<unknown>) =>
  isSaved || noteOf(attempt)?.verdict === 'booked'

/** Whether the record was sent but not answered. It can't be changed until the user knows the outcome. */
export const isLocked = (one: Entry<unknown>) => !isOver(one) && !!noteOf(one.attempt)

/** Only the user knows whether this is the next record, or the same one typed again. */
const sameRecordQuestion = {
  message: '现在填写的，就是已经生效的这一笔吗？',
  confirmText: '是，不再提交',
  cancelText: '不是，保留',
  main: 'cancel',
} as const

/** What `useEntry` does with its records. */
interface Entries<Fields> {
  /** Whether the record is being sent, so that its answer may still come. */
  isBusy: Readonly<Ref<boolean>>
  begin: (preset: Partial<Fields>) => Entry<Fields>
  hasUnsavedInput: (one: Entry<Fields>) => boolean
  finish: (one: Entry<Fields>, saved?: Fields) => Promise<unknown>
  uncover?: () => unknown
}

/**
 * What becomes of a new record whose answer was lost. Only the user can find out, as no operation of the
 * servers tells.
 */
export function useUnanswered<Fields extends object>(
  entry: Ref<Entry<Fields>>,
  { name, about, listPage, isDecision }: EntryOptions<Fields>,
  { isBusy, begin, hasUnsavedInput, finish, uncover }: Entries<Fields>,
) {
  const page = usePage()
  const attempts = useAttempts(name)

  const sentEntries = new Set<Entry<Fields>>()

  /** Returns the note of a record that is about to be sent; undefined if it can be sent again anyway. */
  function attemptAt(one: Entry<Fields>, sent: Fields) {
    if (!about || one.isStored) return undefined
    sentEntries.add(one)
    const list = typeof listPage === 'function' ? listPage(sent) : listPage
    return attempts.begin(one.preset, about(sent), list)
  }

  function findUnanswered(one: Entry<Fields>) {
    if (isOver(one) || !about || one.isStored) return undefined
    const noted = attempts.unanswered(one.preset)
    return noteOf(one.attempt) ?? noted.find(({ id }) => !one.ignored.includes(id))
  }
  const unanswered = computed(() => (isBusy.value ? undefined : findUnanswered(entry.value)))

  /** Returns the earlier entry that sent the same record without an answer, with all input; otherwise `one`. */
  function earlierEntryOr(one: Entry<Fields>) {
    const found = findUnanswered(one)
    return (found && [...sentEntries].find(({ attempt }) => attempt?.id === found.id)) ?? one
  }

  function review() {
    const list = unanswered.value?.listPage
    if (list) return ToUrl(list)
    uncover?.()
    events.emit('SubmissionReviewed')
  }

  async function answer(verdict: Verdict) {
    const one = entry.value
    const attempt = unanswered.value
    if (!attempt) return
    if (isLocked(one)) return verdict === 'booked' ? finish(one) : forget(attempt)
    conclude(attempt, verdict)
    const isSame = () => isDecision || (hasUnsavedInput(one) && agrees(sameRecordQuestion))
    if (verdict === 'booked' && (await isSame())) await finish(one, one.fields)
  }

  function startNext() {
    const one = entry.value
    if (!unanswered.value) return
    const ignored = [...one.ignored, unanswered.value.id]
    if (isLocked(one)) Object.assign(one, begin(one.preset), { attempt: undefined })
    one.ignored = ignored
  }

  // If another copy of the form learns that the record was booked, finish it here too.
  watch(
    () => page.isFront.value && !isBusy.value && !entry.value.isSaved && isOver(entry.value),
    (isBooked) => isBooked && finish(entry.value),
  )

  return {
    attemptAt,
    earlierEntryOr,
    unanswered,
    isLocked: computed(() => !isBusy.value && isLocked(entry.value)),
    review,
    answer,
    startNext: isDecision ? undefined : startNext,
  }
}
