import { store } from '@/store'
import { String10to62 } from './QLib/codes'

let latest = 0

/** Names a pallet among those of all users and days: by it, one code may ship all that lies there. */
export function palletId(): string {
  latest = Math.max(Date.now(), latest + 1)
  return String10to62(`${store.AccountInfo?.StoreStaffID}${latest}`)
}
