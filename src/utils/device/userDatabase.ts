import { storage } from '@/platform/storage'
import type { AccountInfo } from '@/records/account'
import { isSameId } from '@/records/ids'
import { SqlHelper } from './SqlHelper'

const KEY = 'DBName'
/** Storage key for the names of this device's users, by database. */
const USERS = 'DeviceUsers'

/** Each user's tasks are in a database of their own. */
const userDatabaseName = ({ StoreID, StoreStaffID }: AccountInfo) => `${StoreID}_${StoreStaffID}`

/** Accounts without ids can't have tasks: their database would be shared, or never be found again. */
export const hasUserDatabase = ({ StoreID, StoreStaffID }: AccountInfo) =>
  !!StoreID && Number(StoreStaffID) > 0

/** Switches to the user's database, and creates it if this device has none yet. */
export function openUserDatabase(account: AccountInfo) {
  let name = storage.get<string>(KEY) ?? ''
  if (!name || isOfAnotherUser(name, account)) {
    name = userDatabaseName(account)
    storage.set(KEY, name)
  }
  storage.set(USERS, { ...storage.get<Users>(USERS), [name]: account.StaffName })
  SqlHelper.Init(name)
}

type Users = Record<string, string>

/** Returns the name of a database's user; empty if they last signed in before names were kept. */
export const userOf = (database: string) => storage.get<Users>(USERS)?.[database] ?? ''

/** A stored name without a staff id was entered by hand, and serves whoever signs in. */
function isOfAnotherUser(name: string, { StoreID, StoreStaffID }: AccountInfo) {
  const [company, staff] = name.split('_')
  // Such a database was created for an account that came without its id.
  if (['null', 'undefined'].includes(staff)) return true
  const staffID = Number.parseInt(staff, 10)
  return !Number.isNaN(staffID) && !(isSameId(staffID, StoreStaffID) && isSameId(company, StoreID))
}

/** Deletes all of the user's tasks on this device. */
export async function resetUserDatabase(account: AccountInfo) {
  await SqlHelper.CloseDB()
  const name = userDatabaseName(account)
  storage.set(KEY, name)
  await SqlHelper.ReStore(name)
}
