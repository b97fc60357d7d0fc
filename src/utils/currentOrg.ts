import { storage } from '@/platform/storage'
import type { Org } from '@/records/account'
import { type Id, isSameId } from '@/records/ids'
import { blockTaps, choose, interruptAt, resume } from '@/screen'
import { currentUserKey, store } from '@/store'
import { changeAccount, readLogin } from './account'
import { action } from './forms/action'
import { CheckShowOrg, ToOrgName } from './organisations'
import { noFeedback, Post, type RequestOptions, waitForAnswer } from './servers/request'

/** Each device remembers in which organisation the user works. */
const key = () => `DefaultOrgID_${store.StoreInfo?.StoreID}_${store.AccountInfo?.StoreStaffID}`

const isWorkingIn = (StoreID: Id) => isSameId(StoreID, store.AccountInfo?.CurrentStoreID)

/** Undefined if the user has switched to another one since, for example on a second phone. */
export const storedDefaultOrg = (): Org | undefined => {
  const id = storage.get<number>(key())
  return store.Orgs.find(({ StoreID }) => isSameId(StoreID, id) && isWorkingIn(StoreID))
}

/** Whether to mark an organisation as the current one. Super users have none, as they work in all of them. */
export const isCurrentOrg = ({ StoreID }: Org) =>
  store.AccountInfo?.IsSuper !== 1 && isWorkingIn(StoreID)

function workIn(StoreID: number) {
  changeAccount({ CurrentStoreID: StoreID, CurrentOrgName: ToOrgName(StoreID) })
  storage.set(key(), StoreID)
}

/** Switches the user to an organisation, on the server and on this device. */
export const SelectDefaultOrg = action('切换中...', async (StoreID: number) => {
  await Post('/api/Store/SwitchAccountCurrentStore', {
    OrgID: StoreID,
    DeviceID: store.DeviceInfo.deviceId ?? '',
  })
  workIn(StoreID)
  resume(currentUserKey())
  return true
})

/** Asks the servers in which organisation the user works now. Throws if they refuse. */
async function readOrg(options?: RequestOptions) {
  const account = (await readLogin(options))?.AccountInfo
  // The user may have left others, for which no task must wait any more. Nothing changes while they work
  // elsewhere, as each change sends pending releases again, and these ask here if they are refused.
  if (account && isWorkingIn(account.CurrentStoreID)) changeAccount({ OrgIDs: account.OrgIDs })
  return account?.CurrentStoreID
}

/** Whether the user works in another organisation by now, having switched on another phone. */
export async function hasSwitchedElsewhere() {
  const there = CheckShowOrg() && (await readOrg(noFeedback))
  return !!there && !isWorkingIn(there)
}

/** The question that is open, as the app may come to the front and submit something at the same time. */
let asking: Promise<boolean> | undefined

/**
 * Asks where to go on if the user has switched to `there` on another phone. Pages of this organisation stay
 * here until the user is back in it. Resolves to true if they switch back at once.
 */
async function askWhere(there: number) {
  const here = store.AccountInfo?.CurrentStoreID ?? there
  if (isSameId(here, there)) return true
  const buttons = [`切回【${ToOrgName(here)}】`, `转到【${ToOrgName(there)}】`]
  const choice = choose({
    title: '当前组织已切换',
    message: `您已在其他设备切换到【${ToOrgName(there)}】，本机打开的内容仍属于【${ToOrgName(here)}】`,
    buttons,
  })
  // The next taps are still meant for what was there before.
  blockTaps()
  const chosen = await choice
  if (chosen === buttons[0]) return SelectDefaultOrg(here)
  if (chosen === buttons[1]) {
    const before = currentUserKey()
    workIn(there)
    await interruptAt('/pages/Tabbar/Home', before)
    resume(currentUserKey())
  }
  return false
}

async function isHere(there?: number | null) {
  if (!there) return true
  asking ??= askWhere(there).finally(() => {
    asking = undefined
  })
  return asking
}

/**
 * Whether the user still works in the organisation that this phone shows: servers book everything in the one
 * that was chosen last, on whichever phone. Only asked where users can switch.
 */
export const staysInOrg = async () =>
  !CheckShowOrg() || !navigator.onLine || isHere(await waitForAnswer('请求中...', readOrg))

/** Checks the organisation whenever the app comes to the front. Returns a function that ends this. */
export function watchOrg() {
  const check = async () => {
    if (!document.hidden && CheckShowOrg()) isHere(await readOrg(noFeedback))
  }
  document.addEventListener('visibilitychange', check)
  return () => document.removeEventListener('visibilitychange', check)
}
