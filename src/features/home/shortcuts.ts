import { storage } from '@/platform/storage'
import type { AppEvents } from '@/records/events'
import { store } from '@/store'

/** A menu entry that the user has put on Home, identified by its own name and that of its menu. */
export type Shortcut = AppEvents['Shortcut']

const key = () => `${store.StoreInfo?.StoreID}_Shortcuts_${store.AccountInfo?.StoreStaffID}`
const isSame = (one: Shortcut, other: Shortcut) =>
  one.Title === other.Title && one.Name === other.Name

export const storedShortcuts = (): Shortcut[] => storage.get(key()) ?? []

/** Returns false if the shortcut already exists. */
export function addShortcut(shortcut: Shortcut): boolean {
  const shortcuts = storedShortcuts()
  if (shortcuts.some((other) => isSame(other, shortcut))) return false
  storage.set(key(), [...shortcuts, shortcut])
  return true
}

export const removeShortcut = (shortcut: Shortcut) =>
  storage.set(
    key(),
    storedShortcuts().filter((other) => !isSame(other, shortcut)),
  )
