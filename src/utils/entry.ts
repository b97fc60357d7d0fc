import { computed, nextTick, type Ref, reactive, shallowRef } from 'vue'
import { agrees, masked, toast, usePage } from '@/screen'
import { action } from './action'
import { type Attempt, idsIn, type Place } from './attemptNotes'
import { askForEnd, changeIsLost, newAttempt, send, unansweredAt } from './attempts'
import { copy } from './copy'
import { ToUrl } from './navigation'
import { type Conflict, recordChanges } from './recordChanges'
import type { LinesOf } from './recordLines'
import { type FormUploads, gatherUploads, useUploads } from './uploads'

/** A record that is filled in, and how it is stored. */
export interface EntryOptions<Fields> {
  /**
   * Tells the form from others of its page, where it has several popups. It stays the same from version to
   * version: what was sent and never answered is found by it.
   */
  name?: string
  /**
   * Reads a stored record again, which others may edit, too: it is saved as it is then, with only those
   * fields laid over it that this user has changed. Undefined when it is gone.
   */
  latest?: false | ((fields: Fields) => Promise<Partial<Fields> | undefined>)
  /**
   * Its lines, by the fields that hold them. They also tell figures that change by themselves, which are
   * nobody's work. Those that a colleague has changed meanwhile are never written over.
   */
  lines?: LinesOf<Fields>
  /** Fields that hold addresses of files, joined by ",": what a colleague adds to them stays, too. */
  files?: (keyof Fields)[]
  /**
   * What must hold, in the order of the form, each with what is said when it doesn't, and may lead the
   * user to the field.
   */
  checks?: (fields: Fields) => [holds: unknown, otherwise: string, lead?: () => unknown][]
  /** The last question before the fields are stored. What it answers is saved with them, this time only. */
  confirm?: (fields: Fields) => Confirmation<Fields> | Promise<Confirmation<Fields>>
  saving?: string
  /** Stores the fields. When it fails, the form stays as it was typed. */
  save: (fields: Fields) => Promise<unknown>
  /** Tells of the success, with what was saved. A page closes when that has ended. */
  saved?: (fields: Fields) => unknown
  /** What tells one record from the next, such as customer and amount; never a secret. */
  about?: (fields: Fields) => string
  /**
   * What isn't stored yet, once an earlier state has been: what was added since. Undefined when that is
   * nothing. When absent, it is the next record, of which nothing stands any more as it was sent.
   */
  rest?: (fields: Fields, stored: Fields) => Fields | undefined
  /** Whether changed fields hold work that must not be dropped without a question, as any change does when absent. */
  hasWork?: (fields: Fields) => boolean
  /** Where to look whether a record was stored when no answer came; the form's own page shows it when absent. */
  listPage?: string | ((fields: Fields) => string)
}

/** Nobody has read sooner what he was told. */
const READING_TIME = 1000

type Confirmation<Fields> = boolean | undefined | Partial<Fields>

/** What the frames around a form's fields need of it. */
export interface EntryFrame {
  /** Knows the rules that fields have of their own, and shows beside them which are broken. */
  frame: Ref<{ $el: Element; validate(): Promise<void> } | undefined>
  uploads: FormUploads
  /** Tells one record from the next: nothing that belongs to a field stays for it. */
  turn: Readonly<Ref<number>>
  /** What a colleague has saved while this user was typing. */
  conflict: Readonly<Ref<Conflict | undefined>>
  submit: () => Promise<unknown>
}

/** What was sent last: the fields as they stood, those that were saved, and what became of it. */
interface Submission<Fields> {
  typed: Fields
  saved: Fields
  attempt: Attempt
}

/** A record while it is filled in. */
export interface Entry<Fields> {
  turn: number
  fields: Fields
  /** The record without what this user has changed. */
  given: Fields
  /** Others know it, too. It can be saved again without becoming two. */
  isStored: boolean
  place: Place
  last?: Submission<Fields>
  /** A colleague has changed its lines, too. */
  isContested: boolean
  /** When the user was told of that, or of the success before this entry. */
  toldTime: number
  isSaved: boolean
}

