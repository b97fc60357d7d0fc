import { SetOrgs, SetPlatformConfig } from '@/store'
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

export async function loadPlatformConfig() {
  const config = await GetSysConfigValues(keys)
  FileLogger.tag('【首页】', '缓存企业配置信息', config)
  SetPlatformConfig(config)
  return config
}

export async function loadOrgs() {
  const { ArrayData } = await Post('/api/store/QueryStoreOrgs', { PageSize: 100 })
  SetOrgs(ArrayData)
  return ArrayData
}
