import type { Request } from '../../src/records'
import type { NewRevokeInItem, RevokeInShare } from '../../src/records/returnBills'
import { $c, sumOf } from '../../src/utils/amounts/exact'
import { inUnits } from '../../src/utils/amounts/quantity'
import { now } from '../clock'
import { customerOf } from '../company/customers'
import { measureIn } from '../company/products'
import { settings } from '../company/settings'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { hasTerms, readTerms, refuseExcessRefund } from '../money/settlements'
import { recordReturn } from '../sales/returnedGoods'
import { saleBill } from '../sales/saleBills'
import { addStockLine, type Cause, type Share, stockWhere, takeIn } from '../stock'
import { packageInfo } from '../stock/items'
import type { ReturnBill, ReturnLine } from './returnBill'
import { refundFor, returnBills } from './returnBills'
import { inItemsOf, newReturn, returnLine, settledAtAudit, settleReturn } from './returning'
import {
  codesFor,
  ownRequest,
  ownWarehouse,
  type ReturnRequest,
  refuseMoreThanSold,
} from './returnRequests'
import { takeBackPackages } from './scannedReturns'

type Sent = Request<'/api/bill/CreateProductStorageRevokeBill'>

/** Returns the sent items in the order of a request's lines. Throws unless they match exactly. */
function itemsFor({ lines }: ReturnRequest, sent: NewRevokeInItem[]) {
  const left = [...sent]
  const items = lines.flatMap((line) => {
    const index = left.findIndex(
      (item) =>
        item.ProductPackageID === line.ProductPackageID &&
        $c(item.RevokeCount).value === line.RevokeCount &&
        $c(item.RevokePrice).value === line.RevokePrice,
    )
    return index < 0 ? [] : left.splice(index, 1)
  })
  if (left.length || items.length < lines.length)
    throw new Refusal(-1, '退货项目与退货申请单不一致，请重新打开')
  return items
}

/** Creates a line for goods without a return request. */
function freeLine(context: MemberContext, item: NewRevokeInItem): ReturnLine {
  const { ProductPackageID, Remark } = item
  const { Name } = packageInfo(context.world, ProductPackageID)
  const [RevokeCount, RevokePrice] = [item.RevokeCount, item.RevokePrice].map(
    (amount) => $c(amount).value,
  )
  if (!(RevokeCount > 0)) throw new Refusal(-1, `【${Name}】退货数量必须大于0`)
  if (RevokePrice < 0) throw new Refusal(-1, `【${Name}】退货单价不能小于0`)
  const RevokeRemark = Remark ?? ''
  return returnLine(context, {
    ProductPackageID,
    RevokeCount,
    RevokePrice,
    RevokeRemark,
    SaleBillNo: '',
  })
}

/** Creates a return bill for all goods of a request. */
const requestedBill = (
  context: MemberContext,
  request: ReturnRequest,
  WarehouseID: number,
): ReturnBill =>
  newReturn(context, {
    ApplyBillNo: request.BillNo,
    CustomerID: request.CustomerID,
    Creater: request.Creater,
    CreaterID: request.CreaterID,
    WarehouseID,
    Contact: request.Contact,
    ContactTel: request.ContactTel,
    ContactAddress: request.ContactAddress,
    StoreRemark: request.Remark,
    lines: request.lines.map((line) =>
      returnLine(context, { ...line, SaleBillNo: request.SaleBillNo }),
    ),
  })

/** Reads a form. Returns the bill, the sent items in the order of its lines, and its request, if any. */
function read(context: MemberContext, sent: Sent) {
  const { world } = context
  if (!sent.Items?.length) throw new Refusal(-1, '请添加退货项目')
  const request = sent.ApplyBillNo ? ownRequest(context, sent.ApplyBillNo, [0]) : undefined
  const { ID: WarehouseID } = ownWarehouse(context, sent.WarehouseID)
  const items = request ? itemsFor(request, sent.Items) : sent.Items
  if (request?.SaleBillNo)
    refuseMoreThanSold(world, saleBill(world, request.SaleBillNo), request.lines, request)
  const bill = request
    ? requestedBill(context, request, WarehouseID)
    : newReturn(context, {
        CustomerID: customerOf(world, sent.CustomerID).ID,
        WarehouseID,
        lines: items.map((item) => freeLine(context, item)),
      })
  if (!request && sent.Creater)
    Object.assign(bill, { Creater: sent.Creater, CreaterID: sent.CreaterID })
  if (hasTerms(sent)) {
    if (request && settledAtAudit(world, request.BillNo))
      throw new Refusal(-1, '该退货申请单审核时已结算，请重新打开')
    bill.terms = readTerms(context, 'return', sent, refundFor(bill.lines))
    refuseExcessRefund(world, request?.SaleBillNo ?? '', bill.terms.PaymentAmount)
  }
  Object.assign(bill, {
    BillTime: sent.BillTime || bill.BillTime,
    Contact: sent.Contact ?? '',
    ContactTel: sent.ContactTel ?? '',
    ContactAddress: sent.ContactAddress ?? '',
    DocUrls: sent.DocUrls ?? '',
    ThirdPartyBillNo: sent.ThirdPartyBillNo ?? '',
    StoreRemark: sent.StoreRemark ?? '',
  })
  return { bill, items, request }
}

