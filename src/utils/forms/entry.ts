import { computed, nextTick, type Ref, reactive, shallowRef } from 'vue'
import { agrees, leaveField, usePage } from '@/screen'
import { staysInOrg } from '../currentOrg'
import { type FormUploads, gatherUploads, useUploads } from '../files/uploads'
import { readLatest, reportMissingRecord } from '../servers/freshness'
import { action } from './action'
import { type Attempt, forget, send } from './attempts'
import { tellChange } from './changeNotice'
import { allHold, type Check } from './checks'
import { copy } from './copy'
import { type DatedRecord, renewBillTime, renewDefaults, without } from './defaults'
import { type Choices, type Conflict, recordChanges } from './recordChanges'
import type { LinesOf } from './recordLines'
import { markRequiredFields } from './requiredFields'
import { isLocked, isOver, type UnansweredSubmission, useUnanswered } from './unanswered'

/** A record that users fill in, and how it is saved. */
export interface EntryOptions<Fields> {
  /**
   * Tells apart several popups on one page. Must stay the same across versions of the app, as the form finds
   * its unanswered submissions by it.
   */
  name?: string
  /**
   * Reloads a stored record, which others may edit too, before it is saved: only the fields that this user
   * has changed are written over it. Undefined if the record is gone.
   */
  latest?: false | ((fields: Fields) => Promise<Partial<Fields> | undefined>)
  /**
   * Describes the fields that hold lines. Anything outside a line's `sent` changes by itself and isn't the
   * user's work. Lines that a colleague has changed are never overwritten unseen.
   */
  lines?: LinesOf<Fields>
  /** Fields that are merged together. Like lines, they are never overwritten unseen. */
  choices?: Choices<Fields>
  /** Fields with comma-separated file URLs. Files that a colleague adds to them are kept. */
  files?: (keyof Fields)[]
  /** In the order of the form. */
  checks?: (fields: Fields) => Check[]
  /** Asks the user a last time before saving. Fields that it returns are saved too, but only this time. */
  confirm?: (fields: Fields) => Confirmation<Fields> | Promise<Confirmation<Fields>>
  saving?: string
  /** If this fails, the form keeps what was typed. */
  save: (fields: Fields) => Promise<unknown>
  /** Called with what was saved. The page closes after this. */
  onSaved?: (fields: Fields) => unknown
  /**
   * Describes the record, such as by customer and amount, when its answer is lost and the user is asked about
   * it. Must not contain secrets. Absent if the form sends nothing new to the servers.
   */
  about?: (fields: Fields) => string
  /** The form decides about one record: there is no next one while the outcome is unknown. */
  isDecision?: boolean
  /** Whether changed fields are worth a question before they are discarded. By default, all changes are. */
  hasWork?: (fields: Fields) => boolean
  /** The page that shows whether an unanswered record was saved; by default the form's own. */
  listPage?: string | ((fields: Fields) => string)
}

type Confirmation<Fields> = boolean | undefined | Partial<Fields>

/** What the component around the fields needs to know of their form. */
export interface EntryFrame extends UnansweredSubmission {
  /** Validates the fields' own rules, and shows errors beside them. */
  frame: Ref<{ $el: Element; validate(): Promise<void> } | undefined>
  uploads: FormUploads
  /** Changes with each record, so that the fields are created anew and keep nothing of the one before. */
  recordKey: Readonly<Ref<symbol>>
  /** Set if a colleague has saved the same lines or choices while this user was typing. */
  conflict: Readonly<Ref<Conflict | undefined>>
  /** Notes a date that the user has chosen. */
  noteDate: (date: string) => void
  submit: () => Promise<unknown>
}

