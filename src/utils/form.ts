import {
  type InjectionKey,
  inject,
  onScopeDispose,
  provide,
  type Ref,
  ref,
  shallowReactive,
  watch,
} from 'vue'
import { toast, usePage } from '@/screen'
import { action } from './action'

export type UploadState = 'done' | 'uploading' | 'failed'

const uploadsOfForm: InjectionKey<Set<Readonly<Ref<UploadState>>>> = Symbol('uploads')

/** Tells the form around this component how its uploads stand. */
export function reportUploads(state: Readonly<Ref<UploadState>>) {
  const uploads = inject(uploadsOfForm, undefined)
  uploads?.add(state)
  onScopeDispose(() => uploads?.delete(state))
}

interface Form<Fields> {
  /** What must hold, in the order of the form, each with what is said when it doesn't. */
  checks?: (fields: Fields) => [holds: unknown, otherwise: string][]
  saving?: string
  /** Stores the fields. When it fails, the form stays as it was typed. */
  save: (fields: Fields) => Promise<unknown>
  /** Milliseconds from the success until the page closes. */
  closeAfter?: number
}

/** The record that a page edits, and the one way to save it. The page closes after its success. */
export function useForm<Fields extends object>(
  initial: Fields,
  { checks = () => [], saving = '提交中...', save, closeAfter = 500 }: Form<Fields>,
) {
  const page = usePage()
  const fields = ref(copy(initial)) as Ref<Fields>
  const isLoaded = ref(true)
  let isSaved = false

  const uploads = shallowReactive(new Set<Readonly<Ref<UploadState>>>())
  const someUpload = (state: UploadState) => [...uploads].some(({ value }) => value === state)
  provide(uploadsOfForm, uploads)

  const uploadsEnded = () =>
    new Promise((resolve) => {
      watch(() => someUpload('uploading'), resolve, { once: true })
    })

  /** Edits a copy of a stored record; until it has arrived nothing can be saved. */
  async function load(record: Promise<Fields>) {
    isLoaded.value = false
    fields.value = copy(await record)
    isLoaded.value = true
  }

  const submit = action(saving, async () => {
    if (isSaved) return
    if (!isLoaded.value) return toast('数据尚未载入')
    if (someUpload('uploading')) await uploadsEnded()
    if (someUpload('failed')) return toast('有图片上传失败，请重新上传或删除')
    const failed = checks(fields.value).find(([holds]) => !holds)
    if (failed) return toast(failed[1])
    await save(fields.value)
    isSaved = true
    setTimeout(page.close, closeAfter)
  })

  return { fields, isLoaded, load, submit }
}

const copy = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))
