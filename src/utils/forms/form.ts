import { provide, watch } from 'vue'
import { masked, toast, usePage, useParked } from '@/screen'
import { type Reading, useReading } from '../servers/reading'
import { problemOf } from '../servers/renewal'
import { useChangeNotice } from './changeNotice'
import { askToLeave, type EntryFrame, type EntryOptions, useEntry } from './entry'
import { unansweredOfForm } from './unanswered'

export interface FormOptions<Fields> extends EntryOptions<Fields> {
  /** Loads the record to edit. Nothing can be typed before it has arrived. */
  load?: false | (() => Promise<Partial<Fields>>)
  /**
   * Reads the fields again that colleagues change, such as a debt, and keeps what was typed. Called before each
   * submission, once all is filled in. If anything has changed, the user is told, and nothing is sent.
   */
  readFigures?: () => Promise<unknown>
  /**
   * Milliseconds between saving and closing the page. `false` keeps the page open for the next record, which
   * starts from what was loaded.
   */
  closeAfter?: number | false
}

/** What `FormPage` needs to know of a form. */
export interface Form extends EntryFrame {
  reading?: Reading<unknown>
}

/**
 * Edits a record on a page of its own. The page closes once the record is saved; leaving earlier asks before
 * input is discarded. Dates among the `initial` values follow the clock until the user begins.
 */
export function useForm<Fields extends object>(
  initial: () => Fields,
  options: FormOptions<NoInfer<Fields>>,
) {
  const { load, readFigures, latest, onSaved, closeAfter = 500 } = options
  const page = usePage()
  const isStored = !!latest

  const record = useEntry<Fields>(initial, { ...options, confirm }, { isStored, isReady, end })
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

  const loadedText = () => JSON.stringify(entry.value.original)
  /** What was loaded when the user had to sign in again. Undefined once they have submitted since. */
  let knownText: string | undefined
  const isParked = useParked()
  watch(isParked, () => {
    if (isParked.value && reading) knownText ??= loadedText()
  })

  /** Whether a reading that went on after the login has brought changes. They may have gone unnoticed. */
  function changedSinceLogin() {
    const known = knownText
    knownText = undefined
    return known !== undefined && known !== loadedText()
  }

  const isUnchangedBy = useChangeNotice(() => entry.value.fields, changedSinceLogin)

  /** Reads again what colleagues may have changed. Returns false if that fails, after telling the user. */
  async function succeeds(read: () => Promise<unknown>) {
    const problem = await masked('更新数据...', () => read().then(() => undefined, problemOf))
    if (problem === undefined && !reading?.isOld) return true
    toast.bad(`数据尚未更新，请稍后再提交\n${problem ?? reading?.problem}`.trim())
    return false
  }

  function isReady() {
    if (reading && !reading.value) {
      toast.bad('数据尚未载入')
      return false
    }
    // Saving a stored record reads it again anyway, and has to notice what colleagues have changed.
    const isDoubtful = reading?.isOld || (!isStored && reading?.hasSeenRefusal)
    return isUnchangedBy(async () => !isDoubtful || succeeds(reading.renew))
  }

  /** Reads the figures again. Returns false if that fails or they have changed, after telling the user. */
  const areFiguresCurrent = async () => !readFigures || isUnchangedBy(() => succeeds(readFigures))

  /** Only reads the figures once all is filled in, so that nobody waits to be told what is missing. */
  async function confirm(): Promise<boolean | undefined | Partial<Fields>> {
    if (!(await areFiguresCurrent())) return false
    return options.confirm ? options.confirm(entry.value.fields) : true
  }

  async function end(sent: Fields) {
    knownText = undefined
    if (closeAfter === false) {
      entry.value = begin(isStored ? sent : loaded, isStored)
      entry.value.noticeTime = performance.now()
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

  return { ...record, reading, areFiguresCurrent }
}
