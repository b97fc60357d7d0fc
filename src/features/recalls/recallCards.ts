import { type Card, party } from '@/components/card'
import type { Toned } from '@/components/Facts.vue'
import { goodsFacts } from '@/features/stock/goodsCards'
import type {
  ProductCallBackPlan,
  ProductCallBackPlanItem,
  RecallableBatch,
} from '@/records/recalls'
import { $c, sumOf } from '@/utils/amounts/exact'
import { packageCountText, weightText } from '@/utils/amounts/goodsText'
import { ToPackageName } from '@/utils/amounts/packageNames'
import { shownOrg } from '@/utils/organisations'
import { moneyText, priceText } from '@/utils/QLib/money'
import { ShowDate } from '@/utils/QLib/text'

const costOf = ({ ReallyCost, PackageUnit }: ProductCallBackPlan) =>
  priceText(ReallyCost, PackageUnit)

/** Returns "--" if the cost of any batch is unknown. */
const totalCost = (batches: RecallableBatch[], count: 'TotalCount' | 'TotalSaleCount') =>
  batches.every(({ ReallyCost }) => ReallyCost !== undefined)
    ? moneyText(sumOf(batches.map((one) => $c(one[count]).multiply(one.ReallyCost))).value)
    : '--'

/** For the records of a product. */
export const calledBackProduct = (plan: ProductCallBackPlan): Card => ({
  title: plan.BillNo,
  state: { text: `已召回 ${packageCountText(plan.CallBackCount, plan)}`, tone: 'bad' },
  facts: {
    ...goodsFacts(plan),
    生产批次: plan.ProduceBatchNo,
    产量: packageCountText(plan.ProduceOutPut, plan),
    已售: packageCountText(plan.SaleCount, plan),
    库存剩余: packageCountText(plan.SurplusCount, plan),
    生产成本: costOf(plan),
    发布者: plan.Publisher,
    生产时间: ShowDate(plan.ProductionDate) || '暂无',
    发布时间: plan.RecordTime,
    过期时间: plan.ExpireDate,
    召回原因: { text: plan.Reason, tone: 'bad' },
  },
})

/** For the list of all recalls. */
export const recallCard = (plan: ProductCallBackPlan): Card => ({
  title: plan.BillNo,
  facts: {
    召回原因: plan.Reason,
    生产规格: ToPackageName(plan.ProductPackageName),
    类型: plan.Type,
    品牌: plan.Brand,
    产量: packageCountText(plan.ProduceOutPut, plan),
    生产成本: costOf(plan),
    生产日期: ShowDate(plan.ProductionDate),
    过期日期: ShowDate(plan.ExpireDate),
    发布者: plan.Publisher,
    归属组织: shownOrg(plan.StoreID),
  },
})

/** Returns how much was sold, how much was recalled, and how much is in stock. */
export const progressOf = (plan: ProductCallBackPlan): Record<string, Toned> => ({
  已售: { text: packageCountText(plan.SaleCount, plan), tone: 'good' },
  已召回: {
    text: packageCountText(plan.CallBackCount, plan),
    tone: plan.CallBackCount > 0 ? 'bad' : undefined,
  },
  库存剩余: { text: packageCountText(plan.SurplusCount, plan) },
})

/** Returns what a customer still has of a sale. */
export const unreturnedCount = ({ OutCount, ReturnCount }: ProductCallBackPlanItem) =>
  $c(OutCount).subtract(ReturnCount).value

/** A sale of the batch, with what was done with its goods once that is known. */
export const soldOfBatch = (sold: ProductCallBackPlanItem): Card => ({
  title: sold.BillNo,
  facts: {
    经销商: party(sold.Saler),
    名称: sold.Name,
    规格: ToPackageName(sold.ProductPackageName),
    类型: sold.Type,
    品牌: sold.Brand,
    销量: { text: packageCountText(unreturnedCount(sold), sold), tone: 'good', isMain: true },
    销售单价: priceText(sold.SingleAmount, sold.PackageUnit),
    ...(sold.ReallyCallBackCount > 0 && {
      召回数量: { text: packageCountText(sold.ReallyCallBackCount, sold), tone: 'bad' },
      处置员工: sold.ProductDisposaler || '暂无',
      处置方案: sold.ProductDisposalDesc || '暂无',
    }),
  },
})

export const recallableBatch = (batch: RecallableBatch): Card => ({
  title: `${batch.Name} / ${batch.ProduceBatchNo}`,
  facts: {
    ...goodsFacts(batch),
    生产数量: packageCountText(batch.TotalCount, batch),
    已售数量: {
      text: packageCountText(batch.TotalSaleCount, batch),
      tone: batch.TotalSaleCount > 0 ? 'bad' : undefined,
      isMain: true,
    },
    生产总成本: totalCost([batch], 'TotalCount'),
  },
})

/** Returns the totals of several batches. Adds up different units, and shows that of the last batch. */
export function sumsOf(batches: RecallableBatch[]): Record<string, string> {
  const [last] = batches.slice(-1)
  const quantity = (count: 'TotalCount' | 'TotalSaleCount') => {
    if (!last) return '0'
    const weight = sumOf(
      batches.map((batch) => $c(batch[count]).multiply(batch.PackageWeight)),
    ).value
    const packages = sumOf(batches.map((batch) => batch[count])).value
    return `${packageCountText(packages, last)} ${weightText(weight, last.LiteWeightUnit)}`
  }
  return {
    生产累计: quantity('TotalCount'),
    已售累计: quantity('TotalSaleCount'),
    生产总成本: totalCost(batches, 'TotalCount'),
    销售总成本: totalCost(batches, 'TotalSaleCount'),
  }
}
