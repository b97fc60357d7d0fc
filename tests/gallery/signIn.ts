import { LoadMenuActions } from '@/features/start/menus'
import { loadOrgs, loadPlatformConfig } from '@/features/start/platformSettings'
import { SetAccountInfo, SetServerHost, SetStoreInfo, SetToken } from '@/store'
import { Post } from '@/utils/request'
import { openUserDatabase } from '@/utils/userDatabase'

/** As the demo user, without the login page. */
export async function signIn() {
  const device = { DeviceID: 'gallery', DeviceName: 'gallery' }
  const { Token, TSHost } = await Post(
    '/api/StoreAccount/login',
    { AccountName: 'demo', AccountPwd: 'demo', ...device },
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
