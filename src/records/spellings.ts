/**
 * Some operations have two spellings, and a server may accept each only from certain callers, so every screen
 * keeps to the one in use there. Maps the second spelling to the declared one.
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
