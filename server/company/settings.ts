import { worldState } from '../world'

/** Kinds of codes that can be ordered. Each has its own switch. */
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

/** Company settings by key. "1" means on. Missing keys were never set. */
export const settings = worldState<Record<string, string>>('settings', () => ({
  EnableDealer: '1',
  ProductPackageShortName: '0',
  EnableStoreOrg: '0',
  StaffMultilevel: '0',
  DisablePublicSuppliers: '0',
  DisableProductScanModel: '0',
  DisableProductLogModel: '0',
  // If on, the company sees the stock of its dealers.
  ShowDealerStorages: '1',
  StorageLogCount: '1',
  // Prefix of the login names of dealers.
  DealerAccountPre: 'HX',
  // Customers who place orders themselves see only their allowed products, at their own prices.
  CustomerProductLimit: '1',
  CustomSalePrice: '1',
  // Bags can be sold by the codes of their packs, including bags produced by a finished plan.
  PreCollection: '1',
  PreCollectionToTask: '1',
  CustomerPrepaidDeposit: '0',
  ProductOrderAudit: '0',
  ProductOrderAuditRule: '',
  ProductOrderFinanceAudit: '0',
  SkipLevelDelivery: '0',
  // "0" settles sales when the goods leave, "1" when the order is audited.
  SaleSettlementOpportunity: '0',
  // Return requests must name the person in finance who audits them.
  ProductRevokeAudit: '1',
  // "0" settles returns when the goods enter stock, "1" when the request is audited.
  ProductRevokeSettlementOpportunity: '0',
  // Every payment is made from or into an account of the company.
  EnableStoreAccount: '1',
  // If on, a sale may take more from a batch than is in stock.
  ProductSaleAutoInventory: '0',
  // If on, every task must name the device that scans its goods.
  CodeCollectOutTaskSyncModel: '0',
  PwdSecurityLevel: '1',
  // If off, batches locked by quality control can be shipped.
  QualityLock: '1',
  OutRealTimeCheck: '0',
  // Names of the tags that all products and all materials have.
  ProductTags: '执行标准,储存条件',
  StorageTags: '产地,供货周期',
  MaterielMultiLevel: '1',
  UseStoreStandardCode: '1',
  CustomCreateCode: '1',
  CodeToCreatePlan: '1',
  BatchStartStopChange: '1',
  ...Object.fromEntries(Object.keys(codeTitles).map((key) => [key, '1'])),
}))
