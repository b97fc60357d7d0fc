import { $c } from '../../src/utils/amounts/exact'
import { now } from '../clock'
import { customerOf } from '../company/customers'
import { unitsIn } from '../company/products'
import { type MemberContext, Refusal } from '../handlers'
import { settleWithoutRequest } from '../money/settlements'
import { isRecall } from '../recalls/recalls'
import {
  type ReturnedParcel,
  stillOut,
  takeBackCodes,
  unreturnedCount,
} from '../sales/returnedGoods'
import { saleBill } from '../sales/saleBills'
import { parcelsOf } from '../sales/scannedSales'
import { badCode } from '../scans/checkedCodes'
import { allContentsOf, ledger, packageOfCode } from '../scans/ledger'
import { groupBy, type Share, total } from '../stock'
import { inPackages, packageInfo, usualPrice } from '../stock/items'
import type { World } from '../world'
import { splitRefund } from './balance'
import type { ReturnBill, ReturnLine } from './returnBill'
import { refundFor, returnBills, returnTasks, salesOf } from './returnBills'
import { inItemsOf, newReturn, returnLine, settleReturn } from './returning'
import { requested, requestsFor, returnRequests } from './returnRequests'

/** Returns the sale line of a package, which may have been sold as part of a larger one. */
function soldBy(world: World, sale: string, ProductPackageID: string) {
  const { ProductID } = packageInfo(world, ProductPackageID)
  const { lines } = saleBill(world, sale)
  return (
    lines.find((line) => line.ProductPackageID === ProductPackageID) ??
    lines.find((line) => packageInfo(world, line.ProductPackageID).ProductID === ProductID)
  )
}

/** Returns the unrounded price of a package in its sale, as it may be a third of a box. */
function soldFor(world: World, { SaleBillNo, ProductPackageID }: ReturnedParcel) {
  const line = soldBy(world, SaleBillNo, ProductPackageID)
  if (!line) return usualPrice(world, ProductPackageID)
  const [part, whole] = [ProductPackageID, line.ProductPackageID].map((id) => unitsIn(world, id))
  return $c(line.SingleAmount).multiply(part).divide(whole).value
}

const isSame =
  (field: 'ProductPackageID' | 'ProductID', world: World, ProductPackageID: string) =>
  (line: Pick<ReturnLine, 'ProductPackageID'>) =>
    packageInfo(world, line.ProductPackageID)[field] === packageInfo(world, ProductPackageID)[field]

/** Takes packages into stock with a bill. Returns false if the office had already taken all of them back. */
export function takeBackPackages(
  context: MemberContext,
  bill: ReturnBill,
  codes: string[],
): boolean {
  const { world, member } = context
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
        if (count > 0) line.inItems.push(...inItemsOf(context, [{ ...share, count }]))
        missing.set(line, total([missing.get(line) ?? 0, -count]))
        rest = total([rest, -count])
      }
      return rest > 0 ? { ...share, count: rest } : []
    })
    if (!others.length) continue
    const found = { ...parcel, RevokeCount: 0, RevokePrice: soldFor(world, parcel) }
    bill.lines.push(returnLine(context, { ...found, RevokeRemark: '' }, others))
  }
  for (const line of bill.lines) {
    const units = total(line.inItems.map(({ count }) => count))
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
      const { Name } = packageInfo(world, ProductPackageID)
      throw new Refusal(-1, `【${Name}】采集数量超过退货单的数量`)
    }
  }
}

/**
 * Throws if codes exceed what their customer still has, or if an open request asks for their goods. Its money
 * may have moved at the audit, and it could never be completed.
 */
export function refuseUnreturnable(world: World, TaskID: string, codes: string[]) {
  const task = returnTasks.find(world, TaskID)
  const own = returnRequests(world).find(({ BillNo }) => BillNo === task?.ApplyBillNo)
  const saleAndPackage = (code: string) => {
    const { ProductPackageID } = packageOfCode(world, ledger(world)[code])
    const { BillNo } = ledger(world)[code]
    return [BillNo, soldBy(world, BillNo, ProductPackageID)?.ProductPackageID ?? ''] as const
  }
  const coming = stillOut(world, codes, task && salesOf(task)[0])
  for (const same of groupBy(coming, (code) => saleAndPackage(code).join())) {
    const [sale, ProductPackageID] = saleAndPackage(same[0])
    const outs = saleBill(world, sale).lines.flatMap((line) =>
      line.ProductPackageID === ProductPackageID ? line.outItems : [],
    )
    if (!outs.length) continue
    const left = total([
      ...outs.map(unreturnedCount),
      ...allContentsOf(world, same).shares.map(({ count }) => -count),
    ])
    const code = same[same.length - 1]
    const isRecalled = outs.some(({ returns }) =>
      returns.some(({ BillNo }) => isRecall(world, BillNo)),
    )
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
  /** The date that the user has chosen; by default, now. */
  BillTime?: string
  device?: string
}

/**
 * Takes scanned goods into stock and settles them, with the bill that the office has published or with a new
 * one.
 */
export function takeBackScanned(
  context: MemberContext,
  { TaskID = '', CustomerID, WarehouseID, BillTime, device = '' }: ReturnedTask,
  codes: string[],
) {
  const { world } = context
  refuseUnreturnable(world, TaskID, codes)
  const task = returnTasks.toBook(world, TaskID, device)
  if (task) {
    Object.assign(task, { WarehouseID, holder: device })
    takeBackPackages(context, task, codes)
    settleReturn(context, task)
    const request = returnRequests(world).find(({ BillNo }) => BillNo === task.ApplyBillNo)
    if (request) request.BillStatus = 2
    return
  }
  const senderOf = (code: string) =>
    CustomerID || saleBill(world, ledger(world)[code].BillNo).SalerID
  for (const same of groupBy(codes, senderOf)) {
    const CustomerID = senderOf(same[0])
    const head = { CustomerID, WarehouseID, IsFromCode: 1, holder: device } as const
    const bill = newReturn(context, { ...head, BillTime: BillTime ?? now(), lines: [] })
    if (!takeBackPackages(context, bill, same)) continue
    settleBySales(context, bill)
    returnBills(world).unshift(bill)
  }
}

/** Settles a return without agreed terms: the value of the goods follows from how each sale was paid. */
function settleBySales(context: MemberContext, { BillNo, CustomerID, Creater, lines }: ReturnBill) {
  const { world } = context
  const { ID, SalerName: name } = customerOf(world, CustomerID)
  for (const same of groupBy(lines, (line) => line.SaleBillNo)) {
    const [{ SaleBillNo }] = same
    const settled = { kind: 'return' as const, Creater, bills: [BillNo], SaleBillNo }
    const refund = splitRefund(world, saleBill(world, SaleBillNo), refundFor(same))
    settleWithoutRequest(context, settled, { ID, name }, refund)
  }
}
