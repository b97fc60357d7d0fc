import { totalOf } from '@/features/bill/lines'
import { moneyText } from '@/utils/QLib/money'
import { settingsIfKnown } from '@/utils/QLib/settings'
import { noToast, Post, unlessRefused } from '@/utils/servers/request'
import { readSettlementBalance } from './balance'
import { readOrderSettlement } from './reading'
import { unshippedLine } from './saleLines'

const CLOSED = 4

/** Resolves to undefined if the servers don't tell, or if a settlement that should be there isn't found. */
async function noteOn(BillNo: string, deleted?: number) {
  const path = '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo'
  const { BillInfo: order, BillItems } = (await Post(path, { BillNo }, noToast)) ?? {}
  if (!order) return undefined
  const isClosing = deleted === undefined
  if (!isClosing && order.Status !== CLOSED) return ''
  const unshipped = isClosing ? totalOf(BillItems.map(unshippedLine)) : deleted
  if (!unshipped) return ''
  const settlement = await readOrderSettlement(order)
  if (!settlement) {
    const settings = await settingsIfKnown(['SaleSettlementOpportunity'])
    // If the setting is refused, there may be a settlement that this user may not see.
    return settings && settings.SaleSettlementOpportunity !== '1' ? '' : undefined
  }
  const { paid, debt } = await readSettlementBalance(settlement)
  return `订货单审核时已结算 ${moneyText(settlement.TotalAmount)}，客户已付 ${moneyText(paid)}，仍挂账 ${moneyText(debt)}。${isClosing ? '未发货' : '本单'}产品共 ${moneyText(unshipped)}，请核对其收款和挂账`
}

/**
 * Tells how the money of an order stands when some of its goods will never be shipped, as nothing else settles
 * them: the order is closed, or an open sale of a closed order, with the price `deleted`, is deleted. Users who
 * may not see the money can still do both.
 */
export const closingNote = async (BillNo: string, deleted?: number) =>
  (await unlessRefused(() => noteOn(BillNo, deleted))) ??
  `无法得知订货单 ${BillNo} 的收款和挂账，请与财务核对`
