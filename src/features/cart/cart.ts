import type { StoredPackage } from '@/records/productStock'
import { withBrand } from '@/utils/QLib/text'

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
