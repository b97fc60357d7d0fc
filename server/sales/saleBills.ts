import type { SaleBillInfo } from '../../src/records/trace'
import { $c, sumOf } from '../../src/utils/amounts/exact'
import { customerOf } from '../company/customers'
import { Refusal } from '../handlers'
import { cents, openDebt, settlementsOf } from '../money/settlements'
import { total } from '../stock'
import { inPackages } from '../stock/items'
import { type World, worldState } from '../world'
import { openingSales, openingTasks } from './opening'
import type { SaleBill, SaleLine } from './saleBill'

/** All sales, including those still to be scanned, newest first. */
export const saleBills = worldState<SaleBill[]>('saleBills', (world) => [
  ...openingTasks(world),
  ...openingSales(world),
])

export function saleBill(world: World, number: string): SaleBill {
  const bill = saleBills(world).find(({ BillNo }) => BillNo === number)
  if (!bill) throw new Refusal(-1, '销售单不存在')
  return bill
}

/** Returns the shipped sales, except for those that were returned completely. */
export const soldBills = (world: World) =>
  saleBills(world).filter(({ isOpen, isCancelled }) => !isOpen && !isCancelled)

export const priceOf = (lines: Pick<SaleLine, 'SaleCount' | 'SingleAmount'>[]) =>
  cents(sumOf(lines.map((line) => $c(line.SaleCount).multiply(line.SingleAmount))))

/** -1 cancelled, 3 still to be scanned, 1 on credit and not fully paid, 2 done. */
export function statusOf(world: World, { BillNo, isCancelled, isOpen }: SaleBill): -1 | 1 | 2 | 3 {
  if (isCancelled) return -1
  if (isOpen) return 3
  return settlementsOf(world, 'sale', BillNo).some((bill) => openDebt(bill) > 0) ? 1 : 2
}

/** Returns the lines of which something was or will be shipped. */
export const linesOf = ({ lines }: SaleBill) => lines.filter(({ SaleCount }) => SaleCount > 0)

/** Returns the shipped quantity of a line, in packages. */
export const shipped = (world: World, { ProductPackageID, outItems }: SaleLine) =>
  inPackages(world, ProductPackageID, total(outItems.map(({ count }) => count)))

/** Returns a bill as shown by code lookups. */
export const billInfo = (world: World, bill: SaleBill): SaleBillInfo => ({
  BillNo: bill.BillNo,
  Saler: customerOf(world, bill.SalerID).SalerName,
  BillTime: bill.BillTime,
  Creater: bill.Creater || bill.Recorder,
  RecordTime: bill.RecordTime,
  BillStatus: statusOf(world, bill),
})
