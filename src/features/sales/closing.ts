import { totalOf } from '@/features/bill/lines'
import { moneyText } from '@/utils/QLib/money'
import { settingsIfKnown } from '@/utils/QLib/settings'
import { readAllRows } from '@/utils/servers/pages'
import { noToast, Post, unlessRefused, unreadText, watchRefusals } from '@/utils/servers/request'
import { readSettlementBalance } from './balance'
import { readOrderSettlement } from './reading'
import { unshippedLine } from './saleLines'

const CLOSED = 4

async function priceOfSale(BillNo: string) {
  const items = await readAllRows('/api/Bill/SaleBillItems', { BillNo, PageSize: 1000 }, noToast)
  return totalOf(items.map(({ SaleCount: count, SingleAmount: price }) => ({ count, price })))
}

/** Resolves to undefined if the servers don't tell, or if a settlement that should be there isn't found. */
async function noteOn(BillNo: string, deletedSale?: string) {
  const path = '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo'
  const { BillInfo: order, BillItems } = (await Post(path, { BillNo }, noToast)) ?? {}
  if (!order) return undefined
  if (deletedSale && order.Status !== CLOSED) return ''
  const unshipped = deletedSale
    ? await priceOfSale(deletedSale)
    : totalOf(BillItems.map(unshippedLine))
  if (!unshipped) return ''
  const settlement = await readOrderSettlement(order)
  if (!settlement) {
    const settings = await settingsIfKnown(['SaleSettlementOpportunity'])
    // If the setting is refused, there may be a settlement that this user may not see.
    return settings && settings.SaleSettlementOpportunity !== '1' ? '' : undefined
  }
  const { paid, debt } = await readSettlementBalance(settlement)
  return `订货单审核时已结算 ${moneyText(settlement.TotalAmount)}，客户已付 ${moneyText(paid)}，仍挂账 ${moneyText(debt)}。${deletedSale ? '本单' : '未发货'}产品共 ${moneyText(unshipped)}，请核对其收款和挂账`
}

/**
 * Tells how the money of an order stands when some of its goods will never be shipped, as nothing else settles
 * them: the order is closed, or `deletedSale`, which is an open sale of a closed order, is deleted. Users who may
 * not see the money can still do both.
 */
export async function closingNote(BillNo: string, deletedSale?: string) {
  const whyRefused = watchRefusals()
  const note = await unlessRefused(() => noteOn(BillNo, deletedSale))
  return note ?? `${unreadText(`订货单 ${BillNo} 的收款和挂账`, whyRefused())}。请与财务核对`
}
