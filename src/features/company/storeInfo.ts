import { storage } from '@/platform/storage'
import type { StoreInfo } from '@/records/account'
import { SetStoreInfo } from '@/store'

/** Makes this the company's record on the device. */
export function keepStoreInfo(info: StoreInfo) {
  SetStoreInfo(info)
  storage.set('StoreInfo', info)
}

/** The files of a field. The servers name a picture of their own where there is none. */
export const filesOf = (addresses: string) =>
  addresses
    .split(',')
    .filter((address) => address && address !== '/img/nopic2.png')
    .join(',')
