import {
  computed,
  type InjectionKey,
  nextTick,
  type Ref,
  reactive,
  ref,
  shallowRef,
  watch,
} from 'vue'
import { agrees, events, masked, toast, usePage } from '@/screen'
import { action } from './action'
import { type Attempt, conclude, forget, noteOf, send, useAttempts, type Verdict } from './attempts'
import { copy } from './copy'
import { leadTo } from './leadTo'
import { ToUrl } from './navigation'
import { type Conflict, recordChanges } from './recordChanges'
import type { LinesOf } from './recordLines'
import { type FormUploads, gatherUploads, useUploads } from './uploads'

/** A record that is filled in, and how it is stored. */
export interface EntryOptions<Fields> {
  /**
   * Tells the form from others of its page, where it has several popups. The name stays the same from version
   * to version: by it the form finds what it has sent without an answer.
   */
  name?: string
  /**
   * Reads a stored record again, which others may edit, too. What is saved is the record as it is then, with only
   * those fields laid over it that this user has changed. Undefined when the record is gone.
   */
  latest?: false | ((fields: Fields) => Promise<Partial<Fields> | undefined>)
  /**
   * The lines of the record, by the fields that hold them. What a line doesn't name as `sent` changes by itself,
   * and is nobody's work. Lines that a colleague has changed meanwhile are never written over unseen.
   */
  lines?: LinesOf<Fields>
  /** Fields that hold addresses of files, joined by ",": what a colleague adds to them stays, too. */
  files?: (keyof Fields)[]
  /**
   * What must hold, in the order of the form, each with the text that is said when it doesn't. The text leads the
   * user to the field with whose label it begins or ends; otherwise `lead` is that label, or a function.
   */
  checks?: (
    fields: Fields,
  ) => [holds: unknown, otherwise: string, lead?: string | (() => unknown)][]
  /** The last question before the fields are stored. What it answers is saved with them, this time only. */
  confirm?: (fields: Fields) => Confirmation<Fields> | Promise<Confirmation<Fields>>
  saving?: string
  /** Stores the fields. When it fails, the form stays as it was typed. */
  save: (fields: Fields) => Promise<unknown>
  /** Tells of the success, with what was saved. The page closes when this has ended. */
  saved?: (fields: Fields) => unknown
  /**
   * What tells one record from the next, such as customer and amount; never a secret. When its answer is
   * lost, the user is asked about it by these words. Absent where nothing new is sent to the servers.
   */
  about?: (fields: Fields) => string
  /** The form decides about one record: while the end of that is unknown, there is no next one to go on with. */
  isDecision?: boolean
  /** Whether changed fields hold work that must not be dropped without a question, as any change does when absent. */
  hasWork?: (fields: Fields) => boolean
  /** Where to look whether a record was stored when no answer came; the form's own page shows it when absent. */
  listPage?: string | ((fields: Fields) => string)
}

type Confirmation<Fields> = boolean | undefined | Partial<Fields>

/** What was sent, from this form or another copy of it, and was never answered. Nothing is sent on top of that. */
export interface Doubt {
  doubt: Readonly<Ref<Attempt | undefined>>
  /** This very form has sent the record, and can't be changed. */
  isHeld: Readonly<Ref<boolean>>
  /** Shows where the record would be by now. */
  review: () => unknown
  answer: (verdict: Verdict) => unknown
  /** Goes on with the next record, where there may be one. The doubt stays noted. */
  pass?: () => void
}

/** The doubt of the form around a component. */
export const doubtOfForm: InjectionKey<Doubt> = Symbol('doubt')

/** What the frame around the fields needs of their form. */
export interface EntryFrame extends Doubt {
  /** Knows the rules that fields have of their own, and shows beside them which are broken. */
  frame: Ref<{ $el: Element; validate(): Promise<void> } | undefined>
  uploads: FormUploads
  /** Another one for each record: the fields are drawn anew, and keep nothing of the record before. */
  turn: Readonly<Ref<symbol>>
  /** What a colleague has saved while this user was typing. */
  conflict: Readonly<Ref<Conflict | undefined>>
  submit: () => Promise<unknown>
}

/** A record while it is filled in. */
export interface Entry<Fields> {
  turn: symbol
  /** The fields with which the entry was begun. */
  begun: Partial<Fields>
  fields: Fields
  /** The record without what this user has changed. */
  given: Fields
  /** The servers have the record already: it can be saved again without becoming two. */
  isStored: boolean
  /** What was sent last, and its note. */
  sent?: Fields
  attempt?: Attempt
  isSaved: boolean
  /** The user has said that whatever was sent until then is another record. */
  passTime: number
  /** A colleague has changed the same lines. */
  isContested: boolean
  /** When the user was told of that, or of the success before this entry. */
  toldTime: number
}

