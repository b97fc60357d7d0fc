import { readAllRows } from '@/components/list/paging'
import { SetOrgs, SetPlatformConfig } from '@/store'
import { FileLogger } from '@/utils/device/FileLogger'
import { lastSettings, settingsIfKnown } from '@/utils/QLib/settings'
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

/** Restores the previous settings, which apply until the server answers. */
export const restorePlatformConfig = () => SetPlatformConfig(lastSettings(keys) ?? {})

export async function loadPlatformConfig() {
  const config = await settingsIfKnown(keys)
  if (!config) return
  FileLogger.tag('【首页】', '缓存企业配置信息', config)
  SetPlatformConfig(config)
}

/** Loads all organisations, as records of every kind show their names. */
export async function loadOrgs() {
  const orgs = await readAllRows((page) => Post('/api/store/QueryStoreOrgs', page))
  SetOrgs(orgs)
  return orgs
}
