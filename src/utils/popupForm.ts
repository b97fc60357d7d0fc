import { computed, nextTick, type Ref, ref } from 'vue'
import { usePage } from '@/screen'
import { askToLeave, type Entry, type EntryFrame, type EntryOptions, useEntry } from './entry'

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
  const record = useEntry<Fields>(
    initial,
    { name: 'popup', ...options },
    {
      showList() {
        isShown.value = false
      },
      end(saved, ended) {
        if (ended === entry.value) isShown.value = false
        return options.saved?.(saved)
      },
    },
  )
  const { entry, begin, settle, holdsWork } = record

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

  async function show(one: Entry<Fields>) {
    entry.value = one
    isShown.value = true
    // A question lies over the popup, not below it.
    await nextTick()
    await settle()
  }

  /** Shows a new record, as it was left when one was begun with the same fields before. */
  function open(given: Partial<Fields> = {}) {
    const key = JSON.stringify(given)
    const draft = drafts.get(key)
    const one = draft && holdsWork(draft) ? draft : begin(given)
    drafts.set(key, one)
    show(one)
  }

  /** Shows a record as it is given. Without `latest`, it becomes a new one. */
  const edit = (stored: Partial<Fields>) => void show(begin(stored, !!options.latest))

  page.onShow(() => {
    for (const one of new Set([...drafts.values(), entry.value])) record.endBooked(one)
  })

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
