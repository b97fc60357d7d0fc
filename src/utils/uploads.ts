import {
  type InjectionKey,
  inject,
  onScopeDispose,
  provide,
  type Ref,
  shallowReactive,
  watch,
} from 'vue'
import { toast, waitFor } from '@/screen'

/** How the files that the user has picked for a field are getting to the server. */
export interface Uploads {
  total: number
  /** How many of them are stored or have failed. */
  ended: number
  failed: boolean
}

/** The uploads of all the fields of one form. */
export function useUploads() {
  const fields = shallowReactive(new Set<Readonly<Ref<Uploads>>>())
  const count = (part: 'ended' | 'total') =>
    [...fields].reduce((sum, { value }) => sum + value[part], 0)
  const haveEnded = () => count('ended') === count('total')
  const someFailed = () => [...fields].some(({ value }) => value.failed)

  return {
    fields,

    /** Pictures that the form doesn't know yet. */
    any: () => count('total') > 0 || someFailed(),

    /** Waits for the uploads. False when some have failed, or when the user would not wait. */
    async succeed() {
      if (!haveEnded()) {
        const ended = new Promise((resolve) => watch(haveEnded, resolve, { once: true }))
        const text = () => `图片上传中 ${count('ended') + 1}/${count('total')}`
        if (!(await waitFor(ended, text))) return false
      }
      if (someFailed()) toast.bad('有图片上传失败，请重新上传或删除')
      return !someFailed()
    },
  }
}

export type FormUploads = ReturnType<typeof useUploads>

const uploadsOfForm: InjectionKey<FormUploads> = Symbol('uploads')

/** Makes the uploads of all fields below this component part of the form. */
export const gatherUploads = (uploads: FormUploads) => provide(uploadsOfForm, uploads)

/** Tells the form around this component how its uploads stand. */
export function reportUploads(state: Readonly<Ref<Uploads>>) {
  const uploads = inject(uploadsOfForm, undefined)
  uploads?.fields.add(state)
  onScopeDispose(() => uploads?.fields.delete(state))
}

const addressesIn = (files: unknown) =>
  String(files ?? '')
    .split(',')
    .filter(Boolean)

/** The files of a record as it is now, with what this user has added to those he was given, or removed. */
export function withFilesOf(now: unknown, given: unknown, typed: unknown) {
  const [stored, before, own] = [now, given, typed].map(addressesIn)
  const kept = stored.filter((file) => own.includes(file) || !before.includes(file))
  const added = own.filter((file) => !before.includes(file) && !stored.includes(file))
  return [...kept, ...added].join()
}
