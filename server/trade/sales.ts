import type { Request } from '../../src/records'
import type { NewSaleBill, NewSaleItem } from '../../src/records/sales'
import type { SettlementOrder } from '../../src/records/settlements'
import { $c } from '../../src/utils/exact'
import { billNo, now } from '../clock'
import { customerOf } from '../company/customers'
import { settings } from '../company/settings'
import { type Handlers, Refusal, type Signed } from '../handlers'
import { assertOwn, drop, newNumber } from '../kept'
import { isLocked, ledger, loadOf, packageOfCode } from '../ledger'
import { forAnyDevice, published } from '../published'
import { type Cause, groups, type Share, takeIn, takeOut, total } from '../stock'
import { ownStock, readLine } from '../stock/bills'
import { sharesOf } from '../stock/sharing'
import { goods, packed, usualPrice } from '../stock/wares'
import { type World, worldState } from '../world'
import { findOrder, isShippable, waiting } from './orders'
import { priceOf, type SaleBill, type SaleLine, saleBills, shipped } from './saleBills'
import { cents, hasTerms, onCredit, readTerms, settle, settlements, takeTerms } from './settlements'

/** Sales that wait for a device. */
export const saleTasks = published('销售单', (world) =>
  saleBills(world).filter(({ IsFromCode }) => IsFromCode),
)

type Sent = NewSaleBill & Partial<SettlementOrder>

/** A bill with what nobody has said: it follows from the order or the customer. */
function newBill(
  visit: Signed,
  bill: Pick<SaleBill, 'SalerID' | 'lines'> & Partial<SaleBill>,
): SaleBill {
  const { world, member } = visit
  const customer = customerOf(world, bill.SalerID)
  const order = bill.DemandBillNo ? findOrder(world, bill.DemandBillNo) : undefined
  const ID = newNumber(visit)
  const BillNo = billNo('CPXS', ID)
  const known = Object.entries(bill).filter(([, value]) => value !== undefined && value !== null)
  return {
    ID,
    BillNo,
    StoreID: member.CurrentStoreID,
    BillTime: now(),
    RecordTime: now(),
    Contact: order?.Customer ?? customer.Contacter,
    ContactTel: order?.CustomerTel ?? customer.Tel,
    ContactAddress: order?.CustomerAddress ?? customer.Address,
    Creater: order?.Principal ?? customer.Creater,
    CreaterID: order?.PrincipalID ?? customer.CreaterID,
    Recorder: member.StaffName,
    DemandBillNo: '',
    StoreRemark: '',
    SaleDocImgs: '',
    ThirdPartyBillNo: '',
    IsFromCode: 0,
    TaskID: BillNo,
    ...forAnyDevice(),
    isOpen: false,
    ...Object.fromEntries(known),
    SalerID: customer.ID,
    lines: bill.lines,
  }
}

/** What a form says of a sale. A date before all others stands for now. */
const headOf = (sent: Sent): Partial<SaleBill> => ({
  BillTime: sent.BillTime > '1000' ? sent.BillTime : undefined,
  Contact: sent.Contact,
  ContactTel: sent.ContactTel,
  ContactAddress: sent.ContactAddress,
  Creater: sent.Creater || undefined,
  CreaterID: sent.CreaterID || undefined,
  DemandBillNo: sent.DemandBillNo,
  StoreRemark: sent.StoreRemark,
  SaleDocImgs: sent.SaleDocImgs,
  ThirdPartyBillNo: sent.ThirdPartyBillNo,
})

/** The lines of a sale. Refuses what can't be sold so, and what its order no longer waits for. */
function readLines(visit: Signed, sent: Sent): SaleLine[] {
  const { world } = visit
  if (!sent.Items?.length) throw new Refusal(-1, '请添加发货产品')
  const order = sent.DemandBillNo ? findOrder(world, sent.DemandBillNo) : undefined
  if (order) {
    assertOwn(order.StoreID, visit)
    if (!isShippable(world, order)) throw new Refusal(-1, `订货单 ${order.BillNo} 当前不能发货`)
    if (order.SalerID !== Number(sent.SalerID)) throw new Refusal(-1, '客户与订货单不一致')
  }
  const lines = sent.Items.map((item): SaleLine => {
    const { Name } = packed(world, item.ProductPackageID)
    const [SaleCount, SingleAmount] = [item.SaleCount, item.SingleAmount].map(
      (amount) => $c(amount).value,
    )
    if (!(SaleCount > 0)) throw new Refusal(-1, `【${Name}】发货数量必须大于0`)
    if (SingleAmount < 0) throw new Refusal(-1, `【${Name}】单价不能小于0`)
    return {
      ID: newNumber(visit),
      ProductPackageID: item.ProductPackageID,
      SaleCount,
      SingleAmount,
      DemandItemID:
        Number(item.DemandItemID) ||
        (order?.lines.find((line) => line.ProductPackageID === item.ProductPackageID)?.ID ?? null),
      PackageRemark: item.PackageRemark ?? '',
      Remark: item.Remark ?? '',
      outs: [],
    }
  })
  for (const same of groups(
    lines.filter(({ DemandItemID }) => DemandItemID),
    ({ DemandItemID }) => DemandItemID,
  )) {
    const [{ DemandItemID, ProductPackageID }] = same
    const ordered = order?.lines.find(({ ID }) => ID === DemandItemID)
    if (ordered?.ProductPackageID !== ProductPackageID)
      throw new Refusal(-1, '发货产品不在所选订货单中')
    const left = waiting(world, ordered)
    if (total(same.map(({ SaleCount }) => SaleCount)) > left) {
      const { Name, PackageUnit } = packed(world, ProductPackageID)
      throw new Refusal(-1, `【${Name}】订单剩余待发货 ${left}${PackageUnit}，请重新选择订单`)
    }
  }
  return lines
}

