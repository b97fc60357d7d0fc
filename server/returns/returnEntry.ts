import type { Request } from '../../src/records'
import type { NewRevokeInItem, RevokeInShare } from '../../src/records/returnBills'
import { $c } from '../../src/utils/amounts/exact'
import { inUnits } from '../../src/utils/amounts/quantity'
import { now } from '../clock'
import { customerOf } from '../company/customers'
import { unitsIn } from '../company/products'
import { settings } from '../company/settings'
import { type Handlers, Refusal, type Signed } from '../handlers'
import { hasTerms, readTerms, refusePayingMore } from '../money/settlements'
import { noteBack } from '../sales/comebacks'
import { saleBill } from '../sales/saleBills'
import { addLine, type Cause, type Share, stockAt, takeIn, total } from '../stock'
import { packed } from '../stock/wares'
import type { ReturnBill, ReturnLine } from './returnBill'
import { refundFor, returnBills } from './returnBills'
import { insOf, newReturn, returnLine, settledAtAudit, settleReturn } from './returning'
import { codesFor, own, ownWarehouse, type ReturnRequest, refuseMore } from './returnRequests'
import { bringBack } from './scannedReturns'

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
function freeLine(visit: Signed, item: NewRevokeInItem): ReturnLine {
  const { ProductPackageID, Remark } = item
  const { Name } = packed(visit.world, ProductPackageID)
  const [RevokeCount, RevokePrice] = [item.RevokeCount, item.RevokePrice].map(
    (amount) => $c(amount).value,
  )
  if (!(RevokeCount > 0)) throw new Refusal(-1, `【${Name}】退货数量必须大于0`)
  if (RevokePrice < 0) throw new Refusal(-1, `【${Name}】退货单价不能小于0`)
  const RevokeRemark = Remark ?? ''
  return returnLine(visit, {
    ProductPackageID,
    RevokeCount,
    RevokePrice,
    RevokeRemark,
    SaleBillNo: '',
  })
}

/** Creates a return bill for all goods of a request. */
const requestedBill = (visit: Signed, request: ReturnRequest, WarehouseID: number): ReturnBill =>
  newReturn(visit, {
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
      returnLine(visit, { ...line, SaleBillNo: request.SaleBillNo }),
    ),
  })

/** Reads a form. Returns the bill, the sent items in the order of its lines, and its request, if any. */
function read(visit: Signed, sent: Sent) {
  const { world } = visit
  if (!sent.Items?.length) throw new Refusal(-1, '请添加退货项目')
  const request = sent.ApplyBillNo ? own(visit, sent.ApplyBillNo, [0]) : undefined
  const { ID: WarehouseID } = ownWarehouse(visit, sent.WarehouseID)
  const items = request ? itemsFor(request, sent.Items) : sent.Items
  if (request?.SaleBillNo)
    refuseMore(world, saleBill(world, request.SaleBillNo), request.lines, request)
  const bill = request
    ? requestedBill(visit, request, WarehouseID)
    : newReturn(visit, {
        CustomerID: customerOf(world, sent.CustomerID).ID,
        WarehouseID,
        lines: items.map((item) => freeLine(visit, item)),
      })
  if (!request && sent.Creater)
    Object.assign(bill, { Creater: sent.Creater, CreaterID: sent.CreaterID })
  if (hasTerms(sent)) {
    if (request && settledAtAudit(world, request.BillNo))
      throw new Refusal(-1, '该退货申请单审核时已结算，请重新打开')
    bill.terms = readTerms(visit, 'return', sent, refundFor(bill.lines))
    refusePayingMore(world, request?.SaleBillNo ?? '', bill.terms.PaymentAmount)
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
  { world }: Signed,
  { ProductPackageID, RevokeCount }: ReturnLine,
  { InItems, InItemJson }: NewRevokeInItem,
): Part[] {
  const sent: RevokeInShare[] = InItemJson ? JSON.parse(InItemJson) : (InItems ?? [])
  const { Name } = packed(world, ProductPackageID)
  const measure = { size: unitsIn(world, ProductPackageID) }
  const parts = sent.map(({ StorageID, InCount, InRemark: remark, ProduceBatchNo }) => {
    const count = inUnits(InCount, measure)
    const batch = Number(StorageID)
      ? stockAt(world, { ItemID: ProductPackageID }).find(({ ID }) => ID === Number(StorageID))
      : ProduceBatchNo
    if (!batch) throw new Refusal(-1, `【${Name}】请选择入库批次`)
    if (!(count > 0)) throw new Refusal(-1, `【${Name}】各批次入库数量必须大于0`)
    return { batch, count, remark }
  })
  if (total(parts.map(({ count }) => count)) !== inUnits(RevokeCount, measure))
    throw new Refusal(-1, `【${Name}】各批次入库数量之和与退货数量不一致`)
  return parts
}

/** Returns the stock entry for a part, in any warehouse. New batches are created and not for sale. */
function placeFor({ world }: Signed, bill: ReturnBill, line: ReturnLine, part: Part): Share {
  const { batch, ...share } = part
  const { WarehouseID, BillNo } = bill
  if (typeof batch !== 'string') return { ...share, line: batch }
  const made = addLine(world, {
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
function register(sent: Sent, visit: Signed) {
  const { world, member } = visit
  const { bill, items, request } = read(visit, sent)
  const parts = bill.lines.map((line, index) => partsOf(visit, line, items[index]))
  const cause: Cause = { Desc: '退货入库', BillNo: bill.BillNo, Loger: member.StaffName }
  for (const [index, line] of bill.lines.entries()) {
    const shares = parts[index].map((part) => placeFor(visit, bill, line, part))
    takeIn(world, shares, cause)
    line.ins = insOf(visit, shares)
    const { SaleBillNo, ProductPackageID } = line
    if (SaleBillNo) noteBack(world, SaleBillNo, { ProductPackageID, shares }, cause, 'office')
  }
  returnBills(world).unshift(bill)
  settleReturn(visit, bill)
  if (request) Object.assign(request, { BillStatus: 2, RevokeBillNo: bill.BillNo })
}

/** Publishes a return for devices. Nothing is booked until its codes are submitted. */
function publish(sent: Sent, visit: Signed) {
  const { world } = visit
  const { bill, request } = read(visit, sent)
  const SyncDeviceID = sent.SyncDeviceID ?? ''
  if (!SyncDeviceID && settings(world).CodeCollectRevokeTaskSyncModel === '1')
    throw new Refusal(-1, '请选择采集设备')
  const open = { isOpen: true, IsFromCode: 1, InTime: '', StorageIner: '' } as const
  returnBills(world).unshift({ ...bill, ...open, SyncDeviceID })
  if (request) Object.assign(request, { BillStatus: 1, RevokeBillNo: bill.BillNo })
}

/** Takes back all goods of a request by their codes, without any payment. */
function acceptAll({ ApplyBillNo }: Request<'/api/bill/OneKeyAcceptReturnBill'>, visit: Signed) {
  const { world } = visit
  const request = own(visit, ApplyBillNo, [0])
  const codes = codesFor(world, request)
  const bill = requestedBill(visit, request, ownWarehouse(visit, request.WarehouseID).ID)
  bringBack(visit, bill, codes)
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
