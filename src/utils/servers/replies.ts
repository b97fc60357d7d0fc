import type { Path, Reply } from '@/records'
import type { Shape } from '../../../scripts/recordShapes'

/**
 * Key under which a record remembers the reply it came with: the names of its fields, and the original values
 * of those that were converted. Copies and spreads of the record keep it.
 */
const arrival = Symbol('arrival')

/** `replacementJson` is undefined for an omitted field. */
type Arrived = 'as it is' | { replacementJson: string | undefined; original: unknown }

type Content = Record<string, unknown> & { [arrival]?: Record<string, Arrived> }

/** Loaded on demand, as the shapes are large and not needed before the first request. */
const readShapes = () => import('virtual:record-shapes')

/** Whether an operation returns all rows at once. Its server may not know paging, or may ignore it. */
export async function isWholeList(path: Path) {
  const { shapes, replies } = await readShapes()
  return shapes[replies[path] ?? 0].jsonTypes === 'list'
}

/** Returns the texts that every request of an operation must contain, all empty. */
export async function emptyTexts(path: Path): Promise<Record<string, ''>> {
  const { shapes, requests } = await readShapes()
  const { fields = {}, optional = [] } = shapes[requests[path] ?? 0]
  const isWanted = (name: string) =>
    !optional.includes(name) && shapes[fields[name]].jsonTypes === 'text'
  return Object.fromEntries(
    Object.keys(fields)
      .filter(isWanted)
      .map((name) => [name, '']),
  )
}

/** Matches times as some servers write them: "2026-12-24T18:44". */
const moment = /^(\d{4}-\d\d-\d\d)T(\d\d:\d\d(:\d\d)?)(\.\d+)?$/

/**
 * Converts a reply to its declared type. Servers send null for what is empty, or omit it; null remains only
 * where the type allows it, and where a whole record is missing.
 */
export async function withoutNulls<P extends Path>(path: P, reply: unknown): Promise<Reply<P>> {
  const { shapes, replies } = await readShapes()
  const position = replies[path]
  if (reply != null || !position) return fill(reply, position) as Reply<P>
  return shapes[position].isNamed ? null : blank(position)

  function blank(position = 0) {
    return JSON.parse(shapes[position].defaultJson)
  }

  function fill(value: unknown, position?: number): unknown {
    if (!position || typeof value !== 'object' || value === null) return value
    const { fields, optional, each } = shapes[position]
    if (Array.isArray(value)) {
      for (const [i, one] of value.entries()) value[i] = fill(one ?? blank(each), each)
      return value
    }
    const content = value as Content
    const arrived: Record<string, Arrived> = {}
    for (const key of Object.keys(content)) arrived[key] = 'as it is'
    for (const key of Object.keys(fields ?? content)) {
      const original = content[key]
      const now = converted(original, fields?.[key] ?? each, optional?.includes(key))
      if (now === original) continue
      content[key] = now
      arrived[key] = { replacementJson: JSON.stringify(now), original }
    }
    if (Object.keys(arrived).length > 0) content[arrival] = arrived
    return content
  }

  function converted(came: unknown, position?: number, mayMiss = false) {
    if (!position) return came
    if (typeof came === 'string') return came.replace(moment, '$1 $2')
    if (came !== null && came !== undefined) return fill(came, position)
    return mayMiss ? undefined : blank(position)
  }
}

/**
 * Returns the JSON of a request: the fields that the operation names, and everything that came with a record
 * that it takes back whole. Whatever else a screen has added is left out.
 */
export async function jsonToSend(path: Path, data: unknown): Promise<string> {
  const { shapes, requests } = await readShapes()
  return JSON.stringify(asSent(data, shapes, requests[path]))
}

/** Returns a record with its original values, except for changes: for storing it before it goes back. */
export const asReceived = <Row extends object>(record: Row) =>
  asSent(record, anything, 0, true) as Row

const anything: Pick<Shape, 'fields' | 'each' | 'isWhole'>[] = [{}]

/**
 * Converted values that haven't changed go back as they came: a server may refuse an empty text for a date.
 * `isPart` means that the value belongs to a record that goes back whole, and so does the value.
 */
function asSent(value: unknown, shapes = anything, position = 0, isPart = false): unknown {
  if (typeof value !== 'object' || value === null) return value
  const { fields, each, isWhole = isPart } = shapes[position]
  if (Array.isArray(value)) return value.map((one) => asSent(one, shapes, each, isWhole))
  const content = value as Content
  const arrived = content[arrival]
  const goesBack = (key: string) => isWhole && (!arrived || key in arrived)
  // Copies lack undefined fields, which may have come as null.
  const cameAsNull = (key: string) => {
    const then = arrived?.[key]
    return isWhole && typeof then === 'object' && then.replacementJson === undefined
  }
  const asked = Object.keys({ ...arrived, ...content }).filter((key) =>
    key in content ? !fields || key in fields || goesBack(key) : cameAsNull(key),
  )
  return Object.fromEntries(
    asked.map((key) => {
      const now = content[key]
      const then = arrived?.[key]
      const isUntouched = typeof then === 'object' && JSON.stringify(now) === then.replacementJson
      return [
        key,
        isUntouched ? then.original : asSent(now, shapes, fields?.[key] ?? each, goesBack(key)),
      ]
    }),
  )
}
