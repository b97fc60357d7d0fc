import { computed, nextTick, type Ref, reactive, ref, shallowRef } from 'vue'
import { agrees, masked, toast, usePage } from '@/screen'
import { action } from './action'
import { guardAttempts, restIsLeft } from './attempts'
import { copy } from './copy'
import { ToUrl } from './navigation'
import { type Reading, useReading } from './reading'
import { type FormUploads, gatherUploads, useUploads } from './uploads'

export interface FormOptions<Fields> {
  /** Reads the record to edit. Nothing can be typed before it is there. */
  load?: false | (() => Promise<Partial<Fields>>)
  /**
   * Reads a stored record again, which others may edit, too: it is saved as it is then, with only those
   * fields laid over it that this user has changed. Undefined when it is gone.
   */
  latest?: false | ((fields: Fields) => Promise<Partial<Fields> | undefined>)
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
  /** Tells of the success, with what was saved. The form closes when that has ended. */
  saved?: (fields: Fields) => unknown
  /**
   * Takes out what a submission without an answer has stored after all. True when more has been added
   * since: the form stays for it.
   */
  keepRest?: (fields: Fields) => boolean
  /** Whether changed fields hold work that must not be dropped without a question, as any change does when absent. */
  hasWork?: (fields: Fields) => boolean
  /** Where to look whether a record was stored when no answer came; the form's own page when absent. */
  listPage?: string | ((fields: Fields) => string)
  /**
   * Milliseconds from the success until the page closes. `false` for a page on which work goes on: the
   * form is as at first then, and one that has loaded a record shows it as it was saved.
   */
  closeAfter?: number | false
}

type Confirmation<Fields> = boolean | undefined | Partial<Fields>

/** What the frames around a form's fields need of it. */
export interface Form {
  reading?: Reading<unknown>
  /** Knows the rules that fields have of their own, and shows beside them which are broken. */
  frame: Ref<{ $el: Element; validate(): Promise<void> } | undefined>
  uploads: FormUploads
  /** Tells one record from the next: nothing that belongs to a field stays for it. */
  turn: Readonly<Ref<number>>
  isOpen: Ref<boolean>
  submit: () => Promise<unknown>
}

/** A record while it is filled in. */
interface Entry<Fields> {
  turn: number
  fields: Fields
  /** The fields before the user has changed them. */
  given: string
  attempts: ReturnType<typeof guardAttempts>
  /** What the last attempt has sent. */
  sent?: Fields
  isSaved: boolean
}

/**
 * The record that a page or a popup edits, and the one way to save it.
 *
 * It is saved once, however often the button is tapped. A refusal leaves everything as it was typed;
 * after a lost answer, the next attempt asks first. Leaving the page asks before it drops what was typed.
 *
 * On a page (`FormPage`) the form closes it after the success. In a popup (`FormPopup`), `open` shows a
 * new record: closing keeps what was typed until it is saved. `edit` shows a stored one: closing asks
 * before its changes are dropped.
 *
 * `initial` may be a function, for what depends on the time.
 */
