import { worldState } from '../world'

/** Company settings by their key; "1" means on. A key that is missing was never set. */
export const settings = worldState<Record<string, string>>('settings', () => ({
  EnableDealer: '1',
  ProductPackageShortName: '0',
  EnableStoreOrg: '0',
  StaffMultilevel: '0',
  DisablePublicSuppliers: '0',
  DisableProductScanModel: '0',
  DisableProductLogModel: '0',
  StorageLogCount: '1',
  PreCollection: '0',
  PreCollectionToTask: '0',
  CustomerPrepaidDeposit: '0',
  ProductOrderAudit: '0',
  ProductOrderAuditRule: '0',
  ProductOrderFinanceAudit: '0',
  SkipLevelDelivery: '0',
  PwdSecurityLevel: '1',
  // Off, batches that quality control has locked may leave.
  QualityLock: '1',
  OutRealTimeCheck: '0',
  // Tags that every product and every material carries.
  ProductTags: '执行标准,储存条件',
  StorageTags: '产地,供货周期',
  MaterielMultiLevel: '1',
  UseStoreStandardCode: '1',
}))
