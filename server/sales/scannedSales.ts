import { now, withClockAt } from '../clock'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { cents } from '../money/settlements'
import { allContentsOf, ledger, packageOfCode } from '../scans/ledger'
import { deviceTasks } from '../scans/published'
import { type Cause, groupBy, type Share } from '../stock'
import { packageInfo, usualPrice } from '../stock/items'
import { newNumber, removeWhere } from '../storedRecords'
import { type World, worldState } from '../world'
import type { SaleBill, SaleLine } from './saleBill'
import { priceOf, saleBills, shipped } from './saleBills'
import { addOutItems, newBill, refuseLocked, settleGoods } from './selling'

/** The sales that are published for devices. */
export const saleTasks = deviceTasks('销售单', (world) =>
  saleBills(world).filter(({ IsFromCode }) => IsFromCode),
)

/** Numbers of deleted published sales, as devices may still have their tasks. */
const deletedTasks = worldState<string[]>('deletedSaleTasks', () => [])

/** Deletes a published sale. Throws if a device has taken it. */
function withdraw({ BillNo }: { BillNo: string }, context: MemberContext) {
  const { world } = context
  const bill = saleTasks.notTaken(context, BillNo)
  removeWhere(saleBills(world), (other) => other === bill)
  deletedTasks(world).push(BillNo)
}

/** Throws if the bill of a task was already shipped or deleted. */
export function refuseClosed(world: World, TaskID: string) {
  saleTasks.refuseBooked(world, TaskID)
  if (deletedTasks(world).includes(TaskID)) throw new Refusal(-1, '该销售单已删除，不能出库')
}

/** Packages of one size, with the stock lines that they are taken from. */
export interface Parcel {
  ProductPackageID: string
  shares: Share[]
}

/** Groups packages by size, with the stock that they contain. */
export const parcelsOf = (world: World, codes: string[]): Parcel[] =>
  groupBy(codes, (code) => packageOfCode(world, ledger(world)[code]).ProductPackageID).map(
    (same) => ({
      ProductPackageID: packageOfCode(world, ledger(world)[same[0]]).ProductPackageID,
      shares: allContentsOf(world, same).shares,
    }),
  )

/** Finds the line for packages, by size or else by product. Adds one if there is none. */
export function lineFor(
  context: MemberContext,
  bill: SaleBill,
  ProductPackageID: string,
): SaleLine {
  const { world } = context
  const { ProductID, PackageUnit } = packageInfo(world, ProductPackageID)
  const known =
    bill.lines.find((line) => line.ProductPackageID === ProductPackageID) ??
    bill.lines.find((line) => packageInfo(world, line.ProductPackageID).ProductID === ProductID)
  if (known) return known
  const line: SaleLine = {
    ID: newNumber(context),
    ProductPackageID,
    SaleCount: 0,
    SingleAmount: usualPrice(world, ProductPackageID),
    DemandItemID: null,
    PackageRemark: PackageUnit,
    Remark: '',
    outItems: [],
  }
  bill.lines.push(line)
  return line
}

/** What a device reports about scanned goods. */
export interface ShippedTask {
  TaskID?: string
  SalerID: number
  BillTime?: string
  Contact?: string | null
  ContactTel?: string | null
  ContactAddress?: string | null
  device?: string
}

/**
 * Ships scanned goods: with the bill that the office has published, with that of a shipment whose held-back
 * codes are sent again, or with a new one. Nothing is recorded if `leave` throws.
 */
export function ship(
  context: MemberContext,
  { TaskID = '', SalerID, BillTime, device = '', ...task }: ShippedTask,
  parcels: Parcel[],
  leave: (cause: Cause) => void,
): SaleBill {
  const { world, member } = context
  refuseClosed(world, TaskID)
  for (const { shares } of parcels) refuseLocked(world, shares)
  const [first, again] = TaskID.split('_')
  const bill =
    saleTasks.toBook(world, TaskID, device) ??
    (again ? saleBills(world).find((other) => other.TaskID === first) : undefined) ??
    newBill(context, {
      SalerID,
      Contact: task.Contact ?? undefined,
      ContactTel: task.ContactTel ?? undefined,
      ContactAddress: task.ContactAddress ?? undefined,
      BillTime: BillTime || undefined,
      TaskID: TaskID || undefined,
      IsFromCode: 1,
      lines: [],
    })
  const cause = { Desc: '销售出库', BillNo: bill.BillNo, Loger: member.StaffName }
  withClockAt(bill.isOpen ? '' : BillTime, () => leave(cause))
  const before = bill.isOpen ? 0 : priceOf(bill.lines)
  for (const { ProductPackageID, shares } of parcels)
    addOutItems(lineFor(context, bill, ProductPackageID), shares, member.StaffName)
  for (const line of bill.lines) line.SaleCount = shipped(world, line)
  if (bill.isOpen) bill.BillTime = now()
  Object.assign(bill, { isOpen: false, holder: device })
  if (!saleBills(world).includes(bill)) saleBills(world).unshift(bill)
  settleGoods(context, bill, cents(priceOf(bill.lines) - before))
  return bill
}

/** Operations by which the office manages the sales that it has published. */
export const saleTaskOperations: Handlers = {
  '/api/bill/DelSaleBill': withdraw,
  '/api/Collect/DispatchSaleBillToCollectDevice': saleTasks.assign,
}
