import { fromJson } from '../src/utils/QLib/text'
import { assertAgreed, promised } from './agreements'
import { Refusal } from './handlers'

/**
 * The servers of worlds whose names begin with "stranger". They read the agreements in another way than
 * the others do: ids are texts where they were numbers and numbers where they were texts, what is empty
 * is left out, and so is what only other operations promise, but rows tell more than was asked for.
 * They refuse what only the others put up with.
 */

const isId = (key: string) =>
  /(ID|IDs|Id|ProductNum|PackageNum)$/.test(key) && !/Device|Card|CID|Task/.test(key)

const numbers = new Map<string, number>()
const known = new Map<string, unknown>()

function strangeId(id: unknown): unknown {
  if (typeof id === 'number') {
    known.set(String(id), id)
    return String(id)
  }
  if (typeof id !== 'string' || id.includes(',')) return id
  const number = numbers.get(id) ?? 8_000_001 + numbers.size
  numbers.set(id, number)
  known.set(String(number), id)
  return number
}

const knownId = (id: unknown): unknown => known.get(String(id)) ?? id

/** Several are joined by ",". */
const knownIds = (key: string, ids: unknown): unknown =>
  typeof ids === 'string' && (/IDs$/.test(key) || ids.includes(','))
    ? ids.split(',').map(knownId).join(',')
    : knownId(ids)

type Content = Record<string, unknown>

/**
 * Changes what a value holds, field by field, and in JSON texts too. Undefined leaves out a field of its own.
 * Some records are kept by ids, which `nameOf` may change as well.
 */
function change(
  value: unknown,
  field: (key: string, value: unknown) => unknown,
  nameOf = (name: string): unknown => name,
  key = '',
): unknown {
  const content = typeof value === 'string' && /^[[{]/.test(value) && fromJson(value, null)
  if (content) {
    const within = (name: string, one: unknown) => field(name, one) ?? one
    return JSON.stringify(change(content, within, nameOf, key))
  }
  if (Array.isArray(value) && value.length > 0)
    return value.map((one) => change(one, field, nameOf, key.replace(/IDs$/, 'ID')))
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return field(key, value)
  return Object.fromEntries(
    Object.entries(value).map(([name, content]) => [
      nameOf(name),
      change(content, field, nameOf, name),
    ]),
  )
}

const isTime = (key: string) => /(Time|Date|Birthday)$/.test(key)

/** A day has a time, too, and a "T" before it. */
const shownTime = (value: unknown) =>
  typeof value === 'string'
    ? value.replace(/^(\d{4}-\d\d-\d\d)$/, '$1 00:00:00').replace(/^([\d-]{10}) (?=\d)/, '$1T')
    : value

const knownTime = (value: unknown) =>
  typeof value === 'string'
    ? value.replace(/^([\d-]{10})T00:00:00$/, '$1').replace(/^([\d-]{10})T(?=\d)/, '$1 ')
    : value

const isEmpty = (value: unknown) =>
  value === null || value === '' || (Array.isArray(value) && value.length === 0)

/** The same id is a number in the reply of one operation and its text in that of another. */
function shownId(path: string, id: unknown): unknown {
  const strange = strangeId(id)
  if (path.length % 2 === 0) return strange
  return typeof id === 'number' ? id : String(strange)
}

/** In rows that don't name a place. */
const ELSEWHERE = '4711'
const places = { StoreID: ELSEWHERE, WarehouseID: ELSEWHERE }

function strangeReply(path: string, reply: unknown): unknown {
  // Of what was made; a document has a path.
  if (typeof reply !== 'object') return path.endsWith('File') ? reply : strangeId(reply)
  const field = (key: string, value: unknown) => {
    // Steps that hold nothing are steps all the same.
    if (isEmpty(value)) return key.startsWith('{') ? null : undefined
    if (key === 'Icon') return 'icon-of-their-own'
    if (isTime(key)) return shownTime(value)
    return isId(key) ? shownId(path, value) : value
  }
  // Steps are named by their JSON texts.
  const nameOf = (name: string) =>
    name.startsWith('{') ? change(name, field) : (numbers.get(name) ?? name)
  const changed = change(reply, field, nameOf) as Content | undefined
  if (!Array.isArray(changed?.ArrayData)) return changed
  const page = { ...changed, ArrayData: changed.ArrayData.map((row) => ({ ...places, ...row })) }
  return path.endsWith('GroupByProductPackageID') ? { ...page, TotalCount: undefined } : page
}

/** What these servers would have been sent. */
export const translated = (request: unknown): unknown =>
  change(
    request,
    (key, value) =>
      isId(key) || key === 'TaskID' ? knownIds(key, value) : isTime(key) ? knownTime(value) : value,
    knownId,
  )

const changesRecords = /\/(modify|edit|update)\w*$/i
const ofStaff = /\/(Add|Edit)StoreStaff$/i

/** Fails where a stranger would not have understood what was sent. */
function assertClear(path: string, request: unknown) {
  assertAgreed(path, request, isId)
  change(request, (key, value) => {
    if (typeof value !== 'string' || !isTime(key)) return
    const isDay = /^\d{4}-\d\d-\d\d$/.test(value)
    const isMoment = /^\d{4}-\d\d-\d\d[ T]\d\d:\d\d(:\d\d)?$/.test(value)
    const mayBeEmpty = ofStaff.test(path) || !changesRecords.test(path)
    const isClear = isDay || (isMoment && !ofStaff.test(path)) || (value === '' && mayBeEmpty)
    if (!isClear) throw new Refusal(-1, `${key}：日期无效`)
  })
}

type Operate<Rest extends unknown[]> = (path: string, request: unknown, ...rest: Rest) => unknown

/** `said` is what has to be understood word for word. */
export const asStranger =
  <Rest extends unknown[]>(operate: Operate<Rest>, said?: unknown): Operate<Rest> =>
  (path, request, ...rest) => {
    if (said !== undefined) assertClear(path, said)
    const reply = operate(path, request, ...rest)
    // A whole list has no pages.
    if (Array.isArray(reply) && 'PageNum' in Object(request))
      throw new Refusal(-1, 'PageNum：无此参数')
    return strangeReply(path, promised(path, reply))
  }
