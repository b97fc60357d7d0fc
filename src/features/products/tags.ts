import type { Check } from '@/utils/forms/checks'
import type { RecordLine } from '@/utils/forms/recordLines'
import { fromJson } from '@/utils/QLib/text'

export interface Tag {
  name: string
  content: string
  /** The company wants this tag on all records of the kind, so that its name can't be changed. */
  isFixed?: boolean
}

type Contents = Record<string, string>

/** Returns the contents of a record's tags by name. Undefined if the text can't be read. */
function contentsIn(text?: string): Contents | undefined {
  const stored = fromJson<unknown>(text || '{}', undefined)
  return typeof stored === 'object' && !Array.isArray(stored) ? (stored as Contents) : undefined
}

export const readTags = (text?: string): Contents => contentsIn(text) ?? {}

/** Returns a record's tags for editing, first those that the company's `setting` lists. */
export function editableTags(setting = '', text?: string) {
  const fixed = [...new Set(setting.split(',').filter(Boolean))]
  const stored = readTags(text)
  const own = Object.keys(stored).filter((name) => !fixed.includes(name))
  return [...fixed, ...own].map(
    (name): Tag => ({ name, content: stored[name] ?? '', isFixed: fixed.includes(name) }),
  )
}

/** How forms notice that a colleague has changed the tags, too. */
export const tagLine = ({ name, content }: Tag): RecordLine => ({
  about: name,
  sent: name || content ? content : undefined,
  text: content,
})

/** Empty rows are ignored. */
export function tagChecks(tags: Tag[]): Check[] {
  const names = tags.map(({ name }) => name).filter(Boolean)
  const double = names.find((name, index) => names.indexOf(name) !== index)
  return [
    [tags.every(({ name, content }) => name || !content), '请填写标签名称'],
    // One would overwrite the content of the other.
    [!double, `标签“${double}”重复`],
  ]
}

/** Returns the text of a record's tags. A stored text that can't be read stays until the user adds a tag. */
export const tagsText = (tags: Tag[], stored = '') =>
  !contentsIn(stored) && tags.every(({ content }) => !content)
    ? stored
    : JSON.stringify(
        Object.fromEntries(
          tags.filter(({ name }) => name).map(({ name, content }) => [name, content]),
        ),
      )
