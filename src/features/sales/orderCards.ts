import { type Card, party } from '@/components/card'
import type { Fact } from '@/components/Facts.vue'
import type {
  OrderedItem,
  OrderPlan,
  OrderSale,
  ProductDemandBill,
  ProductDemandItem,
} from '@/records/orders'
import { costText, packageCountText, weighedGoods } from '@/utils/amounts/goodsText'
import { shownOrg } from '@/utils/organisations'
import { priceText } from '@/utils/QLib/money'
import { ShowDate } from '@/utils/QLib/text'
import { packageFacts } from './saleCards'

/** Who has ordered, and for which date. */
export const orderFacts = (order: ProductDemandBill): Record<string, Fact> => ({
  客户名称: party(order.Saler),
  订货日期: ShowDate(order.CreateTime),
  销售员: order.Principal,
  要货日期: ShowDate(order.DemandEndTime),
  联系人: order.Customer,
  联系电话: order.CustomerTel,
  联系地址: order.CustomerAddress,
})

/** A line of an order, as an auditor sees it. */
export const orderedGoods = (item: ProductDemandItem): Card => ({
  title: item.Name,
  state: packageCountText(item.DemandCount, item),
  facts: {
    ...packageFacts(item),
    单价: priceText(item.Price, item.PackageUnit),
    总价: costText(item.Price, item.DemandCount),
    外包装: item.PackageRemark || '--',
    备注信息: item.Remark || '--',
  },
})

/** Like `orderedGoods`, with how much was planned and sold since. */
export function orderProgressCard(item: ProductDemandItem): Card {
  const { facts, ...card } = orderedGoods(item)
  const 已排产 = weighedGoods(item.ProduceCount, item)
  const 已销售 = { text: weighedGoods(item.SaleCount, item), tone: 'action' as const }
  return { ...card, facts: { 已排产, 已销售, ...facts } }
}

export const planCard = (plan: OrderPlan): Card => ({
  title: plan.Name,
  state: weighedGoods(plan.ProduceCount, plan),
  facts: { ...packageFacts(plan), 生产批次: plan.BatchNo, 生产车间: plan.FactoryName },
})

export const saleCard = (sale: OrderSale): Card => ({
  title: sale.Name,
  state: packageCountText(sale.SaleCount, sale),
  facts: { ...packageFacts(sale), 销售单号: sale.BillNo },
})

/** For the list of all ordered goods. */
export const orderedItem = (item: OrderedItem): Card => ({
  title: item.Name,
  state: packageCountText(item.DemandCount, item),
  facts: {
    订货单号: item.BillNo,
    ...packageFacts(item),
    客户: party(item.Saler),
    联系人: item.Customer,
    下单日期: ShowDate(item.CreateTime),
    提货日期: ShowDate(item.DemandEndTime),
    单价: priceText(item.Price, item.PackageUnit),
    排产数量: packageCountText(item.ProduceCount, item),
    发货数量: packageCountText(item.SaleCount, item),
    客户地址: item.CustomerAddress,
    外包装: item.PackageRemark || '--',
    备注: item.Remark || '-',
    归属组织: shownOrg(item.StoreID),
  },
})
