import { computed, type Ref, ref } from 'vue'
import { usePage } from '@/screen'
import { type Entry, type EntryFrame, type EntryOptions, useEntry } from './entry'

/** What `FormPopup` needs. */
export interface PopupForm extends EntryFrame {
  isOpen: Ref<boolean>
}

/**
 * The records that are edited in a popup. `open` shows a new one: closing keeps what was typed until it is
 * saved. `edit` shows a stored one: closing asks before its changes are dropped.
 *
 * `initial` may be a function, for what depends on the time.
 */
export function usePopupForm<Fields extends object>(
  initial: Fields | (() => Fields),
  options: EntryOptions<NoInfer<Fields>>,
) {
  const page = usePage()
  const isShown = ref(false)
  const record = useEntry<Fields>(initial, options, {
    showList() {
      isShown.value = false
    },
    end(sent) {
      isShown.value = false
      return options.saved?.(sent)
    },
  })
  const { entry, begin, holdsWork, askToLeave } = record

  /** New records, by what they were begun with. */
  const drafts = new Map<string, Entry<Fields>>()
  const isDraft = () => [...drafts.values()].includes(entry.value)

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

  /** Shows a new record, as it was left when one was begun with the same fields before. */
  function open(given: Partial<Fields> = {}) {
    const key = JSON.stringify(given)
    const draft = drafts.get(key)
    const isKept = draft && !draft.isSaved && (holdsWork(draft) || draft.attempts.isInDoubt())
    entry.value = isKept ? draft : begin(given)
    drafts.set(key, entry.value)
    isShown.value = true
    entry.value.earlier.settle()
  }

  /** Shows a record as it is given. Without `latest`, it becomes a new one. */
  function edit(stored: Partial<Fields>) {
    entry.value = begin(stored, !!options.latest)
    isShown.value = true
    if (!options.latest) entry.value.earlier.settle()
  }

  page.onBackPress(() => {
    const left = [...drafts.values()].filter(holdsWork)
    if (!left.length) return false
    askToLeave(left, page.close, () => {
      if (left.includes(entry.value)) isShown.value = true
    })
    return true
  })

  return { ...record, isOpen, open, edit }
}
