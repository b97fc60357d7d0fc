import { storage } from '@/platform/storage'
import type { AccountInfo } from '@/records/account'
import { isSameId } from '@/records/ids'
import { SqlHelper } from './SqlHelper'

const KEY = 'DBName'
/** Who uses this device, by the names of their databases. */
const USERS = 'DeviceUsers'

/** Each user's tasks lie in a database file of their own. */
const userDatabaseName = ({ StoreID, StoreStaffID }: AccountInfo) => `${StoreID}_${StoreStaffID}`

/** An account without its ids can have no tasks: their database would be everybody's, or never be found. */
export const hasUserDatabase = ({ StoreID, StoreStaffID }: AccountInfo) =>
  !!StoreID && Number(StoreStaffID) > 0

/** Makes the user's database the current one, creating it when this device has none yet. */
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

/** The name of a database's user; empty when he has last signed in before names were kept. */
export const userOf = (database: string) => storage.get<Users>(USERS)?.[database] ?? ''

/** A stored name without a staff id was given by hand and serves whoever signs in. */
function isOfAnotherUser(name: string, { StoreID, StoreStaffID }: AccountInfo) {
  const [company, staff] = name.split('_')
  // Such a database belongs to an account that came without its id.
  if (['null', 'undefined'].includes(staff)) return true
  const staffID = Number.parseInt(staff, 10)
  return !Number.isNaN(staffID) && !(isSameId(staffID, StoreStaffID) && isSameId(company, StoreID))
}

/** Deletes all tasks that the user has on this device. */
export async function resetUserDatabase(account: AccountInfo) {
  await SqlHelper.CloseDB()
  const name = userDatabaseName(account)
  storage.set(KEY, name)
  await SqlHelper.ReStore(name)
}
