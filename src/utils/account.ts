import { storage } from '@/platform/storage'
import type { AccountInfo } from '@/records/account'
import { SetAccountInfo, store } from '@/store'
import { Post, type RequestOptions } from './servers/request'

/** Asks the server who is signed in. */
export function readLogin(options?: RequestOptions) {
  const { brand = '', model = '' } = store.DeviceInfo
  const device = { DeviceBrand: brand, DeviceModel: model }
  return Post('/api/store/StoreAndAccountInfo', device, options)
}

/** Updates the account on this device after a change, without asking the server again. */
export function changeAccount(change: Partial<AccountInfo>) {
  if (!store.AccountInfo) return
  const account = { ...store.AccountInfo, ...change }
  SetAccountInfo(account)
  storage.set('AccountInfo', account)
}

/**
 * Proposes a login name: the first mobile number in a record. Old ones may contain spaces, dashes, +86 or several
 * numbers.
 */
export function accountFor(phone: string): string {
  const mobile = /(?:^|\D)(?:86)?[\s-]*(1[3-9](?:[\s-]*\d){9})/.exec(phone)?.[1]
  return mobile?.replace(/\D/g, '') ?? String(phone).replace(/\s/g, '')
}