interface Road<Fields> {
  /** Of the record that is there at first. */
  isStored?: boolean
  /** Whether the record can be trusted by now. It tells the user why not. */
  isReady?: () => boolean | Promise<boolean>
  /** Shows where the records are listed, when that is the page itself. */
  showList: () => unknown
  /** The record is stored: the entry ends, whatever is read next. */
  end: (saved: Fields, entry: Entry<Fields>) => unknown
}

const isInDoubt = ({ last }: Entry<unknown>) => last?.attempt.state === 'unanswered'

/** Asks before what was typed is dropped. */
export async function askToLeave(left: Entry<unknown>[], leave: () => void, stay = () => {}) {
  const isLeaving = await agrees({
    message: left.some(isInDoubt)
      ? '上次提交没有收到答复，可能已经生效。离开后请先核对，以免重复登记'
      : '所填内容尚未提交，离开后将丢失',
    confirmText: '仍然离开',
    cancelText: '继续填写',
    danger: 'confirm',
    main: 'cancel',
  })
  if (isLeaving) leave()
  else stay()
}

/**
 * The one way to save a record: typed, noted on the device, sent; then it is done, refused or in doubt.
 *
 * It is saved once, however often the button is tapped. A refusal leaves everything as it was typed. When
 * no answer came, the next attempt asks first what became of it, also after a restart of the app. What the
 * user has found out holds for every copy of the form.
 */
