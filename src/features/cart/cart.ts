import { totalOf } from '@/features/bill/lines'
import type { StoredPackage } from '@/records/productStock'
import { ToPackageName } from '@/utils/amounts/packageNames'
import type { Check } from '@/utils/forms/checks'
import type { RecordLine } from '@/utils/forms/recordLines'
import { moneyText, priceText } from '@/utils/QLib/money'
import { withBrand } from '@/utils/QLib/text'

/** Goods that can be chosen, from the catalogue or from a stored bill. */
export interface OfferedGoods extends StoredPackage {
  /** Weight of a smallest unit. */
  LiteWeight: number
  Price?: number
}

/** Goods that the user has put into the cart. */
export interface CartLine<Goods = StoredPackage> {
  goods: Goods
  /** In packages, above 0. */
  count: number
  /** Missing until known. */
  price?: number
  /** The outer packing. */
  packing: string
}

export const nameOf = ({ Brand, Name }: StoredPackage) => withBrand(Brand, Name)

/** Requires a price for each line. For the `checks` of a form. */
export const priceChecks = (cart: CartLine[], priceWord: string): Check[] =>
  cart.map(({ goods, price }, i) => [
    price !== undefined,
    `请填写【${goods.Name}】的${priceWord}`,
    i,
  ])

/** Describes a cart, so that users can find its bill in a list without sums. */
export const cartText = (cart: CartLine[]) =>
  [
    moneyText(totalOf(cart)),
    cart.map(({ goods, count }) => `${goods.Name} ${count}${goods.PackageUnit}`).join('，'),
  ].join(' ')

/** Converts goods of a stored line, whose weight fields have other names than those of the catalogue. */
export const storedGoods = <Item extends StoredPackage & { Weight: number; WeightUnit: string }>(
  item: Item,
) => ({
  ...item,
  LiteWeight: item.Weight,
  LiteWeightUnit: item.LiteWeightUnit || item.WeightUnit,
})

/** Returns what all bills send of a line besides its count and price. */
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

/** Describes the lines of a cart for forms, which detect repeated submissions and changes by colleagues. */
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
