import { measureOfGoods } from '@/features/stock/goods'
import type { StoredPackage } from '@/records/productStock'
import { ToPackageName } from '@/utils/amounts/packageNames'
import type { BillLine } from './lines'

/** Returns a new line for some goods, without count and price. */
export const goodsLine = <Row extends StoredPackage>(row: Row): BillLine<Row> => ({
  // A bill may have several lines of one product, in different packages.
  ID: `${row.ProductID} ${row.ProductPackageID}`,
  row,
  name: row.Name,
  packing: [row.Brand !== '-' && row.Brand, ToPackageName(row.ProductPackageName)]
    .filter(Boolean)
    .join('\u00a0\u00a0'),
  measure: measureOfGoods(row),
  remark: '',
})

/** Returns the product and package of a line, as bills send them. */
export const sentPackage = (
  row: StoredPackage & { WeightUnit: string; PackageRemark: string },
) => ({
  ProductID: row.ProductID,
  ProductPackageID: row.ProductPackageID,
  Name: row.Name,
  Brand: row.Brand,
  Type: row.Type,
  ProductPackageName: row.ProductPackageName,
  PackageUnit: row.PackageUnit,
  PackageWeight: row.PackageWeight,
  WeightUnit: row.WeightUnit,
  LiteWeightUnit: row.WeightUnit,
  PackageRemark: row.PackageRemark,
})
