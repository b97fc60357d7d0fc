import type { SubMenu } from '@/records/account'

type Entry = Pick<SubMenu, 'MenuName' | 'Icon'> & Partial<SubMenu>

export interface EntryGroup {
  /** Empty for entries that stand without one. */
  heading: string
  entries: Entry[]
}

/** The entries of a menu by their groups, in the order in which the groups first occur. */
export function groupEntries(entries: Entry[] = []): EntryGroup[] {
  // What belongs to no group stands first.
  const groups = new Map<string, Entry[]>([['', []]])
  for (const entry of entries) {
    const name = entry.Group ?? ''
    groups.set(name, [...(groups.get(name) ?? []), entry])
  }
  return [...groups]
    .filter(([, members]) => members.length > 0)
    .map(([name, members]) => ({ heading: name === 'Default' ? '' : name, entries: members }))
}
