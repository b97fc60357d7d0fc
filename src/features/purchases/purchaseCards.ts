import { type Card, party } from '@/components/card'
import type { Fact, Toned } from '@/components/Facts.vue'
import { statesOf } from '@/components/states'
import { billStates } from '@/features/money/states'
import { measureOfMaterial } from '@/features/stock/materials'
import { brandText } from '@/features/stock/wares'
import type { StoragePurchaseItem, StoredMaterial } from '@/records/materialStock'
import type { PurchaseBill } from '@/records/purchases'
import { $c } from '@/utils/amounts/exact'
import { fieldText } from '@/utils/amounts/quantity'
import { shownOrg } from '@/utils/organisations'
import { moneyText, priceText } from '@/utils/QLib/money'
import { StorageItemPackageName } from '@/utils/QLib/packages'
import { ShowDate } from '@/utils/QLib/text'

export const materialName = (item: StoredMaterial) =>
  `${item.ItemName}(${StorageItemPackageName(item)})`

/** Exact to the smallest unit, so that the same quantity shows when it is needed, bought and delivered. */
export const exactCountText = (units: number, item: StoredMaterial) => {
  const measure = measureOfMaterial(item)
  return `${fieldText(units, measure)}${measure.unit}`
}

/** Returns the price of the largest package, as prices are stored for smallest units. */
const priceOf = ({ SingleAmount, ...item }: StoragePurchaseItem) => {
  const { unit, size } = measureOfMaterial(item)
  return priceText($c(SingleAmount).multiply(size).toCents().value, unit)
}

type Bill = Omit<PurchaseBill, 'Items'>

/** Returns the state of a purchase, and whether some of it was returned. */
export function purchaseState({ BillStatus, HaveRevoke }: Bill): Toned {
  const { text = '', tone } = billStates.of(BillStatus) ?? {}
  return { text: HaveRevoke === 1 ? `${text} 【退】` : text, tone }
}

export const purchaseFacts = (bill: Bill): Record<string, Fact> => ({
  供应商: party(bill.Supplier),
  采购员: bill.Buyer,
  录单员: bill.Recorder,
  采购日期: ShowDate(bill.BillTime),
  订单总额: { text: moneyText(bill.TotalAmount), isMain: true },
  折扣金额: moneyText(bill.DiscountAmount),
  实付金额: moneyText(bill.PaymentAmount),
  欠款金额:
    moneyText(bill.DebtAmount) +
    (bill.DebtAmount > 0 ? `（已还 ${moneyText(bill.DebtRefundAmount)}）` : ''),
  归属组织: shownOrg(bill.StoreID),
  备注信息: bill.StoreRemark || '暂无',
})

/** A line of the purchase that is shown. */
export const purchasedLine = (item: StoragePurchaseItem): Card => ({
  title: materialName(item),
  state: exactCountText(item.PurchaseCount, item),
  facts: {
    类型: item.ItemType,
    品牌: brandText(item.ItemBrand),
    采购单价: priceOf(item),
    采购批次: item.BatchNo,
    物料产地: item.OriginPlace,
    保质期: `${item.ExpireMon}个月`,
    生产日期: ShowDate(item.ProductionDate),
    备注: item.Remark || '暂无',
  },
})

const verdicts = statesOf({
  0: ['未验收', 'bad'],
  1: ['合格', 'good'],
  [-1]: ['未合格', 'warn'],
})

/** Like `purchasedLine`, for the list of everything that has arrived. Shows if it was accepted. */
export const arrivedLine = (item: StoragePurchaseItem): Card => ({
  title: materialName(item),
  state: verdicts.of(item.AcceptanceStatus),
  facts: {
    单据号: item.BillNo,
    类型: item.ItemType,
    品牌: brandText(item.ItemBrand),
    产地: item.OriginPlace,
    数量: { text: exactCountText(item.PurchaseCount, item), isMain: true },
    单价: priceOf(item),
    保质期: `${item.ExpireMon}个月`,
    生产日期: ShowDate(item.ProductionDate),
    单据日期: ShowDate(item.BillTime),
    归属组织: shownOrg(item.StoreID),
    备注: item.Remark || '暂无',
  },
})
