import { totalOf } from '@/features/bill/lines'
import { CLOSED } from '@/records/orders'
import type { SaleSettlementBill } from '@/records/settlements'
import { $c } from '@/utils/amounts/exact'
import { moneyText } from '@/utils/QLib/money'
import { settingsIfKnown } from '@/utils/QLib/settings'
import { readAllRows } from '@/utils/servers/pages'
import { noToast, Post, unlessRefused, unreadText } from '@/utils/servers/request'
import { readSettlementBalance } from './balance'
import { isOfAudit, readOrderSettlement } from './reading'
import { unshippedLine } from './saleLines'

async function priceOfSale(BillNo: string) {
  const items = await readAllRows('/api/Bill/SaleBillItems', { BillNo, PageSize: 1000 }, noToast)
  return totalOf(items.map(({ SaleCount: count, SingleAmount: price }) => ({ count, price })))
}

/** Reads an order, and the price of what no sale has taken of it. Undefined if the servers don't tell. */
async function readOpenOrder(BillNo: string) {
  const path = '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo'
  const { BillInfo: order, BillItems } = (await Post(path, { BillNo }, noToast)) ?? {}
  return order && { order, untaken: totalOf(BillItems.map(unshippedLine)) }
}

/**
 * Reads the balance of an order's settlement, without goods of the price `unshipped`, which will never be shipped.
 * Null if customers have returned other goods of the order, as servers may count those as not shipped, too; or if
 * repayments are missing.
 */
async function readBalanceWithout(unshipped: number, settlement: SaleSettlementBill) {
  const shipped = $c(settlement.TotalAmount).subtract(unshipped).value
  const balance = await readSettlementBalance(settlement, '', { shipped })
  return unshipped && (balance.returnCount || balance.problem) ? null : balance
}

/**
 * Reads the balance of a settlement. If its order was closed, goods that will never be shipped don't count. Null if
 * nobody can tell, as in `readBalanceWithout`.
 */
export async function readDueBalance(settlement: SaleSettlementBill) {
  const { DemandBillNo } = settlement
  // Users may lack access to the order.
  const found = DemandBillNo
    ? (await unlessRefused(() => readOpenOrder(DemandBillNo))).value
    : undefined
  const isClosed = found?.order.Status === CLOSED && isOfAudit(settlement, found.order)
  return readBalanceWithout(isClosed ? found.untaken : 0, settlement)
}

const unknownNote = (BillNo: string, refusal = '') =>
  `${unreadText(`订货单 ${BillNo} 的收款和挂账`, refusal)}。请与财务核对`

async function noteOn(BillNo: string, deletedSale?: string) {
  const { order, untaken = 0 } = (await readOpenOrder(BillNo)) ?? {}
  if (!order) return unknownNote(BillNo)
  if (deletedSale && order.Status !== CLOSED) return ''
  const unshipped = $c(untaken).add(deletedSale ? await priceOfSale(deletedSale) : 0).value
  if (!unshipped) return ''
  const { value: settlement, refusal } = await readOrderSettlement(order)
  if (!settlement) {
    const settings = await settingsIfKnown(['SaleSettlementOpportunity'])
    // If the setting is refused, there may be a settlement that this user may not see.
    return settings.value && settings.value.SaleSettlementOpportunity !== '1'
      ? ''
      : unknownNote(BillNo, settings.refusal || refusal)
  }
  const balance = await readBalanceWithout(unshipped, settlement)
  if (!balance) return '订货单审核时已结算。客户还欠多少，请与财务核对'
  const { overpaid } = balance
  const standing = overpaid
    ? `${overpaid > 0 ? '多付' : '尚欠'} ${moneyText(Math.abs(overpaid))}`
    : '没有欠款'
  return `订货单审核时已结算。除去不再发货的产品，客户${standing}`
}

/**
 * Tells how the money of an order stands when some of its goods will never be shipped, as nothing else settles
 * them: the order is closed, or `deletedSale`, which is an open sale of a closed order, is deleted. Users who may
 * not see the money can still do both.
 */
export async function closingNote(BillNo: string, deletedSale?: string) {
  const { value: note, refusal } = await unlessRefused(() => noteOn(BillNo, deletedSale))
  return note ?? unknownNote(BillNo, refusal)
}