/** A record that is being filled in. */
export interface Entry<Fields> extends DatedRecord<Fields> {
  recordKey: symbol
  preset: Partial<Fields>
  /** The servers have the record, so that saving it again doesn't create another. */
  isStored: boolean
  /** What was last sent, and the note of it. */
  sent?: Fields
  attempt?: Attempt
  isSaved: boolean
  /** Ids of submissions of which the user has said that they are other records. */
  ignored: string[]
  /** The record before a colleague changed the same lines. */
  contested?: Fields
  /** When the user was told that the previous record was saved. */
  noticeTime: number
}

export interface EntryHost<Fields> {
  /** Whether the servers have the first record already. */
  isStored?: boolean
  /** Whether the record is up to date. Tells the user if it isn't. */
  isReady?: () => boolean | Promise<boolean>
  /** Closes what covers the page, if the page itself lists the records. */
  uncover?: () => unknown
  /** Called with what was saved. The entry is over by then, whatever is read next. */
  end: (saved: Fields, entry: Entry<Fields>) => unknown
}

export async function askToLeave(left: Entry<unknown>[], leave: () => void, stay = () => {}) {
  const isLeaving = await agrees({
    message: left.some(isLocked)
      ? '上次提交没有收到答复，可能已经生效。离开后请先核对，以免重复登记'
      : '所填内容尚未提交，离开后将丢失',
    confirmText: '仍然离开',
    cancelText: left.every(isLocked) ? '暂不离开' : '继续填写',
    danger: 'confirm',
    main: 'cancel',
  })
  if (isLeaving) leave()
  else stay()
}

/** In ms. Nobody reads a message faster. */
const READING_TIME = 1000

/**
 * The only way to save a record:
 *
 *     typed -> sent:  answered -> saved
 *                     refused  -> typed, as it was
 *                     no answer -> locked, until the user says: booked -> saved, or open -> typed
 *
 * A record is sent once, however often the button is tapped. New ones are noted on the device first: a user
 * who opens another copy of the form, even after a restart, is asked about them before sending the next.
 */
