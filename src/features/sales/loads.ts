import type { TransportableItem, TransportItem } from '@/records/transports'
import { $c } from '@/utils/amounts/exact'
import { weighedGoods } from '@/utils/amounts/goodsText'
import { inUnits } from '@/utils/amounts/quantity'

/** A line of a sale, and how much of it a transport takes. */
export interface Load {
  /** Identifies the goods, whose position changes once others are fully loaded. */
  key: string
  item: TransportableItem
  /** Missing if it has to be typed again. */
  Count?: number
  Remark: string
}

export const leftOf = ({ SaleCount, TransportedCount }: TransportableItem) =>
  $c(SaleCount).subtract(TransportedCount).value

/** Returns how much is loaded. A count that looks like all that is left means exactly that. */
export const loadedCount = ({ item, Count = 0 }: Load) => inUnits(Count, { size: 1 }, leftOf(item))

export const leftText = (item: TransportableItem) => weighedGoods(leftOf(item), item)

export function loadedItem(load: Load): TransportItem {
  const { item, Remark } = load
  const { ProductID, ProductPackageID, Name, Brand, ProductPackageName } = item
  const { PackageUnit, PackageWeight, LiteWeightUnit } = item
  return {
    ProductID,
    ProductPackageID,
    Name,
    Brand,
    ProductPackageName,
    PackageUnit,
    PackageWeight,
    LiteWeightUnit,
    Count: loadedCount(load),
    Remark,
  }
}
