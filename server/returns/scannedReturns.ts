import { $c } from '../../src/utils/amounts/exact'
import { now } from '../clock'
import { customerOf } from '../company/customers'
import { unitsIn } from '../company/products'
import { Refusal, type Signed } from '../handlers'
import { settleUnasked } from '../money/settlements'
import { isRecall } from '../recalls/recalls'
import { heldOf, type Returned, stillOut, takeBackCodes } from '../sales/comebacks'
import { saleBill } from '../sales/saleBills'
import { parcelsOf } from '../sales/scannedSales'
import { badCode } from '../scans/checkedCodes'
import { ledger, loadOf, packageOfCode } from '../scans/ledger'
import { groups, type Share, total } from '../stock'
import { inPackages, packed, usualPrice } from '../stock/wares'
import type { World } from '../world'
import type { ReturnBill, ReturnLine } from './returnBill'
import { refundFor, returnBills, returnTasks, salesOf } from './returnBills'
import { insOf, newReturn, returnLine, settleReturn } from './returning'
import { requested, requestsFor, returnRequests } from './returnRequests'
import { worthOf } from './saleWorth'

/** Returns the sale line of a package, which may have been sold as part of a larger one. */
function soldBy(world: World, sale: string, ProductPackageID: string) {
  const { ProductID } = packed(world, ProductPackageID)
  const { lines } = saleBill(world, sale)
  return (
    lines.find((line) => line.ProductPackageID === ProductPackageID) ??
    lines.find((line) => packed(world, line.ProductPackageID).ProductID === ProductID)
  )
}

/** Returns the unrounded price of a package in its sale, as it may be a third of a box. */
function soldFor(world: World, { SaleBillNo, ProductPackageID }: Returned) {
  const line = soldBy(world, SaleBillNo, ProductPackageID)
  if (!line) return usualPrice(world, ProductPackageID)
  const [part, whole] = [ProductPackageID, line.ProductPackageID].map((id) => unitsIn(world, id))
  return $c(line.SingleAmount).multiply(part).divide(whole).value
}

const isSame =
  (field: 'ProductPackageID' | 'ProductID', world: World, ProductPackageID: string) =>
  (line: Pick<ReturnLine, 'ProductPackageID'>) =>
    packed(world, line.ProductPackageID)[field] === packed(world, ProductPackageID)[field]

/** Takes packages into stock with a bill. Returns false if the office had already taken all of them back. */
export function bringBack(visit: Signed, bill: ReturnBill, codes: string[]): boolean {
  const { world, member } = visit
  const { BillNo, WarehouseID } = bill
  const cause = { Desc: '退货入库', BillNo, Loger: member.StaffName }
  const missing = new Map(bill.lines.map((line) => [line, unitsOf(world, line)]))
  const returned = takeBackCodes(world, codes, WarehouseID, cause, salesOf(bill)[0])
  for (const parcel of returned) {
    const { ProductPackageID } = parcel
    // Lines for the same package first, then those for the same product. Each takes what it asks for.
    const asked = new Set([
      ...[...missing.keys()].filter(isSame('ProductPackageID', world, ProductPackageID)),
      ...[...missing.keys()].filter(isSame('ProductID', world, ProductPackageID)),
    ])
    const others = parcel.shares.flatMap((share): Share | [] => {
      let rest = share.count
      for (const line of asked) {
        const count = Math.min(rest, missing.get(line) ?? 0)
        if (count > 0) line.ins.push(...insOf(visit, [{ ...share, count }]))
        missing.set(line, total([missing.get(line) ?? 0, -count]))
        rest = total([rest, -count])
      }
      return rest > 0 ? { ...share, count: rest } : []
    })
    if (!others.length) continue
    const found = { ...parcel, RevokeCount: 0, RevokePrice: soldFor(world, parcel) }
    bill.lines.push(returnLine(visit, { ...found, RevokeRemark: '' }, others))
  }
  for (const line of bill.lines) {
    const units = total(line.ins.map(({ count }) => count))
    line.RevokeCount = inPackages(world, line.ProductPackageID, units)
  }
  Object.assign(bill, { isOpen: false, InTime: now(), StorageIner: member.StaffName })
  return returned.length > 0
}

const unitsOf = (world: World, { ProductPackageID, RevokeCount }: ReturnLine) =>
  $c(RevokeCount).multiply(unitsIn(world, ProductPackageID)).value

