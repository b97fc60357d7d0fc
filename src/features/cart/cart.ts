import type { StoredPackage } from '@/records/productStock'
import { ToPackageName } from '@/utils/packageNames'
import { priceText } from '@/utils/QLib/money'
import { withBrand } from '@/utils/QLib/text'
import type { RecordLine } from '@/utils/recordLines'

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

/** What two submissions, or two people, have to do with in a cart. */
export const cartRules = {
  lines: {
    cart: ({ goods, count, price, packing }: CartLine): RecordLine => ({
      about: `${nameOf(goods)} ${ToPackageName(goods.ProductPackageName)}`,
      sent: [count, price, packing],
      text: [
        `${count}${goods.PackageUnit}`,
        priceText(price ?? 0, goods.PackageUnit),
        packing !== goods.PackageUnit && packing,
      ]
        .filter(Boolean)
        .join(' '),
    }),
  },
}
