import type { StoredPackage } from '@/records/productStock'
import { withBrand } from '@/utils/QLib/text'

/** What can be chosen, from the catalogue or as a bill has kept it. */
export interface OfferedGoods extends StoredPackage {
  /** Of a smallest unit. */
  LiteWeight: number
  Price?: number
}

/** Goods that the user has chosen, before they are on a bill. */
export interface CartLine<Goods = StoredPackage> {
  goods: Goods
  /** In packages, above 0. */
  count: number
  /** Missing until it is known. */
  price?: number
  /** The outer packing. */
  packing: string
}

export const nameOf = ({ Brand, Name }: StoredPackage) => withBrand(Brand, Name)

/** A line whose price nobody has given. */
export const unpriced = (cart: CartLine[]) => cart.find(({ price }) => price === undefined)

/** A stored line names its weights otherwise than the catalogue. */
export const storedGoods = <Item extends StoredPackage & { Weight: number; WeightUnit: string }>(
  item: Item,
) => ({
  ...item,
  LiteWeight: item.Weight,
  LiteWeightUnit: item.LiteWeightUnit || item.WeightUnit,
})

/** What every bill says of a line beside its count and price. */
export const goodsItem = ({ goods, packing }: CartLine<OfferedGoods>) => ({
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
  PackageRemark: packing,
})
