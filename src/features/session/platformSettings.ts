import { everyRow } from '@/components/list/paging'
import { storage } from '@/platform/storage'
import { SetOrgs, SetPlatformConfig, store } from '@/store'
import { FileLogger } from '@/utils/device/FileLogger'
import { settingsIfTold } from '@/utils/QLib/settings'
import { Post } from '@/utils/servers/request'

const keys = [
  'EnableDealer',
  'ProductPackageShortName',
  'EnableStoreOrg',
  'StaffMultilevel',
  'DisablePublicSuppliers',
  'DisableProductScanModel',
  'DisableProductLogModel',
  'StorageLogCount',
  'PreCollection',
  'PreCollectionToTask',
  'CustomerPrepaidDeposit',
  'ProductOrderAudit',
  'ProductOrderAuditRule',
  'ProductOrderFinanceAudit',
]

const storageKey = () => `${store.StoreInfo?.StoreID}_PlatformConfig`

/** Restores the previous settings, which apply until the server answers. */
export const restorePlatformConfig = () => SetPlatformConfig(storage.get(storageKey()) ?? {})

export async function loadPlatformConfig() {
  const config = await settingsIfTold(keys)
  // Users who may not read them keep the previous settings, which a colleague may have read.
  if (!config) return
  FileLogger.tag('【首页】', '缓存企业配置信息', config)
  SetPlatformConfig(config)
  storage.set(storageKey(), config)
}

/** Loads all organisations, as records of every kind show their names. */
export async function loadOrgs() {
  const orgs = await everyRow((page) => Post('/api/store/QueryStoreOrgs', page))
  SetOrgs(orgs)
  return orgs
}