interface Road<Fields> {
  /** Whether the servers have the first record already. */
  isStored?: boolean
  /** Whether the record can be trusted by now. It tells the user why not. */
  isReady?: () => boolean | Promise<boolean>
  /** Uncovers the page, where it lists the records itself. */
  uncover?: () => unknown
  /** The record is stored: the entry ends, whatever is read next. */
  end: (saved: Fields, entry: Entry<Fields>) => unknown
}

/** Whether the record was saved, or found booked in another copy of the form. */
const isOver = ({ isSaved, attempt }: Entry<unknown>) =>
  isSaved || noteOf(attempt)?.verdict === 'booked'

/** Whether the record was sent and never answered. Nothing in it changes before the user knows the end. */
const isHeld = (one: Entry<unknown>) => !isOver(one) && !!noteOf(one.attempt)

/** Asks before what was typed is dropped. */
export async function askToLeave(left: Entry<unknown>[], leave: () => void, stay = () => {}) {
  const isLeaving = await agrees({
    message: left.some(isHeld)
      ? '上次提交没有收到答复，可能已经生效。离开后请先核对，以免重复登记'
      : '所填内容尚未提交，离开后将丢失',
    confirmText: '仍然离开',
    cancelText: left.every(isHeld) ? '暂不离开' : '继续填写',
    danger: 'confirm',
    main: 'cancel',
  })
  if (isLeaving) leave()
  else stay()
}

/** Nobody but the user can tell the next record from the same one, typed anew. */
const isItTheSame = {
  message: '现在填写的，就是已经生效的这一笔吗？',
  confirmText: '是，不再提交',
  cancelText: '不是，保留',
  main: 'cancel',
} as const

/** Nobody reads faster what he is told. */
const READING_TIME = 1000

/**
 * The one way to save a record:
 *
 *     typed -> sent:  answered -> saved
 *                     refused  -> typed, as it was
 *                     no answer -> held, until its user says: booked -> saved, or open -> typed
 *
 * A record is sent once, however often the button is tapped. A new one is noted on the device before: whoever
 * opens another copy of the form, also after a restart, hears of it before he can send the next one.
 */
