import type { Statement } from '@/platform/database'
import { isSameId } from '@/records/ids'
import { store } from '@/store'
import { CurrentStoreID, IsSelfOrg, mayWorkIn } from '@/utils/organisations'
import { SqlHelper, sql } from '../device/SqlHelper'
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

export const orgNoteDeletion = (TaskID: string): Statement[] => [
  createOrgs,
  sql`DELETE FROM TaskOrg WHERE TaskID = ${TaskID}`,
]

/**
 * Whether any of these tasks was taken in another organisation, and tells the user to switch to it. Elsewhere,
 * the servers refuse the codes, and refuse to release the bill of a task that is given up.
 */
export async function mustSwitchOrg(tasks: { TaskID: string }[]): Promise<boolean> {
  await SqlHelper.ExecuteSql(createOrgs)
  const noted = await SqlHelper.QuerySql<{ TaskID: string; StoreID: string }>(
    sql`SELECT * FROM TaskOrg WHERE StoreID != ''`,
  )
  const other = noted.find(
    ({ TaskID, StoreID }) =>
      !IsSelfOrg(StoreID) && mayWorkIn(StoreID) && tasks.some((task) => task.TaskID === TaskID),
  )
  if (!other) return false
  // The names may not be loaded yet.
  const org = store.Orgs.find(({ StoreID }) => isSameId(StoreID, other.StoreID))
  refuseScan(`此任务属于${org?.OrgName ?? '其他组织'}，请先切换组织`)
  return true
}
