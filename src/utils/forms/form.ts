import { provide, type Ref, ref } from 'vue'
import { masked, toast, usePage } from '@/screen'
import { type Reading, useReading } from '../servers/reading'
import type { Renewal } from '../servers/renewal'
import { askToLeave, type EntryFrame, type EntryOptions, useEntry } from './entry'
import { unansweredOfForm } from './unanswered'

export interface FormOptions<Fields> extends EntryOptions<Fields> {
  /** Loads the record to edit. Nothing can be typed before it has arrived. */
  load?: false | (() => Promise<Partial<Fields>>)
  /**
   * Milliseconds between saving and closing the page. `false` keeps the page open for the next record, which
   * starts from what was loaded; that is read again before it can be sent.
   */
  closeAfter?: number | false
}

/** What `FormPage` needs to know of a form. */
export interface Form extends EntryFrame {
  reading?: Reading<unknown>
  /** Figures beside the record, such as a debt. The form can't be sent while they are out of date. */
  figures: Ref<Renewal | undefined>
}

/**
 * Edits a record on a page of its own. The page closes once the record is saved; leaving earlier asks before
 * input is discarded. Dates among the `initial` values follow the clock until the user begins.
 */
export function useForm<Fields extends object>(
  initial: () => Fields,
  options: FormOptions<NoInfer<Fields>>,
) {
  const { load, latest, onSaved, closeAfter = 500 } = options
  const page = usePage()
  const figures = ref<Renewal>()
  const isStored = !!latest

  const record = useEntry<Fields>(initial, options, { isStored, isReady, end })
  provide(unansweredOfForm, record)
  page.lockWhile(record.isLocked)
  const { entry, begin, hasUnsavedInput } = record

  let loaded: Partial<Fields> = {}
  const reading = load
    ? useReading(load, (now) => {
        loaded = now
        record.refresh(now)
      })
    : undefined

  /**
   * Brings the record and its figures up to date. If that fails, or shows something that the user hasn't seen
   * yet, tells them, and nothing is sent.
   */
  async function isReady() {
    if (reading && !reading.value) {
      toast.bad('数据尚未载入')
      return false
    }
    // Saving a stored record reads it again anyway, and has to notice what colleagues have changed.
    const isDoubtful = (one?: Renewal) => one?.isOld || (!isStored && one?.refusal)
    const old = [reading, figures.value].filter(isDoubtful)
    if (!old.length) return true
    const seen = JSON.stringify(entry.value.fields)
    await masked('更新数据...', () => Promise.all(old.map((one) => one?.renew())))
    const stillOld = old.find((one) => one?.isOld)
    if (stillOld) toast.bad(`数据尚未更新，请稍后再提交\n${stillOld.problem}`.trim())
    else if (JSON.stringify(entry.value.fields) === seen) return true
    else toast.bad('数据刚刚更新，请核对后再提交')
    return false
  }

  async function end(sent: Fields) {
    if (closeAfter === false) {
      entry.value = begin(isStored ? sent : loaded, isStored)
      entry.value.noticeTime = Date.now()
      if (!isStored) reading?.renew()
    }
    try {
      await onSaved?.(sent)
    } finally {
      if (closeAfter !== false) setTimeout(page.close, closeAfter)
    }
  }

  page.guardInput(
    () => hasUnsavedInput(entry.value),
    () => askToLeave([entry.value], page.close),
  )

  return { ...record, reading, figures }
}
