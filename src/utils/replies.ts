import type { Path, Reply } from '@/records'
import type { Shape } from '../../scripts/recordShapes'

/**
 * What a record remembers of the reply with which it came: its fields, and the values as they came of those
 * that are read otherwise here. Copies and spreads of the record keep this.
 */
const arrival = Symbol('arrival')

/** `reads`: JSON of the value that stands there now; undefined for a field that may be left out. */
type Arrived = 'as it is' | { reads: string | undefined; came: unknown }

type Content = Record<string, unknown> & { [arrival]?: Record<string, Arrived> }

/** The shapes are large, and of no use before the first request. */
const readShapes = () => import('virtual:record-shapes')

/** Whether an operation answers with all rows at once. Its server may not know pages, or keep to them. */
export async function isWholeList(path: Path) {
  const { shapes, replies } = await readShapes()
  return shapes[replies[path] ?? 0].holds === 'list'
}

/** The texts that an operation wants in every request, also where there is nothing to say. */
export async function emptyTexts(path: Path): Promise<Record<string, ''>> {
  const { shapes, requests } = await readShapes()
  const { fields = {}, optional = [] } = shapes[requests[path] ?? 0]
  const isWanted = (name: string) =>
    !optional.includes(name) && shapes[fields[name]].holds === 'text'
  return Object.fromEntries(
    Object.keys(fields)
      .filter(isWanted)
      .map((name) => [name, '']),
  )
}

/** Some servers write "2026-12-24T18:44". */
const moment = /^(\d{4}-\d\d-\d\d)T(\d\d:\d\d(:\d\d)?)(\.\d+)?$/

/**
 * Servers say null for what is empty, or leave it out. Here the reply becomes what its type says: null
 * stays only where the type allows it, and where a whole record is missing.
 */
export async function withoutNulls<P extends Path>(path: P, reply: unknown): Promise<Reply<P>> {
  const { shapes, replies } = await readShapes()
  const position = replies[path]
  if (reply != null || !position) return fill(reply, position) as Reply<P>
  return shapes[position].isNamed ? null : blank(position)

  function blank(position = 0) {
    return JSON.parse(shapes[position].nothing)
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
      const came = content[key]
      const now = shown(came, fields?.[key] ?? each, optional?.includes(key))
      if (now === came) continue
      content[key] = now
      arrived[key] = { reads: JSON.stringify(now), came }
    }
    if (Object.keys(arrived).length > 0) content[arrival] = arrived
    return content
  }

  /** What stands in a field here. */
  function shown(came: unknown, position?: number, mayMiss = false) {
    if (!position) return came
    if (typeof came === 'string') return came.replace(moment, '$1 $2')
    if (came !== null && came !== undefined) return fill(came, position)
    return mayMiss ? undefined : blank(position)
  }
}

/**
 * The JSON that goes to a server: the fields that the operation names, and all that came with a record
 * that it takes back whole. A screen may have added more.
 */
export async function jsonToSend(path: Path, data: unknown): Promise<string> {
  const { shapes, requests } = await readShapes()
  return JSON.stringify(asSent(data, shapes, requests[path]))
}

/** A record as it came, with what has changed since: for what keeps it elsewhere before it goes back. */
export const asTold = <Row extends object>(record: Row) => asSent(record, anything, 0, true) as Row

const anything: Pick<Shape, 'fields' | 'each' | 'isWhole'>[] = [{}]

/**
 * A value that is read otherwise here and wasn't changed goes back as it came: a server may refuse an empty text
 * for a date. `isPart`: the value is part of a record that goes back whole, and so does the value.
 */
function asSent(value: unknown, shapes = anything, position = 0, isPart = false): unknown {
  if (typeof value !== 'object' || value === null) return value
  const { fields, each, isWhole = isPart } = shapes[position]
  if (Array.isArray(value)) return value.map((one) => asSent(one, shapes, each, isWhole))
  const content = value as Content
  const arrived = content[arrival]
  const goesBack = (key: string) => isWhole && (!arrived || key in arrived)
  // A copy has no fields without a value, though such a field may have come as null.
  const cameAsNull = (key: string) => {
    const then = arrived?.[key]
    return isWhole && typeof then === 'object' && then.reads === undefined
  }
  const asked = Object.keys({ ...arrived, ...content }).filter((key) =>
    key in content ? !fields || key in fields || goesBack(key) : cameAsNull(key),
  )
  return Object.fromEntries(
    asked.map((key) => {
      const now = content[key]
      const then = arrived?.[key]
      const isUntouched = typeof then === 'object' && JSON.stringify(now) === then.reads
      return [
        key,
        isUntouched ? then.came : asSent(now, shapes, fields?.[key] ?? each, goesBack(key)),
      ]
    }),
  )
}