export function useEntry<Fields extends object>(
  initial: () => Fields,
  options: EntryOptions<Fields>,
  { isStored = false, isReady = () => true, uncover, end }: EntryHost<Fields>,
) {
  const { hasWork, latest, saving = '提交中...' } = options
  const { isChanged, ...changes } = recordChanges(options.lines, options.files, options.choices)
  const uploads = useUploads()
  // For fields outside a frame.
  gatherUploads(uploads)

  function begin(preset: Partial<Fields> = {}, isStored = false): Entry<Fields> {
    const defaults = initial()
    const fields = copy({ ...defaults, ...preset })
    return reactive({
      recordKey: Symbol(),
      preset,
      fields,
      defaults: without(defaults, preset),
      original: copy(fields),
      chosenDates: [],
      isStored,
      isSaved: false,
      ignored: [],
      noticeTime: Number.NEGATIVE_INFINITY,
    }) as Entry<Fields>
  }

  const entry = shallowRef(begin({}, isStored))

  /** Merges a newly read record into the entry, keeping what this user has changed. */
  function refresh(record: Partial<Fields>, one = entry.value) {
    const { fields, original } = one
    one.fields = changes.renewed(fields, original, record)
    one.original = changes.renewed(original, original, record)
    one.defaults = without(one.defaults, record)
  }

  const hasPictures = (one: Entry<Fields>) => one === entry.value && uploads.any()
  /** Whether the user has changed anything. Loaded values don't count. */
  const isTouched = (one: Entry<Fields>) => isChanged(one.fields, one.original) || hasPictures(one)
  const hasUnsavedInput = (one: Entry<Fields>) =>
    isLocked(one) ||
    (!isOver(one) && isTouched(one) && (hasPictures(one) || (hasWork?.(one.fields) ?? true)))

  /**
   * Brings preset dates up to date, as the form may have been open overnight. Once the user has begun to fill
   * it in or is submitting it, all of them stay as shown.
   */
  function renew() {
    const one = entry.value
    const isBegun = one === submitted.value || one.chosenDates.length > 0 || isTouched(one)
    if (!isBegun && !isLocked(one) && !isOver(one)) renewDefaults(one, initial())
  }
  usePage().onTimePassed(renew)

  const frame: EntryFrame['frame'] = shallowRef()

  /** Validates the fields, and leads the user to the first problem. */
  async function isFilledIn(fields: Fields) {
    try {
      await frame.value?.validate()
    } catch {
      await nextTick()
      const broken = frame.value?.$el.querySelector('.van-field__error-message')
      broken?.scrollIntoView({ block: 'center' })
      return false
    }
    return allHold(options.checks?.(fields), frame.value?.$el)
  }

  markRequiredFields(frame, () => options.checks?.(entry.value.fields) ?? [])

  /**
   * Merges what colleagues have saved. Returns false if they changed the same lines: the user is told, and
   * may overwrite them with the next attempt.
   */
  async function mergeLatest(one: Entry<Fields>) {
    if (!one.isStored || !latest) return true
    const now = await readLatest(saving, () => latest(one.fields))
    if (!now) {
      reportMissingRecord()
      return false
    }
    if (one.sent) one.original = changes.baseOf(one.original, one.sent, now)
    const { original } = one
    const isContested = changes.areContested(one.fields, original, now)
    refresh(now, one)
    if (!isContested) return true
    one.contested = original
    await tellChange('同事刚刚也修改了此记录', '请对照后再提交')
    return false
  }

  const save = action(
    saving,
    (fields: Fields, attempt?: Attempt) => send(() => options.save(fields), attempt),
    () => isLocked(entry.value),
  )

  async function submitOnce(one: Entry<Fields>) {
    if (!(await isReady()) || !(await uploads.succeed()) || !(await isFilledIn(one.fields))) return
    const answer = options.confirm ? await options.confirm(one.fields) : true
    if (!answer || !(await mergeLatest(one)) || (options.about && !(await staysInOrg()))) return
    renewBillTime(one, initial())
    // Later input must not change what was sent.
    const sent = copy({ ...one.fields, ...(answer !== true && answer) })
    const attempt = attemptAt(one, sent)
    Object.assign(one, { sent, attempt })
    await save(sent, attempt)
    await finish(one)
  }

  async function finish(one: Entry<Fields>, saved = one.sent) {
    Object.assign(one, { isSaved: true, contested: undefined })
    if (one.attempt) forget(one.attempt)
    await end(saved as Fields, one)
  }

  /** A second quick tap would call the next record incomplete. */
  const isRepeatedTap = (one: Entry<Fields>) =>
    performance.now() - one.noticeTime < READING_TIME && !isTouched(one)

  /** The record that is being submitted. Until that has ended, the next one may be shown already. */
  const submitted = shallowRef<Entry<Fields>>()
  const isBusy = computed(() => !!submitted.value)
  const { attemptAt, ...submissionState } = useUnanswered(entry, options, {
    isBusy,
    begin,
    hasUnsavedInput,
    finish,
    uncover,
  })

  async function submit() {
    const one = entry.value
    if (isBusy.value || isOver(one) || submissionState.unanswered.value || isRepeatedTap(one))
      return
    submitted.value = one
    // Fields validate when they lose the focus, which a tap on a button doesn't cause in all browsers.
    leaveField()
    try {
      await submitOnce(one)
    } finally {
      submitted.value = undefined
      // If it has to be sent again, it's still the same record, with the same dates.
      if (isLocked(one)) one.defaults = {}
    }
  }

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
    renew,
    hasUnsavedInput,
    frame,
    uploads,
    recordKey: computed(() => entry.value.recordKey),
    conflict: computed(() => {
      const { contested, original, fields } = entry.value
      return contested && changes.conflict(contested, original, fields)
    }),
    noteDate: (date: string) => void entry.value.chosenDates.push(date),
    submit,
    ...submissionState,
  }
}
