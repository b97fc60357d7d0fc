import {
  type InjectionKey,
  inject,
  onScopeDispose,
  provide,
  type Ref,
  shallowReactive,
  watch,
} from 'vue'
import { toast, useParked, waitFor } from '@/screen'

/** Progress of uploading the files that the user has picked for a field. */
export interface Uploads {
  total: number
  /** How many files are stored or have failed. */
  ended: number
  failed: boolean
}

/** Combines the uploads of all fields of a form. */
export function useUploads() {
  const isParked = useParked()
  const fields = shallowReactive(new Set<Readonly<Ref<Uploads>>>())
  const count = (part: 'ended' | 'total') =>
    [...fields].reduce((sum, { value }) => sum + value[part], 0)
  const haveEnded = () => count('ended') === count('total')
  const someFailed = () => [...fields].some(({ value }) => value.failed)

  return {
    fields,

    /** Whether there are pictures that the form's fields don't contain yet. */
    any: () => count('total') > 0 || someFailed(),

    /** Waits for the uploads. Returns false if some have failed, the user stops waiting, or the login has expired. */
    async succeed() {
      if (!haveEnded()) {
        const ended = new Promise((resolve) =>
          watch(() => haveEnded() || isParked.value, resolve, { once: true }),
        )
        const text = () => `图片上传中 ${count('ended') + 1}/${count('total')}`
        if (!(await waitFor(ended, text)) || isParked.value) return false
      }
      if (someFailed()) toast.bad('有图片上传失败，请重新上传或删除')
      return !someFailed()
    },
  }
}

export type FormUploads = ReturnType<typeof useUploads>

const uploadsOfForm: InjectionKey<FormUploads> = Symbol('uploads')

/** Collects the uploads of all fields below this component. */
export const gatherUploads = (uploads: FormUploads) => provide(uploadsOfForm, uploads)

/** Reports the uploads of a field to the form around it. */
export function reportUploads(state: Readonly<Ref<Uploads>>) {
  const uploads = inject(uploadsOfForm, undefined)
  uploads?.fields.add(state)
  onScopeDispose(() => uploads?.fields.delete(state))
}

const addressesIn = (files: unknown) =>
  String(files ?? '')
    .split(',')
    .filter(Boolean)

/** Applies to the current files (`now`) what this user has added or removed since `original`. */
export function withFilesOf(now: unknown, original: unknown, typed: unknown) {
  const [stored, before, own] = [now, original, typed].map(addressesIn)
  const kept = stored.filter((file) => own.includes(file) || !before.includes(file))
  const added = own.filter((file) => !before.includes(file) && !stored.includes(file))
  return [...kept, ...added].join()
}
