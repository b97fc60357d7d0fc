import { storage } from '@/platform/storage'
import type { AccountInfo, Org } from '@/records/account'
import { type Id, isSameId } from '@/records/ids'
import { blockTaps, choose, interruptAt, parkedUsers, resume, tell } from '@/screen'
import { currentUserKey, store } from '@/store'
import { changeAccount, readLogin } from './account'
import { action } from './forms/action'
import { CheckShowOrg, mayWorkIn, orgsEnabled, ToOrgName } from './organisations'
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

/** Notes where the user may work. */
const changeOrgs = ({ IsSuper, OrgIDs }: AccountInfo) => changeAccount({ IsSuper, OrgIDs })

/** Asks the servers who is signed in, and in which organisation they work now. Throws if they refuse. */
async function readAccount(options?: RequestOptions) {
  const account = (await readLogin(options))?.AccountInfo
  // No task must wait any more for organisations that the user has left. Note this only while they work here:
  // each change sends pending releases again, which ask the same again if they are refused.
  if (account && isWorkingIn(account.CurrentStoreID)) changeOrgs(account)
  return account
}

/** Whether the user has switched to another organisation on another phone, or has been moved there. */
export async function hasSwitchedElsewhere() {
  const there = orgsEnabled() && (await readAccount(noFeedback))?.CurrentStoreID
  return !!there && !isWorkingIn(there)
}

/** The question that is open, as the app may come to the front and submit something at the same time. */
let asking: Promise<boolean> | undefined

/**
 * Asks where to go on if the user works in another organisation by now: they have switched on another phone, or
 * have been moved. What they have typed stays here until they are back, but comes along if they can't return.
 * Resolves to true if they switch back at once.
 */
async function askWhere(account: AccountInfo, there: number) {
  const here = store.AccountInfo?.CurrentStoreID ?? there
  if (isSameId(here, there)) return true
  const [old, now] = [here, there].map((id) => `【${ToOrgName(id)}】`)
  const mayReturn = mayWorkIn(here, account)
  const choice = choose({
    title: '当前组织已切换',
    message: mayReturn
      ? `您已在其他设备切换到${now}，本机打开的内容仍属于${old}`
      : `您已不属于${old}，已填写和扫码的内容会保留`,
    buttons: [...(mayReturn ? [`切回${old}`] : []), `转到${now}`],
  })
  // The next taps are still meant for what was there before.
  blockTaps()
  const chosen = await choice
  if (chosen === `切回${old}`) return SelectDefaultOrg(here)
  if (chosen) {
    const before = currentUserKey()
    changeOrgs(account)
    workIn(there)
    await interruptAt('/pages/Tabbar/Home', before)
    resume(currentUserKey())
  }
  return false
}

/** Brings back what was typed in organisations to which the user can't return, as nobody would see it again. */
export function resumeFromLeftOrgs() {
  const left = parkedUsers().filter((user) => {
    const org = user.split('_').pop()
    return user === currentUserKey(org) && !mayWorkIn(org)
  })
  if (left.filter(resume).length > 0)
    tell({ title: '请核对未提交的内容', message: '您已不属于填写时的组织，提交后将登记到当前组织' })
}

async function isHere(account?: AccountInfo | null) {
  if (!account?.CurrentStoreID) return true
  asking ??= askWhere(account, account.CurrentStoreID).finally(() => {
    asking = undefined
  })
  return asking
}

/**
 * Whether the user still works in the organisation that this phone shows: servers book everything in the one
 * that was chosen last, on whichever phone. Only asked where users can switch.
 */
export const staysInOrg = async () =>
  !CheckShowOrg() || !navigator.onLine || isHere(await waitForAnswer('请求中...', readAccount))

/** Checks the organisation whenever the app comes to the front. Returns a function that ends this. */
export function watchOrg() {
  const check = async () => {
    if (!document.hidden && orgsEnabled()) isHere(await readAccount(noFeedback))
  }
  document.addEventListener('visibilitychange', check)
  return () => document.removeEventListener('visibilitychange', check)
}
