import { type CartLine, goodsItem, type OfferedGoods, storedGoods } from '@/features/cart/cart'
import type { NewDemandItem, ProductDemandItem } from '@/records/orders'

export type OrderLine = CartLine<OfferedGoods>

export const storedLine = (item: ProductDemandItem): OrderLine => ({
  goods: storedGoods(item),
  count: item.DemandCount,
  price: item.Price,
  packing: item.PackageRemark,
})

export const orderItem = (line: OrderLine): NewDemandItem => ({
  ...goodsItem(line),
  DemandCount: line.count,
  Price: line.price ?? 0,
})
