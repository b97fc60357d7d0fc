import { storage } from '@/platform/storage'
import { SetOrgs, SetPlatformConfig, store } from '@/store'
import { FileLogger } from '@/utils/FileLogger'
import { GetSysConfigValues } from '@/utils/QLib/settings'
import { Post } from '@/utils/request'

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

/** Those of the last time hold until the server answers. */
export const restorePlatformConfig = () => SetPlatformConfig(storage.get(storageKey()) ?? {})

export async function loadPlatformConfig() {
  const config = await GetSysConfigValues(keys)
  FileLogger.tag('【首页】', '缓存企业配置信息', config)
  SetPlatformConfig(config)
  storage.set(storageKey(), config)
  return config
}

export async function loadOrgs() {
  const { ArrayData } = await Post('/api/store/QueryStoreOrgs', { PageSize: 100 })
  SetOrgs(ArrayData)
  return ArrayData
}
