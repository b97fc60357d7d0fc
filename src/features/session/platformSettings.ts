import { SetOrgs, SetPlatformConfig } from '@/store'
import { FileLogger } from '@/utils/device/FileLogger'
import { lastSettings, settingsIfKnown } from '@/utils/QLib/settings'
import { readAllRows } from '@/utils/servers/pages'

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

/** Whether `loadPlatformConfig` has ever succeeded. Forms load some of the settings, but never this one. */
export const isPlatformConfigKnown = () => !!lastSettings(['EnableStoreOrg'])

export async function loadPlatformConfig() {
  const { value: config } = await settingsIfKnown(keys)
  if (!config) return
  FileLogger.tag('【首页】', '缓存企业配置信息', config)
  SetPlatformConfig(config)
}

/** Loads all organisations, as records of every kind show their names. */
export async function loadOrgs() {
  const orgs = await readAllRows('/api/store/QueryStoreOrgs', { PageSize: 100 })
  SetOrgs(orgs)
  return orgs
}