export function useEntry<Fields extends object>(
  initial: Fields | (() => Fields),
  options: EntryOptions<Fields>,
  { isStored = false, isReady = () => true, uncover, end }: Road<Fields>,
) {
  const { about, hasWork, latest, listPage, saving = '提交中...' } = options
  const { isChanged, ...changes } = recordChanges(options.lines, options.files)
  const page = usePage()
  const attempts = useAttempts(options.name)
  const uploads = useUploads()
  // For fields without a frame around them.
  gatherUploads(uploads)

  function begin(begun: Partial<Fields> = {}, isStored = false): Entry<Fields> {
    const fields = copy({ ...(typeof initial === 'function' ? initial() : initial), ...begun })
    return reactive({
      turn: Symbol(),
      begun,
      fields,
      given: copy(fields),
      isStored,
      isSaved: false,
      passTime: 0,
      isContested: false,
      toldTime: 0,
    }) as Entry<Fields>
  }

  const entry = shallowRef(begin({}, isStored))

  /** Takes over what was read. What this user has typed stays. */
  function refresh(record: Partial<Fields>, one = entry.value) {
    const { fields, given } = one
    one.fields = changes.renewed(fields, given, record)
    one.given = changes.renewed(given, given, record)
  }

  /** What was loaded is nobody's work. */
  const isTouched = (one: Entry<Fields>) =>
    isChanged(one.fields, one.given) || (one === entry.value && uploads.any())
  const holdsWork = (one: Entry<Fields>) =>
    isHeld(one) || (!isOver(one) && isTouched(one) && (hasWork?.(one.fields) ?? true))

  const frame: EntryFrame['frame'] = shallowRef()

  /** Leads the user to what is missing. */
  async function isFilledIn(fields: Fields) {
    try {
      await frame.value?.validate()
    } catch {
      await nextTick()
      const broken = frame.value?.$el.querySelector('.van-field__error-message')
      broken?.scrollIntoView({ block: 'center' })
      return false
    }
    const failed = options.checks?.(fields).find(([holds]) => !holds)
    if (!failed) return true
    const [, otherwise, lead] = failed
    toast.bad(otherwise)
    if (typeof lead === 'function') await lead()
    else leadTo(otherwise, frame.value?.$el, lead)
    return false
  }

  /**
   * Takes over what colleagues have saved. False when they have changed the same lines: the user is told, and may
   * go over theirs with the next attempt.
   */
  async function isCurrent(one: Entry<Fields>) {
    if (!one.isStored || !latest) return true
    const now = await masked(saving, () => latest(one.fields))
    if (!now) {
      toast.bad('记录已不存在，可能已被删除')
      return false
    }
    const isContested = changes.areContested(one.fields, one.given, now, one.sent)
    refresh(now, one)
    if (!isContested) return true
    Object.assign(one, { isContested, toldTime: Date.now() })
    toast.bad('同事刚刚修改了清单，请对照后再提交')
    return false
  }

  const save = action(
    saving,
    (fields: Fields, attempt?: Attempt) => send(() => options.save(fields), attempt),
    () => isHeld(entry.value),
  )

  async function submitOnce(one: Entry<Fields>) {
    if (!(await isReady()) || !(await uploads.succeed()) || !(await isFilledIn(one.fields))) return
    const answer = options.confirm ? await options.confirm(one.fields) : true
    if (!answer || !(await isCurrent(one))) return
    const sent = { ...one.fields, ...(answer !== true && answer) }
    const list = typeof listPage === 'function' ? listPage(sent) : listPage
    const isNoted = about && !one.isStored
    const attempt = isNoted ? attempts.begin(one.begun, about(sent), list) : undefined
    Object.assign(one, { sent, attempt })
    await save(sent, attempt)
    await finish(one)
  }

  async function finish(one: Entry<Fields>, saved = one.sent) {
    Object.assign(one, { isSaved: true, isContested: false })
    if (one.attempt) forget(one.attempt)
    await end(saved as Fields, one)
  }

  /** The second of two quick taps: it would go over a colleague's lines, or call a success incomplete. */
  const isEcho = (one: Entry<Fields>) =>
    Date.now() - one.toldTime < READING_TIME && (one.isContested || !isTouched(one))

  const isBusy = ref(false)
  async function submit() {
    const one = entry.value
    if (isBusy.value || isOver(one) || doubt.value || isEcho(one)) return
    isBusy.value = true
    // A field checks what was typed in it as it is left; some browsers leave it where it is.
    ;(document.activeElement as HTMLElement | null)?.blur?.()
    try {
      await submitOnce(one)
    } finally {
      isBusy.value = false
    }
  }

  const doubt = computed(() => {
    const one = entry.value
    if (isBusy.value || isOver(one) || !about || one.isStored) return undefined
    return noteOf(one.attempt) ?? attempts.unanswered(one.begun, one.passTime)[0]
  })

  function review() {
    const list = doubt.value?.listPage
    if (list) return ToUrl(list)
    uncover?.()
    events.emit('SubmissionReviewed')
  }

  async function answer(verdict: Verdict) {
    const one = entry.value
    const attempt = doubt.value
    if (!attempt) return
    if (isHeld(one)) return verdict === 'booked' ? finish(one) : forget(attempt)
    conclude(attempt, verdict)
    if (verdict === 'booked' && holdsWork(one) && (await agrees(isItTheSame)))
      await finish(one, one.fields)
  }

  function pass() {
    const one = entry.value
    const passTime = doubt.value?.time ?? one.passTime
    if (isHeld(one)) Object.assign(one, begin(one.begun), { attempt: undefined })
    one.passTime = passTime
  }

  // A record that the user has found booked in another copy of the form is over here, too.
  watch(
    () => page.isFront.value && !isBusy.value && !entry.value.isSaved && isOver(entry.value),
    (isBooked) => isBooked && finish(entry.value),
  )

  const fields = computed({
    get: () => entry.value.fields,
    set(now) {
      entry.value.fields = now
    },
  })

  return {
    entry,
    fields,
    begin,
    refresh,
    holdsWork,
    frame,
    uploads,
    turn: computed(() => entry.value.turn),
    conflict: computed(() => {
      const { isContested, given, fields } = entry.value
      return isContested ? changes.conflict(given, fields) : undefined
    }),
    submit,
    doubt,
    isHeld: computed(() => !isBusy.value && isHeld(entry.value)),
    review,
    answer,
    pass: options.isDecision ? undefined : pass,
  }
}
