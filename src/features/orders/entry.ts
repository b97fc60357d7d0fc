import type { CartLine } from '@/features/cart/cart'
import type { NewDemandItem, ProductDemandItem } from '@/records/orders'
import type { StoredPackage } from '@/records/productStock'

/** What can be ordered, from the catalogue or as an order has kept it. */
export interface OrderedGoods extends StoredPackage {
  /** Of a smallest unit. */
  LiteWeight: number
  Price?: number
}

export type OrderLine = CartLine<OrderedGoods>

/** A stored line names its weights otherwise than the catalogue. */
export const storedLine = (item: ProductDemandItem): OrderLine => ({
  goods: {
    ...item,
    LiteWeight: item.Weight,
    LiteWeightUnit: item.LiteWeightUnit || item.WeightUnit,
  },
  count: item.DemandCount,
  price: item.Price,
  packing: item.PackageRemark,
})

export const orderItem = ({ goods, count, price = 0, packing }: OrderLine): NewDemandItem => ({
  ProductID: goods.ProductID,
  Name: goods.Name,
  Brand: goods.Brand,
  Type: goods.Type,
  Weight: goods.LiteWeight,
  WeightUnit: goods.LiteWeightUnit,
  LiteWeightUnit: goods.LiteWeightUnit,
  PackageWeight: goods.PackageWeight,
  PackageUnit: goods.PackageUnit,
  ProductPackageName: goods.ProductPackageName,
  ProductPackageID: goods.ProductPackageID,
  DemandCount: count,
  Price: price,
  PackageRemark: packing,
})
