import type { ListPath } from '../list/listQuery'

/** The menu entries under which the rows of a list are created. */
const origins: { [P in ListPath]?: string } = {
  '/api/Product/Products': '产品信息',
  '/api/Product/ProductPackages': '产品信息',
  '/api/produce/QueryProduceWorkmanships': '生产工艺',
  '/api/store/QueryCertificates': '登记证号',
  '/api/store/QueryStoreStandardCodes': '产品规格码',
  '/api/store/QueryDelegationCompanys': '委托单位',
  '/api/storage/Warehouses': '库房管理',
  '/api/Storage/Warehouses': '库房管理',
  '/api/produce/QueryFactorys': '车间信息',
  '/api/produce/QueryPipelines': '产线信息',
  '/api/produce/QueryProducePlans': '创建生产任务',
  '/api/Storage/SuppliersIncludeTotalPurchase': '供应商管理',
  '/api/product/QueryProductDemandBills': '登记订货单',
  '/api/Bill/ProductStorageSaleBills': '登记发货单',
  '/api/product/QueryDrivers': '承运人信息',
}

/** Returns what to do about an empty list, or an empty text if unknown. */
export const originHint = (path: ListPath) =>
  origins[path] ? `请先在【${origins[path]}】中新增` : ''
