import { markRaw } from 'vue'
import { storage } from '@/platform/storage'
import { choose, type PageParams, toast, usePage } from '@/screen'
import { store } from '@/store'
import { watchForNetwork } from './connection'
import { formatDate } from './QLib/dates'
import { randomId } from './randomId'
import { ServerFailure } from './request'
import { insert, SqlHelper, sql } from './SqlHelper'

/** Said when more was added after what took effect. */
export const restIsLeft = '上次提交之后新增的内容尚未提交，请继续提交'

/** Said when what was changed after it took effect can't be sent any more. */
export const changeIsLost = '上次提交已生效，之后的修改没有保存'

/** From where something was sent, and about which record. */
export interface Place {
  page: string
  /** Which form of the page, where it has several. Of an earlier version's note nobody knows. */
  form: string | null
  record: PageParams
}

/** Something that this user has sent, and must not send again once it has taken effect. */
export interface Attempt {
  readonly id: string
  /** Missing where it may be sent again without harm: then nobody is ever asked. */
  readonly place?: Place
  /** What tells it from others, such as customer and amount; never a secret. */
  readonly about: string
  readonly time: number
  /** It ends once, booked or open, for every copy of its form. */
  state: 'sent' | 'unanswered' | 'booked' | 'open'
}

/** By then the books of its month are closed, and whoever looks finds it there. */
const KEPT_FOR = 30 * 24 * 3600_000

const createTable = sql`CREATE TABLE IF NOT EXISTS "FormAttempt" (
  "ID" TEXT NOT NULL PRIMARY KEY,
  "Page" TEXT,
  "Form" TEXT,
  "Record" TEXT,
  "About" TEXT,
  "CreateTime" INTEGER
)`

const noteOf = ({ id, place, about, time }: Attempt) =>
  insert('FormAttempt', {
    ID: id,
    Page: place?.page,
    Form: place?.form,
    Record: JSON.stringify(place?.record),
    About: about,
    CreateTime: time,
  })

/** Those of the user who is signed in whose end isn't known. They lie in his database, too. */
const known = new Map<string, Attempt>()
let user = ''
let reading: Promise<unknown> | undefined

/** Without the device's database, they are known until the app ends. */
function readNotes() {
  if (user !== SqlHelper.dbName) {
    user = SqlHelper.dbName
    known.clear()
    reading = undefined
  }
  reading ??= read().catch(() => {
    reading = undefined
  })
  return reading
}

interface Note {
  ID: string
  Page: string
  Form: string | null
  Record: string
  About: string
  CreateTime: number
}

async function read() {
  await handOutOldNotes()
  await SqlHelper.ExecuteSql([
    createTable,
    sql`DELETE FROM FormAttempt WHERE CreateTime < ${Date.now() - KEPT_FOR}`,
  ])
  const notes = await SqlHelper.QuerySql<Note>(sql`SELECT * FROM FormAttempt ORDER BY CreateTime`)
  for (const { ID: id, Page: page, Form: form, Record, About: about, CreateTime: time } of notes) {
    const place = { page, form, record: JSON.parse(Record) }
    known.set(id, markRaw({ id, place, about, time, state: 'unanswered' }))
  }
}

/**
 * Earlier versions kept one list for the company, which doesn't tell whose they are. Everybody who uses this
 * device gets his own copy: whoever needs the question is asked, whatever the others answer.
 */
async function handOutOldNotes() {
  const company = `${store.StoreInfo?.StoreID}_`
  const key = `${company}Attempts`
  const notes =
    storage.get<{ id: string; form: string; params: PageParams; time: number; about: string }[]>(
      key,
    )
  if (!notes) return
  const users = (await SqlHelper.UsersWith(sql`SELECT 1`)).filter(
    (name) => name === SqlHelper.dbName || name.startsWith(company),
  )
  const hint = users.length > 1 ? '（可能由使用本机的同事提交）' : ''
  const copies = notes.map(({ id, form, params, time, about }) => {
    // A form went by its page and all its fields.
    const place = { page: form.split(' ')[0], form: null, record: idsIn(params) }
    return noteOf({ id, place, time, about: `${about}${hint}`, state: 'unanswered' })
  })
  const forget = notes.map(({ id }) => sql`DELETE FROM FormAttempt WHERE ID = ${id}`)
  for (const name of users) await SqlHelper.ExecuteFor(name, [createTable, ...forget, ...copies])
  storage.remove(key)
}

