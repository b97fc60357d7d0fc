import { ref } from 'vue'
import { storage } from '@/platform/storage'
import { REFUSED } from '@/records'
import type { AccountInfo, StoreInfo } from '@/records/account'
import { SetAccountInfo, SetStoreInfo, store } from '@/store'
import { readLogin } from '@/utils/account'
import { loadDeviceSettings } from '@/utils/device/deviceSettings'
import { FileLogger } from '@/utils/device/FileLogger'
import { hasUserDatabase, openUserDatabase } from '@/utils/device/userDatabase'
import { mayWorkIn } from '@/utils/organisations'
import { ServerFailure } from '@/utils/servers/request'

interface Login {
  StoreInfo: StoreInfo
  AccountInfo: AccountInfo
}

/** False while the app runs with the login stored on this device, which no server has confirmed yet. */
export const isLoginConfirmed = ref(true)

/** Returns the last login. Undefined if it has expired since. */
export function storedLogin(): Login | undefined {
  const company = storage.get<StoreInfo>('StoreInfo')
  const account = storage.get<AccountInfo>('AccountInfo')
  if (!store.AuthToken || !company || !account || !hasUserDatabase(account)) return
  return { StoreInfo: company, AccountInfo: account }
}

function removeStoredLogin() {
  storage.remove('StoreInfo')
  storage.remove('AccountInfo')
}

/** Lets the user work with the data on this device until a server can be reached. */
export function workOffline(login: Login) {
  signIn(login)
  isLoginConfirmed.value = false
}

/** Returns why a login couldn't be confirmed. */
export const loginProblem = (failure?: unknown) =>
  failure instanceof ServerFailure && failure.isRefusal ? failure.reason : '无法连接服务器'

/** Asks the server who is signed in. The caller reports a failure. */
export async function confirmLogin(event: string) {
  const { AuthToken } = store
  try {
    const login = await readLogin({
      custom: { hideToast: true, noVibration: !isLoginConfirmed.value },
    })
    // An account may lack a company or a person.
    if (!login?.StoreInfo || !login.AccountInfo || !hasUserDatabase(login.AccountInfo)) {
      const ResDesc = '账号信息不完整，请联系企业管理员'
      throw new ServerFailure({ ResCode: REFUSED, ResDesc, ResData: null })
    }
    FileLogger.tag('【登录】', event, login)
    const confirmed = { ...login, AccountInfo: inShownOrg(login.AccountInfo) }
    storage.set('StoreInfo', confirmed.StoreInfo)
    storage.set('AccountInfo', confirmed.AccountInfo)
    signIn(confirmed)
    isLoginConfirmed.value = true
  } catch (failure) {
    // Busy servers refuse valid logins, too.
    const isExpired = failure instanceof ServerFailure && failure.isLoginExpired
    if (isExpired && AuthToken === store.AuthToken) removeStoredLogin()
    throw failure
  }
}

/**
 * Keeps the organisation in which the user has worked without a connection, as their input belongs there. If
 * they have switched on another phone meanwhile, they are asked before they submit anything.
 */
function inShownOrg(account: AccountInfo): AccountInfo {
  if (isLoginConfirmed.value || !store.AccountInfo) return account
  const { CurrentStoreID, CurrentOrgName } = store.AccountInfo
  // The user may not work there any more.
  return mayWorkIn(CurrentStoreID, account)
    ? { ...account, CurrentStoreID, CurrentOrgName }
    : account
}

function signIn(login: Login) {
  SetStoreInfo(login.StoreInfo)
  SetAccountInfo(login.AccountInfo)
  loadDeviceSettings()
  openUserDatabase(login.AccountInfo)
}
