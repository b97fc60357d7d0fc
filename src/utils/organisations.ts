import type { Org } from '@/records/account'
import { type Id, isSameId } from '@/records/ids'
import { store } from '@/store'

export const orgsEnabled = () => store.PlatformConfig.EnableStoreOrg === '1'

export const ToOrgName = (storeID: Id): string =>
  store.Orgs.find((org) => isSameId(org.StoreID, storeID))?.OrgName || '-未知-'

/** Whether to offer the user a choice of organisations. */
export function CheckShowOrg(): boolean {
  const account = store.AccountInfo
  return orgsEnabled() && !!account && (account.IsSuper === 1 || account.OrgIDs?.length > 1)
}

/** Returns the name of a record's organisation; false if it names none, or if the user sees only one. */
export const shownOrg = (storeID: Id) => !!storeID && CheckShowOrg() && ToOrgName(storeID)

/** Whether the user may switch to this organisation. Nobody can once it is deleted. */
export function mayWorkIn(storeID: Id, account = store.AccountInfo): boolean {
  const { IsSuper, OrgIDs = [] } = account ?? {}
  // The list may not be loaded yet.
  const exists = !store.Orgs.length || store.Orgs.some((org) => isSameId(org.StoreID, storeID))
  return exists && (IsSuper === 1 || OrgIDs.some((id) => isSameId(id, storeID)))
}

export const offeredOrgs = (): Org[] => store.Orgs.filter(({ StoreID }) => mayWorkIn(StoreID))

/** Whether the user may change records of this organisation. */
export const IsSelfOrg = (storeID: Id): boolean =>
  !orgsEnabled() || (!!store.AccountInfo && isSameId(storeID, store.AccountInfo.CurrentStoreID))

export const CurrentStoreID = (): number | '' =>
  (orgsEnabled() && store.AccountInfo?.CurrentStoreID) || ''