/** Records are named by numbers and ids; what else is given only tells where the user has come from. */
export const idsIn = (given: object): PageParams =>
  Object.fromEntries(
    Object.entries(given)
      .filter(([name, value]) => /(no|id)$/i.test(name) && value)
      .map(([name, value]) => [name, String(value)]),
  )

const isAt = ({ page, form, record }: Place, other: Place) =>
  page === other.page &&
  form === (other.form ?? form) &&
  Object.entries(idsIn(record)).every(([name, id]) => id === (other.record[name] ?? id))

/** What was sent from there and never answered, the oldest first. */
export async function unansweredAt(place: Place): Promise<Attempt[]> {
  await readNotes()
  return [...known.values()].filter(
    (attempt) => attempt.state === 'unanswered' && attempt.place && isAt(place, attempt.place),
  )
}

export const newAttempt = (about = '', place?: Place): Attempt =>
  markRaw({ id: randomId(), place, about, time: Date.now(), state: 'sent' })

function end(attempt: Attempt, state: 'booked' | 'open') {
  attempt.state = state
  if (known.delete(attempt.id))
    SqlHelper.ExecuteSql(sql`DELETE FROM FormAttempt WHERE ID = ${attempt.id}`).catch(() => {})
}

/** Notes it on the device, sends it, and keeps in mind how that ends. */
export async function send<Result>(attempt: Attempt, submit: () => Promise<Result>) {
  if (attempt.place) {
    await readNotes()
    known.set(attempt.id, attempt)
    // What can't be noted is sent all the same.
    await SqlHelper.ExecuteSql([createTable, noteOf(attempt)]).catch(() => {})
  }
  const hadNoNetwork = watchForNetwork()
  try {
    const result = await submit()
    end(attempt, 'booked')
    return result
  } catch (error) {
    const isLost = error instanceof ServerFailure && error.isUnanswered && !hadNoNetwork()
    if (isLost) attempt.state = 'unanswered'
    else end(attempt, 'open')
    throw error
  }
}

interface Question {
  /** Shows where it would have left its traces. */
  review: () => unknown
  booked?: string
  open?: string
}

/** Asks its user what became of it. Undefined as long as he doesn't know. */
export async function askForEnd(
  attempt: Attempt,
  { review, booked = '已生效', open = '未生效，重新填写' }: Question,
): Promise<'booked' | 'open' | undefined> {
  const way = await choose({
    title: '上次提交没有收到答复',
    message: [
      `${formatDate(attempt.time, 'M月D日 HH:mm')} ${attempt.about}`.trim(),
      '服务器可能已经保存，也可能稍后才保存。请先核对，以免重复登记。',
    ].join('\n'),
    buttons: ['去核对', booked, open],
  })
  if (way === '去核对') review()
  const state = way === booked ? 'booked' : way === open ? 'open' : undefined
  if (state) end(attempt, state)
  return state
}

/**
 * For a button that sends without a form what must not take effect twice. False as long as it hasn't taken
 * effect, or nobody knows. `about` says all that is sent.
 */
export function useAttempts(form: string, review: () => unknown) {
  const page = usePage().address.split('?')[0]
  return async (record: PageParams, about: string, submit: () => Promise<unknown>) => {
    const place = { page, form, record }
    for (const attempt of await unansweredAt(place)) {
      const state = await askForEnd(attempt, { review, open: '未生效，再次提交' })
      if (state === 'booked' && attempt.about === about) return true
      if (state === 'booked') toast('现在填写的内容尚未提交')
      if (state !== 'open') return false
    }
    await send(newAttempt(about, place), submit)
    return true
  }
}
