import { shallowRef, watch } from 'vue'
import { type Id, isSameId } from '@/records/ids'
import { toggled } from './choosing'

interface ChooserProps<Entry> {
  PopUpShow: boolean
  /** What is ticked when the chooser opens. */
  Datas: Entry[]
  Multiple: boolean
}

/**
 * Keeps what is ticked in a chooser that its page opens and closes, in the order of ticking. The page's own
 * list is never changed.
 */
export function useSelection<Entry>(
  props: ChooserProps<Entry>,
  idOf: (entry: Entry) => Id,
  close: () => void,
) {
  const selection = shallowRef<Entry[]>([])

  watch(
    () => props.PopUpShow,
    (isOpen, wasOpen) => {
      if (isOpen) selection.value = [...props.Datas]
      else if (wasOpen) close()
    },
    { immediate: true },
  )

  return {
    selection,
    isSelected: (id: Id) => selection.value.some((entry) => isSameId(idOf(entry), id)),
    toggle(entry: Entry) {
      selection.value = toggled(selection.value, entry, idOf, props.Multiple)
    },
  }
}
