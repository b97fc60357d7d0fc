import type { Org } from '@/records/account'
import { type Id, isSameId } from '@/records/ids'
import { store } from '@/store'

/** Whether the company is divided into organisations. */
export const orgsEnabled = () => store.PlatformConfig.EnableStoreOrg === '1'

export const ToOrgName = (storeID: Id): string =>
  store.Orgs.find((org) => isSameId(org.StoreID, storeID))?.OrgName || '-未知-'

/** Whether the user is to be offered a choice of organisations. */
export function CheckShowOrg(): boolean {
  const account = store.AccountInfo
  return orgsEnabled() && !!account && (account.IsSuper === 1 || account.OrgIDs?.length > 1)
}

/** The name of a record's organisation, for those who see the records of several. Not every record tells. */
export const shownOrg = (storeID: Id) => !!storeID && CheckShowOrg() && ToOrgName(storeID)

/** The organisations that the user may work in. */
export function offeredOrgs(): Org[] {
  const { IsSuper, OrgIDs = [] } = store.AccountInfo ?? {}
  return IsSuper === 1
    ? store.Orgs
    : store.Orgs.filter((org) => OrgIDs.some((id) => isSameId(id, org.StoreID)))
}

/** Whether a record of this organisation is the user's to change. */
export const IsSelfOrg = (storeID: Id): boolean =>
  !orgsEnabled() || (!!store.AccountInfo && isSameId(storeID, store.AccountInfo.CurrentStoreID))

export const CurrentStoreID = (): number | '' =>
  (orgsEnabled() && store.AccountInfo?.CurrentStoreID) || ''
