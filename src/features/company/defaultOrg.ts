import { changeAccount } from '@/features/session/login'
import { storage } from '@/platform/storage'
import type { Org } from '@/records/account'
import { isSameId } from '@/records/ids'
import { resume } from '@/screen'
import { currentUser, store } from '@/store'
import { action } from '@/utils/forms/action'
import { Post } from '@/utils/servers/request'

/** Each device remembers in which organisation the user works. */
const key = () => `DefaultOrgID_${store.StoreInfo?.StoreID}_${store.AccountInfo?.StoreStaffID}`

const isWorkingIn = (org: Org) => isSameId(org.StoreID, store.AccountInfo?.CurrentStoreID)

/** Undefined if the user has switched to another one since, for example on a second phone. */
export const storedDefaultOrg = (): Org | undefined => {
  const id = storage.get<number>(key())
  return store.Orgs.find((org) => isSameId(org.StoreID, id) && isWorkingIn(org))
}

/** Whether to mark it as the current one. None is for super users, who work in all of them. */
export const isCurrentOrg = (org: Org) => store.AccountInfo?.IsSuper !== 1 && isWorkingIn(org)

/** Switches the user to an organisation, on the server and on this device. */
export const SelectDefaultOrg = action('切换中...', async ({ StoreID, OrgName }: Org) => {
  await Post('/api/Store/SwitchAccountCurrentStore', {
    OrgID: StoreID,
    DeviceID: store.DeviceInfo.deviceId ?? '',
  })
  changeAccount({ CurrentStoreID: StoreID, CurrentOrgName: OrgName })
  storage.set(key(), StoreID)
  resume(currentUser())
  return true
})
