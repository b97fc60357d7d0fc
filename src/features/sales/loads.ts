import type { TransportableItem, TransportItem } from '@/records/transports'
import { $c } from '@/utils/amounts/exact'
import { weighedGoods } from '@/utils/amounts/goodsText'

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

export const leftText = (item: TransportableItem) => weighedGoods(leftOf(item), item)

export const loadedItem = ({ item, Count = 0, Remark }: Load): TransportItem => {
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
    Count,
    Remark,
  }
}
