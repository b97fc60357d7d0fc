import type { StoredPackage } from '@/records/productStock'
import { $c } from '@/utils/exact'

/** Goods that the user has chosen, before they are on a bill. */
export interface CartLine<Goods = StoredPackage> {
  goods: Goods
  /** In packages, above 0. */
  count: number
  price: number
}

type Priced = Pick<CartLine, 'count' | 'price'>

export const amountOf = ({ count, price }: Priced) => $c(price).multiply(count).value

export const totalOf = (lines: Priced[]) =>
  lines.reduce((sum, line) => sum.add(amountOf(line)), $c(0)).value