/** A part of a line with its batch. New batches are given by their number. */
interface Part extends Omit<Share, 'line'> {
  batch: Share['line'] | string
}

/** Reads how a line is divided among batches. Throws if that doesn't add up to the returned quantity. */
function partsOf(
  { world }: MemberContext,
  { ProductPackageID, RevokeCount }: ReturnLine,
  { InItems, InItemJson }: NewRevokeInItem,
): Part[] {
  const sent: RevokeInShare[] = InItemJson ? JSON.parse(InItemJson) : (InItems ?? [])
  const { Name } = packageInfo(world, ProductPackageID)
  const measure = measureIn(world, ProductPackageID)
  const parts = sent.map(({ StorageID, InCount, InRemark: remark, ProduceBatchNo }) => {
    const count = inUnits(InCount, measure)
    const batch = Number(StorageID)
      ? stockWhere(world, { ItemID: ProductPackageID }).find(({ ID }) => ID === Number(StorageID))
      : ProduceBatchNo
    if (!batch) throw new Refusal(-1, `【${Name}】请选择入库批次`)
    if (!(count > 0)) throw new Refusal(-1, `【${Name}】各批次入库数量必须大于0`)
    return { batch, count, remark }
  })
  if (sumOf(sent.map(({ InCount }) => InCount)).value !== $c(RevokeCount).value)
    throw new Refusal(-1, `【${Name}】各批次入库数量之和与退货数量不一致`)
  return parts
}

/** Returns the stock line for a part, in any warehouse. New batches are created and not for sale. */
function placeFor({ world }: MemberContext, bill: ReturnBill, line: ReturnLine, part: Part): Share {
  const { batch, ...share } = part
  const { WarehouseID, BillNo } = bill
  if (typeof batch !== 'string') return { ...share, line: batch }
  const made = addStockLine(world, {
    ItemSource: 'ProductItem',
    ItemID: line.ProductPackageID,
    BatchNo: batch,
    WarehouseID,
    SingleAmount: 0,
    BillNo,
    BillTime: now(),
    ProductionDate: '',
    ExpireDate: '',
    SupplierID: null,
    Remark: share.remark ?? '',
    isKept: true,
  })
  return { ...share, line: made }
}

/** Records a return by hand: takes the goods into stock and moves the money, or changes nothing. */
function register(sent: Sent, context: MemberContext) {
  const { world, member } = context
  const { bill, items, request } = read(context, sent)
  const parts = bill.lines.map((line, index) => partsOf(context, line, items[index]))
  const cause: Cause = { Desc: '退货入库', BillNo: bill.BillNo, Loger: member.StaffName }
  for (const [index, line] of bill.lines.entries()) {
    const shares = parts[index].map((part) => placeFor(context, bill, line, part))
    takeIn(world, shares, cause)
    line.inItems = inItemsOf(context, shares)
    const { SaleBillNo, ProductPackageID } = line
    const parcel = { ProductPackageID, shares, SingleAmount: request?.lines[index].SingleAmount }
    if (SaleBillNo) recordReturn(world, SaleBillNo, parcel, cause, 'office')
  }
  returnBills(world).unshift(bill)
  settleReturn(context, bill)
  if (request) Object.assign(request, { BillStatus: 2, RevokeBillNo: bill.BillNo })
}

/** Publishes a return for devices. Nothing is booked until its codes are submitted. */
function publish(sent: Sent, context: MemberContext) {
  const { world } = context
  const { bill, request } = read(context, sent)
  const SyncDeviceID = sent.SyncDeviceID ?? ''
  if (!SyncDeviceID && settings(world).CodeCollectRevokeTaskSyncModel === '1')
    throw new Refusal(-1, '请选择采集设备')
  const open = { isOpen: true, IsFromCode: 1, InTime: '', StorageIner: '' } as const
  returnBills(world).unshift({ ...bill, ...open, SyncDeviceID })
  if (request) Object.assign(request, { BillStatus: 1, RevokeBillNo: bill.BillNo })
}

/** Takes back all goods of a request by their codes, without any payment. */
function acceptAll(
  { ApplyBillNo }: Request<'/api/bill/OneKeyAcceptReturnBill'>,
  context: MemberContext,
) {
  const { world } = context
  const request = ownRequest(context, ApplyBillNo, [0])
  const codes = codesFor(world, request)
  const bill = requestedBill(context, request, ownWarehouse(context, request.WarehouseID).ID)
  takeBackPackages(context, bill, codes)
  returnBills(world).unshift(bill)
  settledAtAudit(world, ApplyBillNo)?.bills.push(bill.BillNo)
  Object.assign(request, { BillStatus: 2, RevokeBillNo: bill.BillNo })
}

/** Operations by which the office takes returned goods into stock. */
export const returnEntry: Handlers = {
  '/api/bill/CreateProductStorageRevokeBill': register,
  '/api/bill/CreateProductStorageRevokeBillCollectTask': publish,
  '/api/bill/OneKeyAcceptReturnBill': acceptAll,
}
