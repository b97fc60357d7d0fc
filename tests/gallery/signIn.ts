import { LoadMenuActions } from '@/features/menus/userMenus'
import { loadOrgs, loadPlatformConfig } from '@/features/session/platformSettings'
import { SetAccountInfo, SetServerHost, SetStoreInfo, SetToken } from '@/store'
import { openUserDatabase } from '@/utils/device/userDatabase'
import { Post } from '@/utils/servers/request'

/** Signs in without the login page, with the account in the address or else as the demo user. */
export async function signIn() {
  const AccountName = new URLSearchParams(location.search).get('account') ?? 'demo'
  const device = { DeviceID: 'gallery', DeviceName: 'gallery' }
  const { Token, TSHost } = await Post(
    '/api/StoreAccount/login',
    { AccountName, AccountPwd: 'demo', ...device },
    { custom: { auth: true } },
  )
  SetToken(Token)
  SetServerHost(TSHost)
  const { StoreInfo, AccountInfo } = await Post('/api/store/StoreAndAccountInfo', {
    DeviceBrand: '',
    DeviceModel: '',
  })
  SetStoreInfo(StoreInfo)
  SetAccountInfo(AccountInfo)
  await Promise.all([loadPlatformConfig(), loadOrgs()])
  await LoadMenuActions()
  openUserDatabase(AccountInfo)
}
