import type { PageQuery } from '../../src/records/operations'
import { fromJson } from '../../src/utils/QLib/text'
import { Refusal } from '../handlers'
import { assertDeclared, declaredPart } from './declaredTypes'

/**
 * Servers of worlds whose names begin with "variant". They interpret the declared types differently: ids are
 * texts instead of numbers and the other way round, empty fields are left out, as are those that only other
 * operations declare, and rows have additional fields. They refuse requests that the others tolerate.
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

/** Also handles comma-separated ids. */
const knownIds = (key: string, ids: unknown): unknown =>
  typeof ids === 'string' && (/IDs$/.test(key) || ids.includes(','))
    ? ids.split(',').map(knownId).join(',')
    : knownId(ids)

type Content = Record<string, unknown>

/**
 * Changes all fields of a value, including those in JSON texts. If `field` returns undefined, the field is
 * left out, but in JSON texts it stays as it is. `nameOf` changes the keys of records, which may be ids.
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

/** Adds a time to dates without one, and a "T" before the time. */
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

/** Returns an id as a number in replies of some operations, and as text in those of others. */
function shownId(path: string, id: unknown): unknown {
  const strange = strangeId(id)
  if (path.length % 2 === 0) return strange
  return typeof id === 'number' ? id : String(strange)
}

/** Added to rows that don't contain a place. */
const ELSEWHERE = '4711'
const places = { StoreID: ELSEWHERE, WarehouseID: ELSEWHERE }

function variantReply(path: string, reply: unknown): unknown {
  // Either the id of a new record, or the path of a document.
  if (typeof reply !== 'object') return path.endsWith('File') ? reply : strangeId(reply)
  const field = (key: string, value: unknown) => {
    // Keep steps that are empty.
    if (isEmpty(value)) return key.startsWith('{') ? null : undefined
    if (key === 'Icon') return 'icon-of-their-own'
    if (isTime(key)) return shownTime(value)
    return isId(key) ? shownId(path, value) : value
  }
  // Steps have their JSON texts as keys.
  const nameOf = (name: string) =>
    name.startsWith('{') ? change(name, field) : (numbers.get(name) ?? name)
  const changed = change(reply, field, nameOf) as Content | undefined
  if (!Array.isArray(changed?.ArrayData)) return changed
  const page = { ...changed, ArrayData: changed.ArrayData.map((row) => ({ ...places, ...row })) }
  return path.endsWith('GroupByProductPackageID') ? { ...page, TotalCount: undefined } : page
}

/** Translates the ids and times of a request back to those of the other servers. */
export const translated = (request: unknown): unknown =>
  change(
    request,
    (key, value) =>
      isId(key) || key === 'TaskID' ? knownIds(key, value) : isTime(key) ? knownTime(value) : value,
    knownId,
  )

/**
 * Servers limit the page size. These do so drastically for large pages, so that readings are noticed that take
 * the first page for the whole list.
 */
function limited(request: unknown) {
  const { PageSize = 0 } = Object(request) as Partial<PageQuery>
  return PageSize > 20 ? { ...Object(request), PageSize: 3 } : request
}

const changesRecords = /\/(modify|edit|update)\w*$/i
const ofStaff = /\/(Add|Edit)StoreStaff$/i

/** Throws if these servers wouldn't understand a request. */
function assertClear(path: string, request: unknown) {
  assertDeclared(path, request, isId)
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

/**
 * Makes `operate` answer like these servers. `original` is the request as it was sent, if that is to be
 * checked.
 */
export const asVariant =
  <Rest extends unknown[]>(operate: Operate<Rest>, original?: unknown): Operate<Rest> =>
  (path, request, ...rest) => {
    if (original !== undefined) {
      assertClear(path, original)
      request = limited(request)
    }
    const reply = operate(path, request, ...rest)
    // Operations that return a whole list accept no paging.
    if (Array.isArray(reply) && 'PageNum' in Object(request))
      throw new Refusal(-1, 'PageNum：无此参数')
    return variantReply(path, declaredPart(path, reply))
  }
