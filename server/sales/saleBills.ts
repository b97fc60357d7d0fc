import type { SaleBillInfo } from '../../src/records/trace'
import { $c } from '../../src/utils/exact'
import { customerOf } from '../company/customers'
import { Refusal } from '../handlers'
import { cents, openDebt, settlementsOf, type Terms } from '../money/settlements'
import type { Published } from '../published'
import { total } from '../stock'
import { inPackages } from '../stock/wares'
import { type World, worldState } from '../world'
import { openingSales, openingTasks } from './opening'

/** What a line has taken from a line of stock, in smallest units. */
export interface SaleOut {
  StorageID: number
  count: number
  remark: string
  /** Who took it out. */
  Creater: string
  /** What has come back of it since. */
  back: SaleBack[]
}

/** What has come back of a sale by a bill, in smallest units. */
export interface SaleBack {
  BillNo: string
  count: number
  time: string
  /** The line of stock into which the office has put it, and how much of it still misses its codes. */
  StorageID?: number
  uncoded?: number
}

export interface SaleLine {
  ID: number
  ProductPackageID: string
  /** In packages. Of an open task it is what is wanted, else what has left. */
  SaleCount: number
  SingleAmount: number
  /** The line of an order that it ships. */
  DemandItemID: number | null
  PackageRemark: string
  Remark: string
  outs: SaleOut[]
}

/** Goods that leave for a customer, by hand or as the task of a device that scans them. */
export interface SaleBill extends Published {
  ID: number
  StoreID: number
  SalerID: number
  BillTime: string
  RecordTime: string
  /** When its goods left: a task may have been published long before, or for later. */
  SoldTime: string
  Contact: string
  ContactTel: string
  ContactAddress: string
  /** The salesperson, and who has entered it. */
  Creater: string
  CreaterID: number | string | null
  Recorder: string
  DemandBillNo: string
  StoreRemark: string
  SaleDocImgs: string
  ThirdPartyBillNo: string
  IsFromCode: 0 | 1
  /** The task of the device that has made it; that of a published bill is the bill's number. */
  TaskID: string
  /** How it is to be settled once its goods have left; without them it is owed. */
  terms?: Terms
  isCancelled?: boolean
  lines: SaleLine[]
}

/** Everything that was ever sold or waits to be scanned, the newest first. */
export const saleBills = worldState<SaleBill[]>('saleBills', (world) => [
  ...openingTasks(world),
  ...openingSales(world),
])

export function saleBill(world: World, number: string): SaleBill {
  const bill = saleBills(world).find(({ BillNo }) => BillNo === number)
  if (!bill) throw new Refusal(-1, '销售单不存在')
  return bill
}

export const priceOf = (lines: Pick<SaleLine, 'SaleCount' | 'SingleAmount'>[]) =>
  cents(total(lines.map((line) => $c(line.SaleCount).multiply(line.SingleAmount).value)))

/** -1 cancelled, 3 not scanned yet, 1 partly owed, 2 done. */
export function statusOf(world: World, { BillNo, isCancelled, isOpen }: SaleBill): -1 | 1 | 2 | 3 {
  if (isCancelled) return -1
  if (isOpen) return 3
  return settlementsOf(world, 'sale', BillNo).some((bill) => openDebt(bill) > 0) ? 1 : 2
}

/** The lines of which something has left, or still shall. */
export const linesOf = ({ lines }: SaleBill) => lines.filter(({ SaleCount }) => SaleCount > 0)

/** What a line has taken, in its packages. */
export const shipped = (world: World, { ProductPackageID, outs }: SaleLine) =>
  inPackages(world, ProductPackageID, total(outs.map(({ count }) => count)))

/** A bill as code look-ups tell it. */
export const billInfo = (world: World, bill: SaleBill): SaleBillInfo => ({
  BillNo: bill.BillNo,
  Saler: customerOf(world, bill.SalerID).SalerName,
  BillTime: bill.BillTime,
  Creater: bill.Creater || bill.Recorder,
  RecordTime: bill.RecordTime,
  BillStatus: statusOf(world, bill),
})
