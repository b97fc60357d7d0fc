import { fromJson } from '@/utils/QLib/text'

export interface Tag {
  name: string
  content: string
  /** The company gives it to every record of the kind: its name stays. */
  isFixed?: boolean
}

/** A record's tags, their contents by their names. None where the text can't be read. */
export const readTags = (text?: string) => fromJson<Record<string, string>>(text, {})

/** A record's tags to edit: those that the company wants first, as its setting names them. */
export function editableTags(setting = '', text?: string) {
  const fixed = [...new Set(setting.split(',').filter(Boolean))]
  const stored = readTags(text)
  const own = Object.keys(stored).filter((name) => !fixed.includes(name))
  return [...fixed, ...own].map(
    (name): Tag => ({ name, content: stored[name] ?? '', isFixed: fixed.includes(name) }),
  )
}

/** What must hold before tags are stored. A row with nothing in it is none. */
export function tagChecks(tags: Tag[]): [holds: boolean, otherwise: string][] {
  const names = tags.map(({ name }) => name).filter(Boolean)
  const double = names.find((name, index) => names.indexOf(name) !== index)
  return [
    [tags.every(({ name, content }) => name || !content), '请填写标签名称'],
    // One would take the content of the other.
    [!double, `标签“${double}”重复`],
  ]
}

export const tagsText = (tags: Tag[]) =>
  JSON.stringify(
    Object.fromEntries(tags.filter(({ name }) => name).map(({ name, content }) => [name, content])),
  )
