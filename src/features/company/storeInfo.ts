import { storage } from '@/platform/storage'
import type { StoreInfo } from '@/records/account'
import { SetStoreInfo } from '@/store'

export function keepStoreInfo(info: StoreInfo) {
  SetStoreInfo(info)
  storage.set('StoreInfo', info)
}

/** Returns the files of a field, without the servers' placeholder for missing pictures. */
export const filesOf = (addresses: string) =>
  addresses
    .split(',')
    .filter((address) => address && address !== '/img/nopic2.png')
    .join(',')
