import { markRaw } from 'vue'
import { storage } from '@/platform/storage'
import type { PageParams } from '@/screen'
import { store } from '@/store'
import { insert, SqlHelper, sql } from './SqlHelper'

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

/** Records are named by numbers and ids; what else is given only tells where the user has come from. */
export const idsIn = (given: object): PageParams =>
  Object.fromEntries(
    Object.entries(given)
      .filter(([name, value]) => /(no|id)$/i.test(name) && value)
      .map(([name, value]) => [name, String(value)]),
  )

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
  const removals = notes.map(({ id }) => sql`DELETE FROM FormAttempt WHERE ID = ${id}`)
  for (const name of users) await SqlHelper.ExecuteFor(name, [createTable, ...removals, ...copies])
  storage.remove(key)
}

/** Those whose end isn't known, the oldest first. */
export async function notedAttempts(): Promise<Attempt[]> {
  await readNotes()
  return [...known.values()]
}

export async function note(attempt: Attempt) {
  await readNotes()
  known.set(attempt.id, attempt)
  // What can't be noted is sent all the same.
  await SqlHelper.ExecuteSql([createTable, noteOf(attempt)]).catch(() => {})
}

export function forget({ id }: Attempt) {
  if (known.delete(id))
    SqlHelper.ExecuteSql(sql`DELETE FROM FormAttempt WHERE ID = ${id}`).catch(() => {})
}
