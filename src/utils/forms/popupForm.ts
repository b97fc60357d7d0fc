import { computed, type Ref, ref } from 'vue'
import { usePage } from '@/screen'
import {
  askToLeave,
  type Entry,
  type EntryFrame,
  type EntryHost,
  type EntryOptions,
  useEntry,
} from './entry'

/** What `FormPopup` needs to know of a form. */
export interface PopupForm extends EntryFrame {
  isOpen: Ref<boolean>
}

/**
 * Edits records in a popup. `open` shows a new record: closing the popup keeps what was typed until it is
 * saved. `edit` shows a stored one: closing asks before changes are discarded.
 */
export function usePopupForm<Fields extends object>(
  initial: () => Fields,
  options: EntryOptions<NoInfer<Fields>> & Pick<EntryHost<Fields>, 'isReady'>,
) {
  const page = usePage()
  const isShown = ref(false)
  const record = useEntry<Fields>(
    initial,
    { name: 'popup', ...options },
    {
      isReady: options.isReady,
      uncover() {
        isShown.value = false
      },
      end(saved, ended) {
        if (ended === entry.value) isShown.value = false
        return options.onSaved?.(saved)
      },
    },
  )
  const { entry, begin, hasUnsavedInput } = record

  /** New records that can be closed and reopened, by the fields they were opened with. */
  const drafts = new Map<string, { one: Entry<Fields>; resume: () => void }>()
  const isDraft = () => [...drafts.values()].some(({ one }) => one === entry.value)

  const isOpen = computed({
    get: () => isShown.value,
    set(open) {
      if (!open && isDraft() && record.uploads.any()) closeWithPictures()
      else if (open || isDraft() || !hasUnsavedInput(entry.value)) isShown.value = open
      else
        askToLeave([entry.value], () => {
          isShown.value = false
        })
    },
  })

  /** Waits for pictures of a new record, as those that aren't stored yet are lost once another one is open. */
  async function closeWithPictures() {
    if (await record.uploads.succeed()) isShown.value = false
  }

  function show(one: Entry<Fields>) {
    entry.value = one
    isShown.value = true
  }

  /**
   * Opens a new record, or the draft that was begun with the same fields. `setScene` sets what the page shows
   * next to the fields, such as whose record it is.
   */
  function open(given: Partial<Fields> = {}, setScene = () => {}) {
    const key = JSON.stringify(given)
    const left = drafts.get(key)?.one
    const anew = begin(given)
    const one = left && hasUnsavedInput(left) ? left : anew
    drafts.set(key, { one, resume: () => open(given, setScene) })
    setScene()
    show(one)
  }

  /**
   * Opens an existing record. Without `latest`, it is saved as a new one. If it was sent without an answer, it
   * is shown as it was sent.
   */
  const edit = (stored: Partial<Fields>) =>
    show(record.earlierEntryOr(begin(stored, !!options.latest)))

  const draftsWithInput = () => [...drafts.values()].filter(({ one }) => hasUnsavedInput(one))

  function askToLeavePage() {
    const left = draftsWithInput()
    const last = left.find(({ one }) => one === entry.value) ?? left[0]
    const records = left.map(({ one }) => one)
    askToLeave(records, page.close, last?.resume)
  }

  page.guardInput(
    () => draftsWithInput().length > 0 || (isShown.value && hasUnsavedInput(entry.value)),
    askToLeavePage,
  )

  return { ...record, isOpen, open, edit }
}
