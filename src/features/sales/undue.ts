import { undueOf } from '@/features/money/refund'
import { tell } from '@/screen'
import { $c } from '@/utils/exact'
import { moneyText } from '@/utils/QLib/money'
import { ifTold, quietly } from '@/utils/request'
import { isClosed, readCancelled, readSettled, readWaiting } from './balance'
import { isFor, settlementsFor } from './reading'

interface Occasion {
  /** The order is about to be closed. */
  isClosing?: boolean
  /** Price of the goods of a deleted task. All others were mentioned when the order was closed. */
  withdrawn?: number
  /** The task has already been deleted. */
  isWithdrawn?: boolean
}

/** Resolves to undefined if the servers don't tell. */
async function noteOn(BillNo: string, { isClosing, withdrawn, isWithdrawn }: Occasion) {
  const waiting = await readWaiting(BillNo)
  if (!waiting) return undefined
  const { order, price } = waiting
  if (!isClosing && !isClosed(order)) return ''
  const settlement = (await settlementsFor(BillNo)).ArrayData.find(
    (row) => row.BillStatus >= 0 && isFor(order)(row),
  )
  if (!settlement) return ''
  const [balance, cancelled] = await Promise.all([readSettled(settlement), readCancelled(BillNo)])
  const undueFor = (goods: number) =>
    undueOf($c(goods).subtract(cancelled).value, settlement, balance)
  const unshipped = $c(price).add(isWithdrawn ? 0 : withdrawn)
  const all = undueFor(unshipped.value)
  const told = undueFor(withdrawn === undefined ? 0 : unshipped.subtract(withdrawn).value)
  const debt = $c(all.debt).subtract(told.debt).value
  const paid = $c(all.paid).subtract(told.paid).value
  const goods = withdrawn === undefined ? '未发货的产品' : '此任务的产品'
  return [
    debt > 0 && `${goods}仍挂账 ${moneyText(debt)}，请到【销售结算单】核销 ${settlement.BillNo}`,
    paid > 0 && `客户已为${goods}支付 ${moneyText(paid)}，请另行退款`,
  ]
    .filter(Boolean)
    .join('\n')
}

/**
 * Tells what to do about the money for goods that will never be shipped, as their order is or will be closed.
 * Users who may not see the money can still close orders.
 */
export const undueNote = async (BillNo: string, occasion: Occasion) =>
  (await ifTold(noteOn(BillNo, occasion))) ?? `无法得知订货单 ${BillNo} 的收款和挂账，请与财务核对`

/** Tells the user if the note has changed since they read it (`said`), such as by a colleague's work. */
export async function tellUndue(BillNo: string, said: string, occasion: Occasion = {}) {
  const note = await quietly(() => undueNote(BillNo, occasion)).catch(() => said)
  if (note && note !== said) await tell({ message: `订货单 ${BillNo} 已结单\n${note}` })
}