/** Throws if there is more of a product than its bill asks for. */
export function refuseExcess(world: World, TaskID: string, codes: string[]) {
  const bill = returnTasks.find(world, TaskID)
  if (!bill) return
  const parcels = parcelsOf(world, codes)
  for (const { ProductPackageID } of parcels) {
    const isOfProduct = isSame('ProductID', world, ProductPackageID)
    const coming = parcels.filter(isOfProduct)
    const asked = bill.lines.filter(isOfProduct).map((line) => unitsOf(world, line))
    const units = coming.flatMap(({ shares }) => shares.map(({ count }) => count))
    if (total(units) > total(asked)) {
      const { Name } = packed(world, ProductPackageID)
      throw new Refusal(-1, `【${Name}】采集数量超过退货单的数量`)
    }
  }
}

/**
 * Throws if codes exceed what their customer still has, or if an open request asks for their goods. Its money
 * may have moved at the audit, and it could never be completed.
 */
export function refuseTaken(world: World, TaskID: string, codes: string[]) {
  const task = returnTasks.find(world, TaskID)
  const own = returnRequests(world).find(({ BillNo }) => BillNo === task?.ApplyBillNo)
  const saleAndPackage = (code: string) => {
    const { ProductPackageID } = packageOfCode(world, ledger(world)[code])
    const { BillNo } = ledger(world)[code]
    return [BillNo, soldBy(world, BillNo, ProductPackageID)?.ProductPackageID ?? ''] as const
  }
  const coming = stillOut(world, codes, task && salesOf(task)[0])
  for (const same of groups(coming, (code) => saleAndPackage(code).join())) {
    const [sale, ProductPackageID] = saleAndPackage(same[0])
    const outs = saleBill(world, sale).lines.flatMap((line) =>
      line.ProductPackageID === ProductPackageID ? line.outs : [],
    )
    if (!outs.length) continue
    const left = total([
      ...outs.map(heldOf),
      ...loadOf(world, same).shares.map(({ count }) => -count),
    ])
    const code = same[same.length - 1]
    const isRecalled = outs.some(({ back }) => back.some(({ BillNo }) => isRecall(world, BillNo)))
    if (left < 0 && isRecalled) throw badCode(code, '的产品已登记召回处置，不能再退货')
    if (left < 0) throw badCode(code, '内已有产品退货，请扫描其中的小包装')
    const requests = requestsFor(world, sale, ProductPackageID, own)
    if (
      left <
      $c(requested(requests, ProductPackageID)).multiply(unitsIn(world, ProductPackageID)).value
    )
      throw badCode(code, `的产品已申请退货，请按退货申请单 ${requests[0].BillNo} 入库`)
  }
}

/** What a device reports about scanned goods. */
interface ReturnedTask {
  TaskID?: string
  /** The customer who returns the goods; by default, the buyer. */
  CustomerID?: number
  WarehouseID: number
  device?: string
}

/**
 * Takes scanned goods into stock and settles them, with the bill that the office has published or with a new
 * one.
 */
export function takeBackScanned(
  visit: Signed,
  { TaskID = '', CustomerID, WarehouseID, device = '' }: ReturnedTask,
  codes: string[],
) {
  const { world } = visit
  refuseTaken(world, TaskID, codes)
  const task = returnTasks.toBook(world, TaskID, device)
  if (task) {
    Object.assign(task, { WarehouseID, holder: device })
    bringBack(visit, task, codes)
    settleReturn(visit, task)
    const request = returnRequests(world).find(({ BillNo }) => BillNo === task.ApplyBillNo)
    if (request) request.BillStatus = 2
    return
  }
  const holderOf = (code: string) =>
    CustomerID || saleBill(world, ledger(world)[code].BillNo).SalerID
  const parts = groups(codes, holderOf).map((same) => ({ same, CustomerID: holderOf(same[0]) }))
  for (const { same, CustomerID } of parts) {
    const head = { CustomerID, WarehouseID, IsFromCode: 1, holder: device } as const
    const bill = newReturn(visit, { ...head, lines: [] })
    if (!bringBack(visit, bill, same)) continue
    settleBySales(visit, bill)
    returnBills(world).unshift(bill)
  }
}

/** Settles a return without agreed terms: the value of the goods follows from how each sale was paid. */
function settleBySales(visit: Signed, { BillNo, CustomerID, Creater, lines }: ReturnBill) {
  const { world } = visit
  const { ID, SalerName: name } = customerOf(world, CustomerID)
  for (const same of groups(lines, (line) => line.SaleBillNo)) {
    const [{ SaleBillNo }] = same
    const settled = { kind: 'return' as const, Creater, bills: [BillNo], SaleBillNo }
    const worth = worthOf(world, saleBill(world, SaleBillNo), refundFor(same))
    settleUnasked(visit, settled, { ID, name }, worth)
  }
}
