import { store } from '@/store'
import { String10to62 } from '../QLib/codes'

let latest = 0

/** Returns a globally unique id: scanning one code of a pallet may ship everything with the same id. */
export function palletId(): string {
  latest = Math.max(Date.now(), latest + 1)
  return String10to62(`${store.AccountInfo?.StoreStaffID}${latest}`)
}