export function useEntry<Fields extends object>(
  initial: Fields | (() => Fields),
  options: EntryOptions<Fields>,
  { isStored, isReady = () => true, showList, end }: Road<Fields>,
) {
  const { latest, checks = () => [], confirm = () => true, saving = '提交中...' } = options
  const { hasWork, about } = options
  const { changesOf, isChanged, ...changes } = recordChanges(options.lines, options.files)
  const page = usePage()
  const uploads = useUploads()
  // For fields without a frame around them.
  gatherUploads(uploads)

  const first = () => (typeof initial === 'function' ? initial() : initial)
  const review = () => {
    const { listPage } = options
    if (!listPage) return showList()
    ToUrl(typeof listPage === 'string' ? listPage : listPage(entry.value.fields))
  }

  let turns = 0
  function begin(record: Partial<Fields> = {}, isStored = false): Entry<Fields> {
    const fields = copy({ ...first(), ...record })
    return reactive({
      turn: ++turns,
      fields,
      given: copy(fields),
      isStored,
      place: {
        page: page.address.split('?')[0],
        form: options.name ?? '',
        record: idsIn({ ...page.params, ...record }),
      },
      isContested: false,
      toldTime: 0,
      isSaved: false,
    }) as Entry<Fields>
  }

  const entry = shallowRef(begin({}, isStored))

  /** Takes over what was read. What this user has typed stays. */
  function refresh(record: Partial<Fields>, one = entry.value) {
    const { given, last } = one
    const renewed = (state: Fields) => changes.renewed(state, given, record)
    one.fields = renewed(one.fields)
    if (last) last.typed = renewed(last.typed)
    one.given = renewed(given)
  }

  /** What was loaded is nobody's work, until it may have been sent. */
  const isTouched = (one: Entry<Fields>) =>
    isChanged(one.fields, one.given) || isInDoubt(one) || (one === entry.value && uploads.any())
  const holdsWork = (one: Entry<Fields>) =>
    !one.isSaved && (isInDoubt(one) || (isTouched(one) && (hasWork?.(one.fields) ?? true)))

  /** What isn't booked yet, once the last submission is. */
  function restOf({ fields, given, last }: Entry<Fields>): Fields | undefined {
    if (!last || !isChanged(fields, last.typed)) return undefined
    if (options.rest) return options.rest(fields, last.typed)
    const added = changesOf(fields, last.typed)
    const isCorrected = Object.keys(changesOf(last.typed, given)).some((name) => !(name in added))
    return isCorrected ? undefined : { ...copy(given), ...added }
  }

  /** Ends what has taken effect, wherever its user has said so, but for what was changed since. */
  async function endBooked(one: Entry<Fields>): Promise<boolean> {
    const { last, isSaved } = one
    if (isSaved || last?.attempt.state !== 'booked') return false
    const rest = restOf(one)
    if (rest) {
      Object.assign(one, { turn: ++turns, fields: rest, last: undefined })
      toast.bad('上次提交已生效，之后新增或修改的内容尚未提交')
    } else {
      const isLost = isChanged(one.fields, last.typed)
      await finish(one)
      if (isLost) toast.bad(changeIsLost)
    }
    return true
  }

  /**
   * What became of all that was sent from this form, also from another copy of it. False when some of it has
   * taken effect, or nobody knows yet. Its own last submission is asked about only before the next one.
   */
  async function settleOnce(one: Entry<Fields>, isSending: boolean) {
    // Saved twice, it is the same.
    if (one.isStored) return true
    if (await endBooked(one)) return false
    for (const attempt of await unansweredAt(one.place)) {
      const isOwn = attempt.id === one.last?.attempt.id
      if (isOwn && !isSending) continue
      const booked = restOf(one) ? '已生效，保留其余内容' : '已生效，关闭'
      const words = isOwn && { booked, open: '未生效，再次提交' }
      const state = await askForEnd(attempt, { review, ...words })
      if (state === 'booked' && !(await endBooked(one)) && isTouched(one))
        toast('现在填写的内容尚未提交')
      if (state !== 'open') return false
    }
    return true
  }

  let settling: Promise<boolean> | undefined

  /** Whoever taps faster than a question opens hears it once, and what he answers holds for his tap. */
  async function settle(one = entry.value, isSending = false) {
    if (settling && !(await settling)) return false
    settling = settleOnce(one, isSending)
    try {
      return await settling
    } finally {
      settling = undefined
    }
  }

  const frame: EntryFrame['frame'] = shallowRef()
  let isBusy = false
  const save = action(saving, ({ attempt, saved }: Submission<Fields>) =>
    send(attempt, () => options.save(saved)),
  )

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
    const failed = checks(fields).find(([holds]) => !holds)
    if (!failed) return true
    const [, otherwise, lead] = failed
    toast.bad(otherwise)
    await lead?.()
    return false
  }

  /** Takes over what colleagues have saved. Where it is of the same lines, the next attempt may go over it. */
  async function isCurrent(one: Entry<Fields>) {
    if (!one.isStored || !latest) return true
    const now = await masked(saving, () => latest(one.fields))
    if (!now) {
      toast.bad('记录已不存在，可能已被删除')
      return false
    }
    const isContested = changes.areContested(one.fields, one.given, now, one.last?.saved)
    refresh(now, one)
    if (!isContested) return true
    Object.assign(one, { isContested, toldTime: Date.now() })
    toast.bad('同事刚刚修改了清单，请对照后再提交')
    return false
  }

  async function submitOnce(one: Entry<Fields>) {
    if (!(await settle(one, true)) || !(await isReady()) || !(await uploads.succeed())) return
    if (!(await isFilledIn(one.fields))) return
    const answer = await confirm(one.fields)
    if (!answer || !(await isCurrent(one))) return
    const saved = { ...one.fields, ...(answer !== true && answer) }
    const attempt = newAttempt(about?.(saved), one.isStored ? undefined : one.place)
    one.last = { typed: copy(one.fields), saved, attempt }
    await save(one.last)
    await finish(one)
  }

  async function finish(one: Entry<Fields>) {
    one.isSaved = true
    one.isContested = false
    await end((one.last as Submission<Fields>).saved, one)
  }

  /** The second of two quick taps: it would go over a colleague's lines, or call a success incomplete. */
  const isEcho = (one: Entry<Fields>) =>
    Date.now() - one.toldTime < READING_TIME && (one.isContested || !isTouched(one))

  async function submit() {
    const one = entry.value
    if (isBusy || one.isSaved || isEcho(one)) return
    isBusy = true
    // A field checks what was typed in it as it is left; some browsers leave it where it is.
    ;(document.activeElement as HTMLElement | null)?.blur?.()
    try {
      await submitOnce(one)
    } finally {
      isBusy = false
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
    settle,
    endBooked,
    holdsWork,
    frame,
    uploads,
    turn: computed(() => entry.value.turn),
    conflict: computed(() => {
      const { isContested, given, fields } = entry.value
      return isContested ? changes.conflict(given, fields) : undefined
    }),
    submit,
  }
}
