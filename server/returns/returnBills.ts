import type { ProductStorageRevokeBill } from '../../src/records/returnBills'
import { $c, sumOf } from '../../src/utils/amounts/exact'
import { Refusal } from '../handlers'
import { cents, openDebt, settlementsOf } from '../money/settlements'
import { deviceTasks } from '../scans/published'
import { type World, worldState } from '../world'
import { openingReturns } from './opening'
import type { ReturnBill, ReturnLine } from './returnBill'

/** All returns, including those still to be scanned, newest first. */
export const returnBills = worldState<ReturnBill[]>('returnBills', openingReturns)

/** The returns that are published for devices. */
export const returnTasks = deviceTasks('退货单', (world) =>
  returnBills(world).filter(({ IsFromCode }) => IsFromCode),
)

export function returnBill(world: World, number: string): ReturnBill {
  const bill = returnBills(world).find(({ BillNo }) => BillNo === number)
  if (!bill) throw new Refusal(-1, '退货入库单不存在')
  return bill
}

/** Returns the refund for returned goods. Only the sum is rounded, not each line. */
export const refundFor = (lines: Pick<ReturnLine, 'RevokeCount' | 'RevokePrice'>[]) =>
  cents(sumOf(lines.map((line) => $c(line.RevokeCount).multiply(line.RevokePrice))))

/** -1 cancelled, 3 still to be scanned, 0 not fully paid by the company, 2 done. */
export function statusOf(
  world: World,
  { BillNo, isCancelled, isOpen }: ReturnBill,
): ProductStorageRevokeBill['BillStatus'] {
  if (isCancelled) return -1
  if (isOpen) return 3
  return settlementsOf(world, 'return', BillNo).some((bill) => openDebt(bill) > 0) ? 0 : 2
}

/** Returns the numbers of the sales that the goods were part of. */
export const salesOf = ({ lines }: ReturnBill) => [
  ...new Set(lines.flatMap(({ SaleBillNo }) => SaleBillNo || [])),
]