/** What a line takes from the batches that were picked for it. */
function pickedFor(visit: Signed, item: NewSaleItem): Share[] {
  const { world } = visit
  const { ProductPackageID, SaleCount, OutItems } = item
  const { Name } = packed(world, ProductPackageID)
  const OutItemJson = item.OutItemJson || JSON.stringify(OutItems ?? [])
  const size = goods.size(world, ProductPackageID)
  const { count, allotted } = readLine(world, goods, ProductPackageID, SaleCount, { OutItemJson })
  const given = total(allotted.map((share) => share.count))
  // Counts of packages may have been rounded to two places.
  if (!allotted.length || cents(Math.abs(given - count) / size) > 0)
    throw new Refusal(-1, `【${Name}】各批次出库数量之和与发货数量不一致`)
  const shares = sharesOf(ownStock(visit, ProductPackageID), given, allotted)
  const locked = shares.find(({ line }) => isLocked(world, { StorageID: line.ID }))
  if (locked) throw new Refusal(-1, `批次 ${locked.line.BatchNo} 质检锁定，暂不能出库`)
  return shares
}

/** What batches lack of what a sale takes from them. */
const missing = (shares: Share[]): Share[] =>
  groups(shares, ({ line }) => line).flatMap((same) => {
    const [{ line }] = same
    const count = total([...same.map((share) => share.count), -line.SurplusCount])
    return count > 0 ? { line, count } : []
  })

const take = (line: SaleLine, shares: Share[], Creater: string) =>
  line.outs.push(
    ...shares.map(({ line: { ID }, count, remark = '' }) => ({
      StorageID: ID,
      count,
      remark,
      Creater,
    })),
  )

const settledByOrder = (world: World, number: string | undefined) =>
  number
    ? settlements(world).find(
        ({ kind, DemandBillNo }) => kind === 'sale' && DemandBillNo === number,
      )
    : undefined

/** How a form wants a sale to be settled; nothing when it leaves that to the order's audit. */
function termsFor(visit: Signed, sent: Sent, lines: SaleLine[]) {
  if (!hasTerms(sent)) return undefined
  if (settledByOrder(visit.world, sent.DemandBillNo))
    throw new Refusal(-1, '该订货单审核时已结算，请重新打开发货单')
  return readTerms(visit, 'sale', sent, priceOf(lines))
}

/** Settles goods that have left: as agreed, or by their order, or else they are owed. */
function settleGoods(visit: Signed, bill: SaleBill, cost: number) {
  const { world } = visit
  const byOrder = settledByOrder(world, bill.DemandBillNo)
  if (byOrder) {
    if (!byOrder.bills.includes(bill.BillNo)) byOrder.bills.push(bill.BillNo)
    return
  }
  const { ID, SalerName: name } = customerOf(world, bill.SalerID)
  const terms = bill.terms ? takeTerms(bill.terms, cost) : onCredit(cost)
  settle(visit, { kind: 'sale', Creater: bill.Creater, bills: [bill.BillNo] }, { ID, name }, terms)
}

/** Sells by hand: all goods leave from their batches and the money moves, or nothing happens. */
function register(sent: Request<'/api/bill/CreateSaleBill'>, visit: Signed) {
  const { world, member } = visit
  const lines = readLines(visit, sent)
  const terms = termsFor(visit, sent, lines)
  const bill = newBill(visit, { ...headOf(sent), SalerID: sent.SalerID, terms, lines })
  const picked = sent.Items.map((item) => pickedFor(visit, item))
  const cause: Cause = { Desc: '销售出库', BillNo: bill.BillNo, Loger: member.StaffName }
  if (settings(world).ProductSaleAutoInventory === '1')
    takeIn(world, missing(picked.flat()), { ...cause, Desc: '销售补录入库' })
  takeOut(world, picked.flat(), cause)
  for (const [index, line] of lines.entries()) take(line, picked[index], member.StaffName)
  saleBills(world).unshift(bill)
  settleGoods(visit, bill, priceOf(lines))
}

/** Publishes a sale for a device; nothing moves before its codes are submitted. */
function publish(sent: Request<'/api/bill/CreateSaleCollectTask'>, visit: Signed) {
  const { world } = visit
  const lines = readLines(visit, sent)
  const terms = termsFor(visit, sent, lines)
  const SyncDeviceID = sent.SyncDeviceID ?? ''
  if (!SyncDeviceID && settings(world).CodeCollectOutTaskSyncModel === '1')
    throw new Refusal(-1, '请选择采集设备')
  const task = { ...headOf(sent), ...forAnyDevice(), IsFromCode: 1, SyncDeviceID } as const
  saleBills(world).unshift(newBill(visit, { ...task, SalerID: sent.SalerID, terms, lines }))
}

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
function lineFor(visit: Signed, bill: SaleBill, ProductPackageID: string): SaleLine {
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
  leave({ Desc: '销售出库', BillNo: bill.BillNo, Loger: member.StaffName })
  const before = bill.isOpen ? 0 : priceOf(bill.lines)
  for (const { ProductPackageID, shares } of parcels)
    take(lineFor(visit, bill, ProductPackageID), shares, member.StaffName)
  for (const line of bill.lines) line.SaleCount = shipped(world, line)
  bill.isOpen = false
  if (!saleBills(world).includes(bill)) saleBills(world).unshift(bill)
  settleGoods(visit, bill, cents(priceOf(bill.lines) - before))
  return bill
}

export const saleOperations: Handlers = {
  '/api/bill/CreateSaleBill': register,
  '/api/bill/CreateSaleCollectTask': publish,
  '/api/bill/DelSaleBill': withdraw,
  '/api/Collect/DispatchSaleBillToCollectDevice': saleTasks.assign,
}
