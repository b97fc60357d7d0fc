import type { StoredPackage } from '@/records/productStock'

/** Goods that the user has chosen, before they are on a bill. */
export interface CartLine<Goods = StoredPackage> {
  goods: Goods
  /** In packages, above 0. */
  count: number
  price: number
}
