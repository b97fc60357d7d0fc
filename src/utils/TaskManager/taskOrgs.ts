import type { Statement } from '@/platform/database'
import { type Id, isSameId } from '@/records/ids'
import { store } from '@/store'
import { CurrentStoreID, IsSelfOrg, mayWorkIn } from '@/utils/organisations'
import { SqlHelper, sql, table } from '../device/SqlHelper'
import { refuseScan } from '../QLib/feedback'

/** The organisations in which unfinished tasks were taken. Older tasks have none. */
const createOrgs = sql`CREATE TABLE IF NOT EXISTS "TaskOrg" (
  "TaskID" text NOT NULL PRIMARY KEY,
  "StoreID" text
)`

/** Notes that a task belongs to the current organisation. */
export const orgNoteInsertion = (TaskID: string): Statement[] => [
  createOrgs,
  sql`INSERT OR REPLACE INTO TaskOrg (TaskID, StoreID) VALUES (${TaskID}, ${CurrentStoreID()})`,
]

/**
 * Notes the organisation of a table of codes if that is missing, as earlier versions have lost some notes. Deletes
 * the note once no codes are left. Without a `StoreID`, the codes can be submitted in any organisation.
 */
export const codesNote = (TaskID: string, codes: string, StoreID: Id = ''): Statement[] => [
  createOrgs,
  sql`INSERT OR IGNORE INTO TaskOrg SELECT ${TaskID}, ${StoreID} FROM ${table(codes)} LIMIT 1`,
  sql`DELETE FROM TaskOrg WHERE TaskID = ${TaskID} AND NOT EXISTS (SELECT 1 FROM ${table(codes)})`,
]

export const orgNoteDeletion = (TaskID: string): Statement[] => [
  createOrgs,
  sql`DELETE FROM TaskOrg WHERE TaskID = ${TaskID}`,
]

interface OrgNote {
  TaskID: string
  StoreID: string
}

async function readNotes() {
  await SqlHelper.ExecuteSql(createOrgs)
  return SqlHelper.QuerySql<OrgNote>(sql`SELECT * FROM TaskOrg`)
}

/** Whether a task waits for its user in another organisation. Not if they don't work there any more. */
const waitsElsewhere = ({ StoreID }: OrgNote) =>
  !!StoreID && !IsSelfOrg(StoreID) && mayWorkIn(StoreID)

// The names may not be loaded yet.
const orgName = ({ StoreID }: OrgNote) =>
  store.Orgs.find((org) => isSameId(org.StoreID, StoreID))?.OrgName ?? '其他组织'

/**
 * Finds a task of which each organisation has its own. `idIn` returns its id in an organisation; earlier versions
 * used the id without one for all. `elsewhere` names another organisation in which it waits, `origin` one that
 * its user has left.
 */
export async function findTask(idIn: (StoreID: Id) => string) {
  const noted = (await readNotes()).filter(({ TaskID, StoreID }) =>
    [idIn(''), idIn(StoreID)].includes(TaskID),
  )
  const isOwn = ({ StoreID }: OrgNote) => !StoreID || IsSelfOrg(StoreID)
  const here = noted.find(isOwn) ?? noted.find((note) => !waitsElsewhere(note))
  const other = noted.find(waitsElsewhere)
  return {
    here: here?.TaskID,
    origin: here && !isOwn(here) ? orgName(here) : '',
    elsewhere: other && orgName(other),
  }
}

/**
 * Whether any of these tasks was taken in another organisation, and tells the user to switch to it. Elsewhere,
 * the servers refuse the codes, and refuse to release the bill of a task that is given up.
 */
export async function mustSwitchOrg(tasks: { TaskID: string }[]): Promise<boolean> {
  const other = (await readNotes()).find(
    (note) => waitsElsewhere(note) && tasks.some(({ TaskID }) => TaskID === note.TaskID),
  )
  if (!other) return false
  refuseScan(`此任务属于${orgName(other)}，请先切换组织`)
  return true
}
