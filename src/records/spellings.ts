/**
 * Some operations go by two spellings, and a server may know each for its own callers only: every screen keeps
 * to the one that is in use there. Here stand the second ones, with those under which they are declared.
 */
export interface Spellings {
  '/api/Produce/QueryFactorys': '/api/produce/QueryFactorys'
  '/api/Produce/QueryPipelines': '/api/produce/QueryPipelines'
  '/api/Product/QueryProductDemandBillAndWaitSaleItemsByBillNo': '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo'
  '/api/product/QueryProductStoragesGroupByPackage': '/api/Product/QueryProductStoragesGroupByPackage'
  '/api/product/QuerySalers': '/api/Product/QuerySalers'
  '/api/product/SingleProductPackageByID': '/api/Product/SingleProductPackageByID'
  '/api/storage/StorageItemTypes': '/api/Storage/StorageItemTypes'
  '/api/storage/Warehouses': '/api/Storage/Warehouses'
  '/api/Store/QueryCertificates': '/api/store/QueryCertificates'
  '/api/Store/QueryStoreStandardCodes': '/api/store/QueryStoreStandardCodes'
  '/api/store/StoreSettingObjByKeys': '/api/Store/StoreSettingObjByKeys'
}
