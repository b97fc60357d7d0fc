import type { SubMenu } from '@/records/account'

type Entry = Pick<SubMenu, 'MenuName' | 'Icon'> & Partial<SubMenu>

export interface EntryGroup {
  /** Empty for entries without a group. */
  heading: string
  entries: Entry[]
}

/** Groups the entries of a menu, in the order in which the groups first occur. */
export function groupEntries(entries: Entry[] = []): EntryGroup[] {
  // Entries without a group come first.
  const groups = new Map<string, Entry[]>([['', []]])
  for (const entry of entries) {
    const name = entry.Group ?? ''
    groups.set(name, [...(groups.get(name) ?? []), entry])
  }
  return [...groups]
    .filter(([, members]) => members.length > 0)
    .map(([name, members]) => ({ heading: name === 'Default' ? '' : name, entries: members }))
}
