import { changeAccount } from '@/features/session/login'
import { storage } from '@/platform/storage'
import type { Org } from '@/records/account'
import { isSameId } from '@/records/ids'
import { store } from '@/store'
import { action } from '@/utils/action'
import { Post } from '@/utils/request'

/** Which organisation the user works in is remembered on each device. */
const key = () => `DefaultOrgID_${store.StoreInfo?.StoreID}_${store.AccountInfo?.StoreStaffID}`

const isWorkingIn = (org: Org) => isSameId(org.StoreID, store.AccountInfo?.CurrentStoreID)

/** None when the servers have the user work in another one since, by a second phone for instance. */
export const storedDefaultOrg = (): Org | undefined => {
  const id = storage.get<number>(key())
  return store.Orgs.find((org) => isSameId(org.StoreID, id) && isWorkingIn(org))
}

/** Marked in the choice; a super user works in all of them, so none is. */
export const isCurrentOrg = (org: Org) => store.AccountInfo?.IsSuper !== 1 && isWorkingIn(org)

/** Makes an organisation the user's own, on the server and on this device. */
export const SelectDefaultOrg = action('切换中...', async ({ StoreID, OrgName }: Org) => {
  await Post('/api/Store/SwitchAccountCurrentStore', {
    OrgID: StoreID,
    DeviceID: store.DeviceInfo.deviceId ?? '',
  })
  changeAccount({ CurrentStoreID: StoreID, CurrentOrgName: OrgName })
  storage.set(key(), StoreID)
  return true
})
