import { worldState } from '../world'

/** What people can order codes as; each is switched on by itself. */
const codeTitles = {
  CodeTypeNomal: '通用追溯码',
  CodeTypeNomalLevel: '通用级别码',
  CodeTypeNomalLevel2: '三联标签码',
  CodeTypeNomalPreLevel: '通用套标码',
  CodeTypeProduct: '产品追溯码',
  CodeTypeProductLevel: '产品级别码',
  CodeTypeProductLevel2: '产品大袋码',
  CodeTypeProductLevel1: '产品小袋码',
  CodeTypeProductPreLevel: '预先关联码',
}

export const settingTitles: Record<string, string | undefined> = codeTitles

/** Company settings by their key; "1" means on. A key that is missing was never set. */
export const settings = worldState<Record<string, string>>('settings', () => ({
  EnableDealer: '1',
  ProductPackageShortName: '0',
  EnableStoreOrg: '0',
  StaffMultilevel: '0',
  DisablePublicSuppliers: '0',
  DisableProductScanModel: '0',
  DisableProductLogModel: '0',
  // Off, dealers' stock is nobody's business but their own.
  ShowDealerStorages: '1',
  StorageLogCount: '1',
  // Before every name by which a dealer logs in.
  DealerAccountPre: 'HX',
  // Customers who order by themselves see the products that are allowed to them, at their price.
  CustomerProductLimit: '1',
  CustomSalePrice: '1',
  // Bags are sold by the codes of their packs, also those that a finished task has made.
  PreCollection: '1',
  PreCollectionToTask: '1',
  CustomerPrepaidDeposit: '0',
  ProductOrderAudit: '0',
  ProductOrderAuditRule: '',
  ProductOrderFinanceAudit: '0',
  SkipLevelDelivery: '0',
  // Sales are settled when their goods leave; "1": when their order is audited.
  SaleSettlementOpportunity: '0',
  // Return requests name the person of the finance department who audits them.
  ProductRevokeAudit: '1',
  // Returns are settled when their goods come into stock; "1": when their request is audited.
  ProductRevokeSettlementOpportunity: '0',
  // Whatever is paid comes from a money account, or goes there.
  EnableStoreAccount: '1',
  // On, a sale may take more from a batch than was booked in.
  ProductSaleAutoInventory: '0',
  // On, every task names the device that is to scan it.
  CodeCollectOutTaskSyncModel: '0',
  PwdSecurityLevel: '1',
  // Off, batches that quality control has locked may leave.
  QualityLock: '1',
  OutRealTimeCheck: '0',
  // Tags that every product and every material carries.
  ProductTags: '执行标准,储存条件',
  StorageTags: '产地,供货周期',
  MaterielMultiLevel: '1',
  UseStoreStandardCode: '1',
  CustomCreateCode: '1',
  CodeToCreatePlan: '1',
  BatchStartStopChange: '1',
  ...Object.fromEntries(Object.keys(codeTitles).map((key) => [key, '1'])),
}))
