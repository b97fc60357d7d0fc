import { receivePushMessages } from '@/features/home/pushMessages'
import { loadAuthHost } from '@/features/session/authHost'
import { startWaitingPackageIfNamed } from '@/features/updates/waitingPackage'
import { readDevice } from '@/platform/device'
import { storage } from '@/platform/storage'
import type { AccountInfo, Menu, StoreInfo } from '@/records/account'
import {
  SetAccountInfo,
  SetAppActions,
  SetDeviceInfo,
  SetServerHost,
  SetStoreInfo,
  SetToken,
} from '@/store'
import { loadDeviceSettings } from '@/utils/device/deviceSettings'

/** Reads the device and restores the login. Runs once per start, before the first page. */
export async function launch() {
  await storage.open()
  loadAuthHost()
  await startWaitingPackageIfNamed()
  SetDeviceInfo(await readDevice())
  const token = storage.get<string>('AuthToken')
  if (token) {
    SetToken(token)
    SetServerHost(storage.get<string>('ServerHost') ?? '')
    SetAccountInfo(storage.get<AccountInfo>('AccountInfo') ?? null)
    SetAppActions(storage.get<Menu[]>('AppActions') ?? [])
    SetStoreInfo(storage.get<StoreInfo>('StoreInfo') ?? null)
  }
  loadDeviceSettings()
  receivePushMessages()
  document.addEventListener('visibilitychange', () =>
    console.info(document.hidden ? 'In the background' : 'In the foreground'),
  )
}
