import { totalOf } from '@/features/bill/lines'
import { type Balance, undueOf } from '@/features/money/refund'
import type { ProductDemandBill } from '@/records/orders'
import type { SaleSettlementBill } from '@/records/settlements'
import { tell } from '@/screen'
import { $c, sumOf } from '@/utils/exact'
import { moneyText } from '@/utils/QLib/money'
import { ifTold, Post, quiet, quietly } from '@/utils/request'
import { isFor, readBalance, settlementsFor } from './reading'
import { orderLine } from './saleLines'

/** An order with what its goods cost that have not left. Nothing where the servers tell nothing of it. */
async function readWaiting(BillNo: string) {
  const reply = await Post(
    '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo',
    { BillNo },
    quiet,
  )
  if (!reply?.BillInfo) return undefined
  return { order: reply.BillInfo, price: totalOf(reply.BillItems.map(orderLine)) }
}

/** What sales of an order came to that were cancelled. */
async function readCancelled(BillNo: string) {
  const lines = await Post(
    '/api/bill/QueryProductSaleInfosByDemandBillNo',
    { BillNo, PageSize: 1000 },
    quiet,
  )
  const numbers = [...new Set(lines.map((line) => line.BillNo))]
  const sales = await Promise.all(
    numbers.map((sale) => Post('/api/bill/SaleBillAndOutItems', { BillNo: sale }, quiet)),
  )
  const cancelled = sales.filter(({ BillInfo }) => BillInfo.BillStatus === -1)
  return sumOf(cancelled.map(({ BillInfo }) => BillInfo.TotalAmount)).value
}

/**
 * What was settled for goods of an order that never leave. Those of cancelled sales wait again, but their
 * money went back with them.
 */
async function readUndue(
  { BillNo }: ProductDemandBill,
  price: number,
  settlement: SaleSettlementBill,
  balance: Balance,
) {
  const unpaid = $c(price).subtract(await readCancelled(BillNo)).value
  return undueOf(unpaid, settlement, balance)
}

const CLOSED = 4

/** What of a debt is for goods of a closed order that never leave. */
export async function readUndueDebt(settlement: SaleSettlementBill, balance: Balance) {
  const { DemandBillNo } = settlement
  const waiting = DemandBillNo ? await readWaiting(DemandBillNo) : undefined
  if (waiting?.order.Status !== CLOSED || !isFor(waiting.order)(settlement)) return 0
  return (await readUndue(waiting.order, waiting.price, settlement, balance)).debt
}

interface Unshipped {
  /** The order is about to be closed. */
  isClosing?: boolean
  /** The price of goods that were to leave by a task which is being deleted. */
  withdrawn?: number
}

/** Undefined where the servers don't tell. */
async function noteOn(BillNo: string, { isClosing = false, withdrawn = 0 }: Unshipped) {
  const waiting = await readWaiting(BillNo)
  if (!waiting) return undefined
  const { order, price } = waiting
  if (!isClosing && order.Status !== CLOSED) return ''
  const settlement = (await settlementsFor(BillNo)).ArrayData.find(
    (row) => row.BillStatus >= 0 && isFor(order)(row),
  )
  if (!settlement) return ''
  const unshipped = $c(price).add(withdrawn).value
  const balance = await readBalance(settlement)
  const { debt, paid } = await readUndue(order, unshipped, settlement, balance)
  return [
    debt > 0 &&
      `未发货的产品仍挂账 ${moneyText(debt)}，请到【销售结算单】核销 ${settlement.BillNo}`,
    paid > 0 && `客户已为未发货的产品支付 ${moneyText(paid)}，请另行退款`,
  ]
    .filter(Boolean)
    .join('\n')
}

/**
 * Says what is to be done about the money for goods of a closed order that never leave, or that won't once
 * it is closed. Whoever may not see the money closes orders all the same.
 */
export const undueNote = async (BillNo: string, unshipped: Unshipped = {}) =>
  (await ifTold(noteOn(BillNo, unshipped))) ?? `无法得知订货单 ${BillNo} 的收款和挂账，请与财务核对`

/** A colleague may have changed something while the question was read: then he doesn't know either. */
export async function tellUndue(BillNo: string, said: string) {
  const note = await quietly(() => undueNote(BillNo)).catch(() => said)
  if (note && note !== said) await tell({ message: `订货单 ${BillNo} 已结单\n${note}` })
}
