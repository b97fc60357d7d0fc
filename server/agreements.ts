import { type RecordShapes, readShapes } from '../scripts/recordShapes'
import { fromJson } from '../src/utils/QLib/text'
import { Refusal } from './handlers'

/** Some paths are declared without their first "/", and called in another case. */
const nameOf = (path: string) => path.replace(/^\/?/, '/').toLowerCase()

let known: { shapes: RecordShapes['shapes']; requests: Map<string, number>; told: Set<string> }

/** What the operations ask, and all fields that any of them tells. It takes a second to read. */
function agreements() {
  if (known) return known
  const { shapes, requests } = readShapes()
  known = {
    shapes,
    requests: new Map(
      Object.entries(requests).map(([path, position = 0]) => [nameOf(path), position]),
    ),
    told: new Set(shapes.flatMap(({ fields }) => Object.keys(fields ?? {}))),
  }
  return known
}

const kindOf = (value: unknown) =>
  value === null
    ? 'null'
    : Array.isArray(value)
      ? 'list'
      : typeof value === 'object'
        ? 'record'
        : typeof value === 'string'
          ? 'text'
          : typeof value

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

const refuse = (name: string, reason: string) => new Refusal(-1, `${name}：${reason}`)

/** Refuses what an operation doesn't know, lacks, or can't read. */
export function assertAgreed(path: string, request: unknown, isId: (name: string) => boolean) {
  const { shapes, requests, told } = agreements()
  check(request, requests.get(nameOf(path)), path)

  /** What a record was told without, it is sent back without: such are those `within` a request. */
  function check(value: unknown, position = 0, name: string, within = 0, isPart = false) {
    const { holds, fields, optional = [], each, isWhole = isPart } = shapes[position]
    if (!position) return
    const kind = kindOf(value)
    if (kind === 'null' && within > 1) return
    const isReadable = holds.split(' ').includes(kind) || (isId(name) && /text|number/.test(kind))
    if (!isReadable) throw refuse(name, `${kind} 无效`)
    if (Array.isArray(value)) for (const one of value) check(one, each, name, within, isWhole)
    else if (kind === 'record') {
      const content = value as Record<string, unknown>
      for (const [key, held] of Object.entries(content)) {
        if (fields && !(key in fields) && !(isWhole && told.has(key)))
          throw refuse(`${name} ${key}`, '无此参数')
        check(held, fields?.[key] ?? each, key, within + (isWhole ? 2 : 1), isWhole)
        // "OutItemJson" says what "OutItems" holds.
        const list = content[key.replace(/Json$/, 's')]
        if (Array.isArray(list) && typeof held === 'string' && !isSame(list, fromJson(held, null)))
          throw refuse(`${name} ${key}`, '与清单不符')
      }
      const missing =
        !within &&
        !isWhole &&
        Object.keys(fields ?? {}).find((key) => !(key in content) && !optional.includes(key))
      if (missing) throw refuse(`${name} ${missing}`, '缺少参数')
    }
  }
}
