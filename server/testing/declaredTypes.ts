import { type RecordShapes, readShapes } from '../../scripts/recordShapes'
import { fromJson } from '../../src/utils/QLib/text'
import { Refusal } from '../handlers'

/** Adds the leading "/" that some declared paths lack. */
const rooted = (path: string) => path.replace(/^\/?/, '/')

const byPath = (positions: RecordShapes['requests']) =>
  new Map(Object.entries(positions).map(([path, position = 0]) => [rooted(path), position]))

let known: {
  shapes: RecordShapes['shapes']
  requests: Map<string, number>
  replies: Map<string, number>
  fieldNames: Set<string>
}

/** Returns the shapes of requests and replies, and all known fields. Cached, as reading takes a second. */
function declaredTypes() {
  if (known) return known
  const { shapes, requests, replies } = readShapes()
  known = {
    shapes,
    requests: byPath(requests),
    replies: byPath(replies),
    fieldNames: new Set(shapes.flatMap(({ fields }) => Object.keys(fields ?? {}))),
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

/** Fields unknown to the app that were sent in replies anyway. They come back in whole records. */
const own = new Set<string>()

/** Returns a reply without the fields that only other operations declare. */
export function declaredPart(path: string, reply: unknown) {
  const { shapes, replies, fieldNames } = declaredTypes()
  return keep(reply, replies.get(rooted(path)))

  function isKept(key: string, fields?: Record<string, number>) {
    if (!fields || key in fields) return true
    if (!fieldNames.has(key)) own.add(key)
    return own.has(key)
  }

  function keep(value: unknown, position = 0): unknown {
    if (!position || typeof value !== 'object' || value === null) return value
    const { fields, each } = shapes[position]
    if (Array.isArray(value)) return value.map((one) => keep(one, each))
    return Object.fromEntries(
      Object.entries(value)
        .filter(([key]) => isKept(key, fields))
        .map(([key, held]) => [key, keep(held, fields?.[key] ?? each)]),
    )
  }
}

/** Throws if the path is misspelled, or if the request has unknown, missing or unreadable fields. */
export function assertDeclared(path: string, request: unknown, isId: (name: string) => boolean) {
  const { shapes, requests, fieldNames } = declaredTypes()
  const asked = requests.get(rooted(path))
  if (asked === undefined) throw refuse(path, '无此接口')
  check(request, asked, path)

  /** Only the top level must be complete, as servers may have left out fields of records `within` it. */
  function check(value: unknown, position = 0, name: string, within = 0, isPart = false) {
    const { jsonTypes, fields, optional = [], each, isWhole = isPart } = shapes[position]
    if (!position) return
    const kind = kindOf(value)
    if (kind === 'null' && within > 1) return
    const isReadable =
      jsonTypes.split(' ').includes(kind) || (isId(name) && /text|number/.test(kind))
    if (!isReadable) throw refuse(name, `${kind} 无效`)
    if (Array.isArray(value)) for (const one of value) check(one, each, name, within, isWhole)
    else if (kind === 'record') {
      const content = value as Record<string, unknown>
      for (const [key, held] of Object.entries(content)) {
        if (fields && !(key in fields) && !(isWhole && (fieldNames.has(key) || own.has(key))))
          throw refuse(`${name} ${key}`, '无此参数')
        check(held, fields?.[key] ?? each, key, within + (isWhole ? 2 : 1), isWhole)
        // "OutItemJson" must hold the same as "OutItems".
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
