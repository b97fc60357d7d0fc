import { onScopeDispose, provide, type Ref, ref } from 'vue'
import { masked, toast, usePage } from '@/screen'
import { askToLeave, doubtOfForm, type EntryFrame, type EntryOptions, useEntry } from './entry'
import { type Reading, useReading } from './reading'
import type { Renewal } from './renewal'

export interface FormOptions<Fields> extends EntryOptions<Fields> {
  /** Reads the record to edit. Nothing can be typed before it is there. */
  load?: false | (() => Promise<Partial<Fields>>)
  /**
   * Milliseconds from the success until the page closes. `false` for a page on which work goes on: the
   * next record begins with what was loaded, which is read again before it can be sent.
   */
  closeAfter?: number | false
}

/** What `FormPage` needs. */
export interface Form extends EntryFrame {
  reading?: Reading<unknown>
  /** Figures beside the record, such as a debt. While they may be out of date, nothing is sent. */
  figures: Ref<Renewal | undefined>
}

/**
 * The record that a page edits. The page closes after the success. Leaving it earlier asks before what
 * was typed is dropped.
 *
 * `initial` may be a function, for what depends on the time.
 */
export function useForm<Fields extends object>(
  initial: Fields | (() => Fields),
  options: FormOptions<NoInfer<Fields>>,
) {
  const { load, latest, saved, closeAfter = 500 } = options
  const page = usePage()
  const figures = ref<Renewal>()
  const isStored = !!latest

  const record = useEntry<Fields>(initial, options, { isStored, isReady, end })
  provide(doubtOfForm, record)
  page.holdWhile(record.isHeld)
  const { entry, begin, holdsWork } = record

  let loaded: Partial<Fields> = {}
  const reading = load
    ? useReading(load, (now) => {
        loaded = now
        record.refresh(now)
      })
    : undefined

  /** An empty form may have stood open overnight: its dates are those of today once somebody comes back to it. */
  function renewDates() {
    if (!document.hidden && !isStored && !holdsWork(entry.value))
      record.refresh(begin(loaded).fields)
  }
  if (typeof initial === 'function') {
    document.addEventListener('visibilitychange', renewDates)
    onScopeDispose(() => document.removeEventListener('visibilitychange', renewDates))
  }

  /** Whether the record and its figures are up to date. Nothing is sent otherwise. */
  async function isReady() {
    if (reading && !reading.value) {
      toast.bad('数据尚未载入')
      return false
    }
    const old = [reading, figures.value].filter((one) => one?.isOld)
    if (old.length) await masked('更新数据...', () => Promise.all(old.map((one) => one?.renew())))
    const stillOld = old.find((one) => one?.isOld)
    if (stillOld) toast.bad(`数据尚未更新，请稍后再提交\n${stillOld.problem}`.trim())
    return !stillOld
  }

  async function end(sent: Fields) {
    if (closeAfter === false) {
      entry.value = begin(isStored ? sent : loaded, isStored)
      entry.value.toldTime = Date.now()
      if (!isStored) reading?.renew()
    }
    try {
      await saved?.(sent)
    } finally {
      if (closeAfter !== false) setTimeout(page.close, closeAfter)
    }
  }

  page.onBackPress(() => {
    if (!holdsWork(entry.value)) return false
    askToLeave([entry.value], page.close)
    return true
  })

  return { ...record, reading, figures }
}