export function useForm<Fields extends object>(
  initial: Fields | (() => Fields),
  options: FormOptions<Fields>,
) {
  const {
    load,
    latest,
    checks = () => [],
    confirm = () => true,
    saving = '提交中...',
    saved,
    keepRest = () => false,
    hasWork,
    closeAfter = 500,
  } = options
  const page = usePage()
  const uploads = useUploads()
  // For fields without a frame around them.
  gatherUploads(uploads)

  const review = () => {
    const { listPage = page.address } = options
    ToUrl(typeof listPage === 'string' ? listPage : listPage(fields.value))
  }

  let turns = 0
  function begin(record: Partial<Fields> = {}): Entry<Fields> {
    const first = typeof initial === 'function' ? initial() : initial
    const fields = copy({ ...first, ...record })
    return reactive({
      turn: ++turns,
      fields,
      given: JSON.stringify(fields),
      attempts: guardAttempts({ review, finish: finishLost }),
      isSaved: false,
    }) as Entry<Fields>
  }

  /** New records, by what they were begun with; first that of the page itself. */
  const drafts = new Map([['{}', begin()]])
  const entry = shallowRef(drafts.get('{}') as Entry<Fields>)
  function restart(record?: Partial<Fields>) {
    entry.value = begin(record)
    drafts.set('{}', entry.value)
  }
  const reading = load
    ? useReading(async () => {
        restart(await load())
        return true
      })
    : undefined

  const fields = computed({
    get: () => entry.value.fields,
    set(now) {
      entry.value.fields = now
    },
  })

  /** What was loaded is nobody's work, until it may have been sent. */
  const isTouched = (one: Entry<Fields>) =>
    JSON.stringify(one.fields) !== one.given ||
    one.attempts.isInDoubt() ||
    (one === entry.value && uploads.any())
  const holdsWork = (one: Entry<Fields>) =>
    !one.isSaved && isTouched(one) && (hasWork?.(one.fields) ?? true)
  const isDraft = () => [...drafts.values()].includes(entry.value)

  const isShown = ref(false)
  /** New records are filled in there, not on the page itself. */
  let isInPopup = false
  /** Of the popup. */
  const isOpen = computed({
    get: () => isShown.value,
    set(open) {
      if (open || isDraft() || !holdsWork(entry.value)) isShown.value = open
      else
        askToLeave([entry.value], () => {
          isShown.value = false
        })
    },
  })

  /** Shows a new record in the popup, as it was left when one was begun with the same fields before. */
  function open(given: Partial<Fields> = {}) {
    const key = JSON.stringify(given)
    const draft = drafts.get(key)
    const isKept = draft && !draft.isSaved && (holdsWork(draft) || draft.attempts.isInDoubt())
    entry.value = isKept ? draft : begin(given)
    drafts.set(key, entry.value)
    isShown.value = true
    isInPopup = true
  }

  /** Shows a stored record in the popup. */
  function edit(record: Partial<Fields>) {
    entry.value = begin(record)
    isShown.value = true
  }

  page.onBackPress(() => {
    const left = [...drafts.values()].filter(holdsWork)
    if (!left.length) return false
    askToLeave(left, page.close, () => {
      if (left.includes(entry.value)) isShown.value = isInPopup
    })
    return true
  })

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

  const frame: Form['frame'] = shallowRef()
  let isBusy = false
  const save = action(saving, options.save)

  async function submitOnce() {
    if (reading && !reading.value) return toast.bad('数据尚未载入')
    if (!(await uploads.succeed())) return
    try {
      await frame.value?.validate()
    } catch {
      await nextTick()
      const broken = frame.value?.$el.querySelector('.van-field__error-message')
      return broken?.scrollIntoView({ block: 'center' })
    }
    const failed = checks(fields.value).find(([holds]) => !holds)
    if (failed) {
      toast.bad(failed[1])
      return failed[2]?.()
    }
    const { attempts } = entry.value
    if (!(await attempts.mayGoOn())) return
    const answer = await confirm(fields.value)
    if (!answer) return
    const isNew = isShown.value && isDraft()
    const now = !latest || isNew ? {} : await masked(saving, () => latest(fields.value))
    if (!now) return toast.bad('记录已不存在，可能已被删除')
    const changes = { ...changesOf(entry.value), ...(answer !== true && answer) }
    const sent = { ...fields.value, ...now, ...changes }
    entry.value.sent = sent
    await attempts.run(() => save(sent))
    await finish(sent)
  }

  /** What this user has changed. */
  function changesOf({ fields, given }: Entry<Fields>): Partial<Fields> {
    const before = JSON.parse(given)
    const isChanged = ([name, value]: [string, unknown]) =>
      JSON.stringify(value) !== JSON.stringify(before[name])
    return Object.fromEntries(Object.entries(fields).filter(isChanged)) as Partial<Fields>
  }

  async function finish(sent: Fields) {
    entry.value.isSaved = true
    if (closeAfter === false) restart(load ? sent : {})
    await saved?.(sent)
    if (isShown.value) isShown.value = false
    else if (closeAfter !== false) setTimeout(page.close, closeAfter)
  }

  function finishLost() {
    if (!keepRest(fields.value)) return finish(entry.value.sent as Fields)
    isShown.value = false
    toast.bad(restIsLeft)
  }

  async function submit() {
    if (isBusy || entry.value.isSaved) return
    isBusy = true
    // A field checks what was typed in it as it is left; some browsers leave it where it is.
    ;(document.activeElement as HTMLElement | null)?.blur?.()
    try {
      await submitOnce()
    } finally {
      isBusy = false
    }
  }

  const turn = computed(() => entry.value.turn)
  return { fields, reading, frame, uploads, turn, isOpen, open, edit, submit }
}
