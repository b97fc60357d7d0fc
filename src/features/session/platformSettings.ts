import { storage } from '@/platform/storage'
import type { Org } from '@/records/account'
import { SetOrgs, SetPlatformConfig, store } from '@/store'
import { FileLogger } from '@/utils/device/FileLogger'
import { GetSysConfigValues } from '@/utils/QLib/settings'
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
  const config = await GetSysConfigValues(keys)
  FileLogger.tag('【首页】', '缓存企业配置信息', config)
  SetPlatformConfig(config)
  storage.set(storageKey(), config)
  return config
}

/** Loads all organisations, as records of every kind show their names. */
export async function loadOrgs() {
  const orgs: Org[] = []
  for (let PageNum = 1; ; PageNum++) {
    const page = await Post('/api/store/QueryStoreOrgs', { PageNum, PageSize: 100 })
    orgs.push(...page.ArrayData)
    if (page.ArrayData.length === 0 || orgs.length >= page.TotalCount) break
  }
  SetOrgs(orgs)
  return orgs
}
