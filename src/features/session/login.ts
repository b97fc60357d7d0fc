import { ref } from 'vue'
import { storage } from '@/platform/storage'
import type { AccountInfo, StoreInfo } from '@/records/account'
import { SetAccountInfo, SetStoreInfo, store } from '@/store'
import { readLogin } from '@/utils/account'
import { loadDeviceSettings } from '@/utils/device/deviceSettings'
import { FileLogger } from '@/utils/device/FileLogger'
import { hasUserDatabase, openUserDatabase } from '@/utils/device/userDatabase'
import { ServerFailure } from '@/utils/servers/request'

interface Login {
  StoreInfo: StoreInfo
  AccountInfo: AccountInfo
}

/** False while the app runs with the login stored on this device, which no server has confirmed yet. */
export const isLoginConfirmed = ref(true)

/** Returns the last login. Undefined if a server has refused it since. */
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
      throw new ServerFailure({ ResCode: -1, ResDesc, ResData: null })
    }
    FileLogger.tag('【登录】', event, login)
    storage.set('StoreInfo', login.StoreInfo)
    storage.set('AccountInfo', login.AccountInfo)
    signIn(login)
    isLoginConfirmed.value = true
  } catch (failure) {
    const isRefused = failure instanceof ServerFailure && !failure.isUnanswered
    if (isRefused && AuthToken === store.AuthToken) removeStoredLogin()
    throw failure
  }
}

function signIn(login: Login) {
  SetStoreInfo(login.StoreInfo)
  SetAccountInfo(login.AccountInfo)
  loadDeviceSettings()
  openUserDatabase(login.AccountInfo)
}
