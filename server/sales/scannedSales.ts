import { at, now } from '../clock'
import { type Handlers, Refusal, type Signed } from '../handlers'
import { drop, newNumber } from '../kept'
import { ledger, loadOf, packageOfCode } from '../ledger'
import { cents } from '../money/settlements'
import { published } from '../published'
import { type Cause, groups, type Share } from '../stock'
import { packed, usualPrice } from '../stock/wares'
import { type World, worldState } from '../world'
import type { SaleBill, SaleLine } from './saleBill'
import { priceOf, saleBills, shipped } from './saleBills'
import { newBill, refuseLocked, settleGoods, take } from './selling'

/** Sales that wait for a device. */
export const saleTasks = published('销售单', (world) =>
  saleBills(world).filter(({ IsFromCode }) => IsFromCode),
)

/** Published sales that were deleted: a device may still have their tasks. */
const deletedTasks = worldState<string[]>('deletedSaleTasks', () => [])

/** Takes back a sale that nobody has begun to scan. */
function withdraw({ BillNo }: { BillNo: string }, visit: Signed) {
  const { world } = visit
  const bill = saleTasks.notTaken(visit, BillNo)
  drop(saleBills(world), (other) => other === bill)
  deletedTasks(world).push(BillNo)
}

/** Refuses a task whose bill has been shipped or deleted. */
export function refuseClosed(world: World, TaskID: string) {
  saleTasks.refuseBooked(world, TaskID)
  if (deletedTasks(world).includes(TaskID)) throw new Refusal(-1, '该销售单已删除，不能出库')
}

/** Packages of one specification that leave, and the stock that gives them. */
export interface Parcel {
  ProductPackageID: string
  shares: Share[]
}

/** What packages hold, by their codes. */
export const parcelsOf = (world: World, codes: string[]): Parcel[] =>
  groups(codes, (code) => packageOfCode(world, ledger(world)[code]).ProductPackageID).map(
    (same) => ({
      ProductPackageID: packageOfCode(world, ledger(world)[same[0]]).ProductPackageID,
      shares: loadOf(world, same).shares,
    }),
  )

/** The line of a bill that packages belong to: one of their kind, or else of their product. */
export function lineFor(visit: Signed, bill: SaleBill, ProductPackageID: string): SaleLine {
  const { world } = visit
  const { ProductID, PackageUnit } = packed(world, ProductPackageID)
  const known =
    bill.lines.find((line) => line.ProductPackageID === ProductPackageID) ??
    bill.lines.find((line) => packed(world, line.ProductPackageID).ProductID === ProductID)
  if (known) return known
  const line: SaleLine = {
    ID: newNumber(visit),
    ProductPackageID,
    SaleCount: 0,
    SingleAmount: usualPrice(world, ProductPackageID),
    DemandItemID: null,
    PackageRemark: PackageUnit,
    Remark: '',
    outs: [],
  }
  bill.lines.push(line)
  return line
}

/** What a device says of the goods that it has scanned. */
export interface ShippedTask {
  TaskID?: string
  SalerID: number
  BillTime?: string
  device?: string
}

/**
 * Has the goods of a device leave: by the bill that the office has published, by that of the codes
 * that were held back before, or by a new one. Nothing is sold when they can't leave.
 */
export function ship(
  visit: Signed,
  { TaskID = '', SalerID, BillTime, device = '' }: ShippedTask,
  parcels: Parcel[],
  leave: (cause: Cause) => void,
): SaleBill {
  const { world, member } = visit
  refuseClosed(world, TaskID)
  for (const { shares } of parcels) refuseLocked(world, shares)
  const [first, again] = TaskID.split('_')
  const bill =
    saleTasks.toBook(world, TaskID, device) ??
    (again ? saleBills(world).find((other) => other.TaskID === first) : undefined) ??
    newBill(visit, {
      SalerID,
      BillTime: BillTime || undefined,
      TaskID: TaskID || undefined,
      IsFromCode: 1,
      lines: [],
    })
  const cause = { Desc: '销售出库', BillNo: bill.BillNo, Loger: member.StaffName }
  at(bill.isOpen ? '' : BillTime, () => leave(cause))
  const before = bill.isOpen ? 0 : priceOf(bill.lines)
  for (const { ProductPackageID, shares } of parcels)
    take(lineFor(visit, bill, ProductPackageID), shares, member.StaffName)
  for (const line of bill.lines) line.SaleCount = shipped(world, line)
  if (bill.isOpen) bill.BillTime = now()
  Object.assign(bill, { isOpen: false, holder: device })
  if (!saleBills(world).includes(bill)) saleBills(world).unshift(bill)
  settleGoods(visit, bill, cents(priceOf(bill.lines) - before))
  return bill
}

/** How the office sees to the sales that it has published. */
export const saleTaskOperations: Handlers = {
  '/api/bill/DelSaleBill': withdraw,
  '/api/Collect/DispatchSaleBillToCollectDevice': saleTasks.assign,
}
