import { computed, nextTick, type Ref, reactive, shallowRef } from 'vue'
import { agrees, masked, toast, usePage } from '@/screen'
import { action } from './action'
import {
  type Attempts,
  changeIsLost,
  earlierAttempts,
  guardAttempts,
  idsIn,
  type Sender,
} from './attempts'
import { copy } from './copy'
import { ToUrl } from './navigation'
import { isSame, type WrittenLines } from './recordLines'
import { type FormUploads, gatherUploads, useUploads } from './uploads'

/** A record that is filled in, and how it is stored. */
export interface EntryOptions<Fields> {
  /**
   * Reads a stored record again, which others may edit, too: it is saved as it is then, with only those
   * fields laid over it that this user has changed. Undefined when it is gone.
   */
  latest?: false | ((fields: Fields) => Promise<Partial<Fields> | undefined>)
  /** Its lines. Those that a colleague has changed meanwhile are never written over. */
  lines?: (fields: Fields) => WrittenLines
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
   * nothing. When absent, it is the fields that have been changed.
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

/** What a colleague has saved while this user was typing. */
export interface Conflict {
  stored: WrittenLines
  typed: WrittenLines
}

/** What the frames around a form's fields need of it. */
export interface EntryFrame {
  /** Knows the rules that fields have of their own, and shows beside them which are broken. */
  frame: Ref<{ $el: Element; validate(): Promise<void> } | undefined>
  uploads: FormUploads
  /** Tells one record from the next: nothing that belongs to a field stays for it. */
  turn: Readonly<Ref<number>>
  conflict: Readonly<Ref<Conflict | undefined>>
  submit: () => Promise<unknown>
}

/** A record while it is filled in. */
export interface Entry<Fields> {
  turn: number
  fields: Fields
  /** The fields before the user has changed them. */
  given: string
  /** Others know it, too. It can be saved again without becoming two. */
  isStored: boolean
  attempts: Attempts
  /** Those of the same record that this entry knows nothing of. */
  earlier: ReturnType<typeof earlierAttempts>
  /** The fields as they stood at the last attempt, and what was sent of them. */
  shown?: string
  sent?: Fields
  /** The lines of a colleague, which this user's differ from. */
  others?: WrittenLines
  /** When the user was told of them, or of the success before this entry. */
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
  end: (sent: Fields) => unknown
}

/**
 * The one way to save a record: typed, noted on the device, sent; then it is done, refused or in doubt.
 *
 * It is saved once, however often the button is tapped. A refusal leaves everything as it was typed. When
 * no answer came, the next attempt asks first what became of it, also after a restart of the app.
 */
export function useEntry<Fields extends object>(
  initial: Fields | (() => Fields),
  options: EntryOptions<Fields>,
  { isStored, isReady = () => true, showList, end }: Road<Fields>,
) {
  const { latest, lines, checks = () => [], confirm = () => true, saving = '提交中...' } = options
  const { hasWork, about } = options
  const page = usePage()
  const uploads = useUploads()
  // For fields without a frame around them.
  gatherUploads(uploads)

  const first = () => (typeof initial === 'function' ? initial() : initial)
  /** A page may hold several forms, no two of which have the same fields, and one form many records. */
  const senderOf = (given: object): Sender => ({
    form: `${page.address.split('?')[0]} ${Object.keys(first())}`,
    params: { ...(page.params as Record<string, string>), ...idsIn(given) },
  })
  const review = () => {
    const { listPage } = options
    if (!listPage) return showList()
    ToUrl(typeof listPage === 'string' ? listPage : listPage(entry.value.fields))
  }

  let turns = 0
  function begin(record: Partial<Fields> = {}, isStored = false): Entry<Fields> {
    const fields = copy({ ...first(), ...record })
    const sender = senderOf(record)
    const own = guardAttempts({ review, sender: isStored ? undefined : sender })
    return reactive({
      turn: ++turns,
      fields,
      given: JSON.stringify(fields),
      isStored,
      attempts: own,
      earlier: earlierAttempts(sender, review, own.isNoted),
      toldTime: 0,
      isSaved: false,
    }) as Entry<Fields>
  }

  const entry = shallowRef(begin({}, isStored))

  /** Takes over what was read. What this user has typed stays. */
  function refresh(record: Partial<Fields>) {
    const one = entry.value
    const typed = changesOf(one.fields, JSON.parse(one.given))
    const now = { ...one.fields, ...copy(record) }
    one.given = JSON.stringify({ ...JSON.parse(one.given), ...record })
    one.fields = { ...now, ...typed }
  }

  /** What was loaded is nobody's work, until it may have been sent. */
  const isTouched = (one: Entry<Fields>) =>
    JSON.stringify(one.fields) !== one.given ||
    one.attempts.isInDoubt() ||
    (one === entry.value && uploads.any())
  const holdsWork = (one: Entry<Fields>) =>
    !one.isSaved && isTouched(one) && (hasWork?.(one.fields) ?? true)

  async function askToLeave(left: Entry<Fields>[], leave: () => void, stay = () => {}) {
    const isLeaving = await agrees({
      message: left.some(({ attempts }) => attempts.isInDoubt())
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

  /** False when the last submission has taken effect, or nobody knows yet. */
  async function mayGoOn(one: Entry<Fields>) {
    // Saved twice, it is the same. Of lines nobody knows.
    if (one.isStored && !lines) return true
    const before = one.isStored ? 'open' : await one.earlier.settle()
    if (before === 'booked') toast('现在填写的内容尚未提交')
    if (before !== 'open') return false
    if (!one.attempts.isInDoubt()) return true
    const rest = restOf(one)
    const answer = await one.attempts.settle(rest ? '已生效，保留其余内容' : undefined)
    if (answer !== 'booked') return answer === 'open'
    if (!rest) {
      const isLost = isCorrected(one)
      await finish(one)
      if (isLost) toast.bad(changeIsLost)
      return false
    }
    one.turn = ++turns
    one.fields = rest
    toast.bad('上次提交已生效，之后新增或修改的内容尚未提交')
    return false
  }

  const isCorrected = ({ fields, shown = '' }: Entry<Fields>) =>
    !!lines && !isSame(lines(fields), lines(JSON.parse(shown)))

  /** What the last submission didn't have yet. */
  function restOf({ fields, given, shown = '', isStored }: Entry<Fields>): Fields | undefined {
    if (JSON.stringify(fields) === shown) return undefined
    if (isStored) return fields
    const sent = JSON.parse(shown)
    return options.rest
      ? options.rest(fields, sent)
      : { ...JSON.parse(given), ...changesOf(fields, sent) }
  }

  const frame: EntryFrame['frame'] = shallowRef()
  let isBusy = false
  const save = action(saving, options.save)

  async function submitOnce(one: Entry<Fields>) {
    if (!(await mayGoOn(one)) || !(await isReady()) || !(await uploads.succeed())) return
    try {
      await frame.value?.validate()
    } catch {
      await nextTick()
      const broken = frame.value?.$el.querySelector('.van-field__error-message')
      return broken?.scrollIntoView({ block: 'center' })
    }
    const failed = checks(one.fields).find(([holds]) => !holds)
    if (failed) {
      toast.bad(failed[1])
      return failed[2]?.()
    }
    const answer = await confirm(one.fields)
    if (!answer) return
    const now = one.isStored && latest ? await masked(saving, () => latest(one.fields)) : {}
    if (!now) return toast.bad('记录已不存在，可能已被删除')
    if (hasConflict(one, now)) return toast.bad('同事刚刚修改了清单，请对照后再提交')
    const sent = { ...one.fields, ...now, ...typedIn(one), ...(answer !== true && answer) }
    one.sent = sent
    one.shown = JSON.stringify(one.fields)
    await one.attempts.run(() => save(sent), about?.(sent))
    await finish(one)
  }

  /** What this user has changed. Lines that only tell other figures by now are not. */
  function typedIn({ fields, given }: Entry<Fields>) {
    const before = JSON.parse(given)
    const changes = changesOf(fields, before)
    if (!lines || !isSame(lines(fields), lines(before))) return changes
    return Object.fromEntries(
      Object.entries(changes).filter(([, value]) => !Array.isArray(value)),
    ) as Partial<Fields>
  }

  /**
   * Two people have changed the lines. What the colleague has saved is shown beside them; the next attempt
   * may go over that.
   */
  function hasConflict(one: Entry<Fields>, now: Partial<Fields>) {
    if (!lines) return false
    const given = JSON.parse(one.given)
    const latest = { ...given, ...now }
    const stored = lines(latest)
    const typed = lines(one.fields)
    const known = [given, one.fields, ...(one.sent ? [one.sent] : [])]
    if (known.some((fields) => isSame(lines(fields), stored)) || isSame(typed, lines(given)))
      return false
    one.others = stored
    one.toldTime = Date.now()
    one.fields = { ...one.fields, ...now, ...changesOf(one.fields, given) }
    one.given = JSON.stringify(latest)
    return true
  }

  async function finish(one: Entry<Fields>) {
    one.isSaved = true
    one.others = undefined
    await end(one.sent as Fields)
  }

  /** The second of two quick taps: it would go over a colleague's lines, or call a success incomplete. */
  const isEcho = (one: Entry<Fields>) =>
    Date.now() - one.toldTime < READING_TIME && (!!one.others || !isTouched(one))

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
    holdsWork,
    askToLeave,
    frame,
    uploads,
    turn: computed(() => entry.value.turn),
    conflict: computed(() => {
      const { others, fields } = entry.value
      return others && lines && { stored: others, typed: lines(fields) }
    }),
    submit,
  }
}

/** Those fields that are no longer what they were. */
function changesOf<Fields extends object>(now: Fields, before: Fields): Partial<Fields> {
  const isChanged = ([name, value]: [string, unknown]) =>
    JSON.stringify(value) !== JSON.stringify((before as Record<string, unknown>)[name])
  return Object.fromEntries(Object.entries(now).filter(isChanged)) as Partial<Fields>
}
