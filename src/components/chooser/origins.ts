import type { ListPath } from '../list/listQuery'

/** The menu entries under which the rows of a list are created. Screens write paths in different cases. */
const origins: { [P in Lowercase<ListPath>]?: string } = {
  '/api/product/products': '产品信息',
  '/api/product/productpackages': '产品信息-产品规格管理',
  '/api/produce/queryproduceworkmanships': '生产工艺',
  '/api/store/querycertificates': '登记证号',
  '/api/store/querystorestandardcodes': '产品规格码',
  '/api/store/querydelegationcompanys': '委托单位',
  '/api/storage/warehouses': '库房管理',
  '/api/produce/queryfactorys': '车间信息',
  '/api/produce/querypipelines': '产线信息',
  '/api/storage/suppliersincludetotalpurchase': '供应商管理',
  '/api/product/querydrivers': '承运人信息',
}

/** Returns what to do about an empty list, or an empty text if unknown. */
export function originHint(path: ListPath) {
  const origin = origins[path.toLowerCase() as Lowercase<ListPath>]
  return origin ? `请先在【${origin}】中新增` : ''
}
