import {
  computed,
  type InjectionKey,
  inject,
  nextTick,
  onScopeDispose,
  provide,
  type Ref,
  ref,
  shallowReactive,
  shallowRef,
  watch,
} from 'vue'
import { agrees, toast, usePage, waitFor } from '@/screen'
import { action } from './action'
import { guardAttempts, restIsLeft } from './attempts'
import { copy } from './copy'
import { ToUrl } from './pageFunctions'
import { type Reading, useReading } from './reading'

/** How the files that the user has picked for a field are getting to the server. */
export interface Uploads {
  total: number
  /** Stored or failed. */
  ended: number
  failed: boolean
}

const uploadsOfForm: InjectionKey<Set<Readonly<Ref<Uploads>>>> = Symbol('uploads')

/** Tells the form around this component how its uploads stand. */
export function reportUploads(state: Readonly<Ref<Uploads>>) {
  const uploads = inject(uploadsOfForm, undefined)
  uploads?.add(state)
  onScopeDispose(() => uploads?.delete(state))
}

export interface FormOptions<Fields> {
  /** Reads the record to edit. Nothing can be typed before it is there. */
  load?: false | (() => Promise<Partial<Fields>>)
  /**
   * What must hold, in the order of the form, each with what is said when it doesn't, and may lead the
   * user to the field.
   */
  checks?: (fields: Fields) => [holds: unknown, otherwise: string, lead?: () => unknown][]
  /** The last question before the fields are stored. It may complete them. */
  confirm?: (fields: Fields) => boolean | Promise<boolean>
  saving?: string
  /** Stores the fields. When it fails, the form stays as it was typed. */
  save: (fields: Fields) => Promise<unknown>
  /** Tells of the success. The form closes when that has ended. */
  saved?: (fields: Fields) => unknown
  /**
   * Takes out what a submission without an answer has stored after all. True when more has been added
   * since: the form stays for it.
   */
  keepRest?: (fields: Fields) => boolean
  /** Whether the fields hold work that Back must not drop without a question: any change when absent. */
  hasWork?: (fields: Fields) => boolean
  /** Where to look whether a record was stored when no answer came; the form's own page when absent. */
  listPage?: string | ((fields: Fields) => string)
  /** Milliseconds from the success until the page closes; `false` for a page on which work goes on. */
  closeAfter?: number | false
}

/** What the frames around a form's fields need of it. */
export interface Form {
  reading?: Reading<unknown>
  /** Knows the rules that fields have of their own, and shows beside them which are broken. */
  frame: Ref<{ $el: Element; validate(): Promise<void> } | undefined>
  isOpen: Ref<boolean>
  submit: () => Promise<unknown>
}

/**
 * The record that a page edits, and the one way to save it. After its success the page closes, or
 * the popup that `open` has opened.
 */
export function useForm<Fields extends object>(initial: Fields, options: FormOptions<Fields>) {
  const {
    load,
    checks = () => [],
    confirm,
    saving = '提交中...',
    saved,
    keepRest = () => false,
    hasWork = () => asText() !== given || hasUploads(),
    closeAfter = 500,
  } = options
  const page = usePage()
  const fields = ref(copy(initial)) as Ref<Fields>
  const asText = () => JSON.stringify(fields.value)
  /** The fields before the user has changed them. */
  let given = asText()
  const fill = (record: Partial<Fields>) => {
    fields.value = { ...copy(initial), ...copy(record) }
    given = asText()
  }
  const reading = load ? useReading(async () => fill(await load()) ?? true) : undefined
  const isShown = ref(false)
  /** Whether the fields themselves lie in the popup, not only a step before they are stored. */
  let isInPopup = false
  /** Of the popup. Who closes it with work in it is asked first. */
  const isOpen = computed({
    get: () => isShown.value,
    set(open) {
      if (open || !isInPopup || !holdsWork()) isShown.value = open
      else askToLeave()
    },
  })
  const frame: Form['frame'] = shallowRef()
  let isBusy = false
  let isSaved = false

  const review = () => {
    const { listPage = page.address } = options
    ToUrl(typeof listPage === 'string' ? listPage : listPage(fields.value))
  }
  const newAttempts = () => guardAttempts({ review, finish: finishLost })
  let attempts = newAttempts()

  /** Shows a popup's fields for a new record, or for the one to edit. */
  function open(record: Partial<Fields> = {}) {
    fill(record)
    isSaved = false
    isInPopup = true
    attempts = newAttempts()
    isShown.value = true
  }

  const holdsWork = () => !isSaved && hasWork(fields.value)

  page.onBackPress(() => {
    if (isInPopup || !holdsWork()) return false
    askToLeave()
    return true
  })

  async function askToLeave() {
    const isLeaving = await agrees({
      message: attempts.isInDoubt()
        ? '上次提交没有收到答复，可能已经生效。离开后请先核对，以免重复登记'
        : '所填内容尚未提交，离开后将丢失',
      confirmText: '仍然离开',
      cancelText: '继续填写',
      danger: 'confirm',
      main: 'cancel',
    })
    if (!isLeaving) return
    if (isInPopup) isShown.value = false
    else page.close()
  }

  const uploads = shallowReactive(new Set<Readonly<Ref<Uploads>>>())
  provide(uploadsOfForm, uploads)
  /** Pictures that the fields don't know yet. */
  const hasUploads = () => [...uploads].some(({ value }) => value.total > 0 || value.failed)

  /** False when they failed or the user would not wait for them. */
  async function uploadsEnded() {
    const count = (part: 'ended' | 'total') =>
      [...uploads].reduce((sum, { value }) => sum + value[part], 0)
    const haveEnded = () => count('ended') === count('total')
    if (!haveEnded()) {
      const ended = new Promise((resolve) => watch(haveEnded, resolve, { once: true }))
      const text = () => `图片上传中 ${count('ended') + 1}/${count('total')}`
      if (!(await waitFor(ended, text))) return false
    }
    const someFailed = [...uploads].some(({ value }) => value.failed)
    if (someFailed) toast('有图片上传失败，请重新上传或删除')
    return !someFailed
  }

  const save = action(saving, () => options.save(fields.value))

  async function submitOnce() {
    if (reading && !reading.value) return toast('数据尚未载入')
    if (!(await uploadsEnded())) return
    try {
      await frame.value?.validate()
    } catch {
      await nextTick()
      const broken = frame.value?.$el.querySelector('.van-field--error')
      return broken?.scrollIntoView({ block: 'center' })
    }
    const failed = checks(fields.value).find(([holds]) => !holds)
    if (failed) {
      failed[2]?.()
      // What opens takes older toasts away.
      await nextTick()
      return toast(failed[1])
    }
    if (!(await attempts.mayGoOn())) return
    if (confirm && !(await confirm(fields.value))) return
    await attempts.run(save)
    await finish()
  }

  async function finish() {
    isSaved = closeAfter !== false
    await saved?.(fields.value)
    if (isShown.value) isShown.value = false
    else if (closeAfter === false) {
      attempts = newAttempts()
      given = asText()
    } else setTimeout(page.close, closeAfter)
  }

  function finishLost() {
    if (!keepRest(fields.value)) return finish()
    isShown.value = false
    toast(restIsLeft)
  }

  async function submit() {
    if (isBusy || isSaved) return
    isBusy = true
    // A field checks what was typed in it as it is left; some browsers leave it where it is.
    ;(document.activeElement as HTMLElement | null)?.blur?.()
    try {
      await submitOnce()
    } finally {
      isBusy = false
    }
  }

  return { fields, reading, frame, isOpen, open, submit }
}
