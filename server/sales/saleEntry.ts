import type { Request } from '../../src/records'
import type { NewSaleItem } from '../../src/records/sales'
import { $c } from '../../src/utils/amounts/exact'
import { withClockAt } from '../clock'
import { unitsIn } from '../company/products'
import { settings } from '../company/settings'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { cents, hasTerms, readTerms } from '../money/settlements'
import { unassigned } from '../scans/published'
import { type Cause, groupBy, type Share, takeIn, takeOut, total } from '../stock'
import { ownStock, readLine } from '../stock/bills'
import { goods, packageInfo } from '../stock/items'
import { sharesOf } from '../stock/sharing'
import { newNumber } from '../storedRecords'
import { leftToShip, shippableOrder } from './orders'
import type { SaleBill, SaleLine } from './saleBill'
import { priceOf, saleBills } from './saleBills'
import { addOutItems, newBill, refuseLocked, settledByOrder, settleGoods } from './selling'

type Sent = Request<'/api/bill/CreateSaleCollectTask'>

/** Reads the fields of a sale, except for its lines. Dates before the year 1000 mean now. */
export const headOf = (sent: Sent): Partial<SaleBill> => ({
  BillTime: sent.BillTime > '1000' ? sent.BillTime : undefined,
  Contact: sent.Contact,
  ContactTel: sent.ContactTel,
  ContactAddress: sent.ContactAddress,
  Creater: sent.Creater || sent.Principal || undefined,
  CreaterID: sent.CreaterID || sent.PrincipalID || undefined,
  DemandBillNo: sent.DemandBillNo,
  StoreRemark: sent.StoreRemark,
  SaleDocImgs: sent.SaleDocImgs,
  ThirdPartyBillNo: sent.ThirdPartyBillNo,
})

/** Reads the lines of a sale. Throws if they are invalid, or exceed what is left of the order. */
export function readLines(context: MemberContext, sent: Sent): SaleLine[] {
  const { world } = context
  if (!sent.Items?.length) throw new Refusal(-1, '请添加发货产品')
  const order = sent.DemandBillNo ? shippableOrder(context, sent.DemandBillNo) : undefined
  if (order && order.SalerID !== Number(sent.SalerID)) throw new Refusal(-1, '客户与订货单不一致')
  const lines = sent.Items.map((item): SaleLine => {
    const { Name } = packageInfo(world, item.ProductPackageID)
    const [SaleCount, SingleAmount] = [item.SaleCount, item.SingleAmount].map(
      (amount) => $c(amount).value,
    )
    if (!(SaleCount > 0)) throw new Refusal(-1, `【${Name}】发货数量必须大于0`)
    if (SingleAmount < 0) throw new Refusal(-1, `【${Name}】单价不能小于0`)
    return {
      ID: newNumber(context),
      ProductPackageID: item.ProductPackageID,
      SaleCount,
      SingleAmount,
      DemandItemID:
        Number(item.DemandItemID) ||
        (order?.lines.find((line) => line.ProductPackageID === item.ProductPackageID)?.ID ?? null),
      PackageRemark: item.PackageRemark ?? '',
      Remark: item.Remark ?? '',
      outItems: [],
    }
  })
  for (const same of groupBy(
    lines.filter(({ DemandItemID }) => DemandItemID),
    ({ DemandItemID }) => DemandItemID,
  )) {
    const [{ DemandItemID, ProductPackageID }] = same
    const ordered = order?.lines.find(({ ID }) => ID === DemandItemID)
    if (ordered?.ProductPackageID !== ProductPackageID)
      throw new Refusal(-1, '发货产品不在所选订货单中')
    const left = leftToShip(world, ordered)
    if (total(same.map(({ SaleCount }) => SaleCount)) > left) {
      const { Name, PackageUnit } = packageInfo(world, ProductPackageID)
      throw new Refusal(-1, `【${Name}】订单剩余待发货 ${left}${PackageUnit}，请重新选择订单`)
    }
  }
  return lines
}

/** Returns what a line takes from the batches that the user has chosen. */
function pickedFor(context: MemberContext, item: NewSaleItem): Share[] {
  const { world } = context
  const { ProductPackageID, SaleCount, OutItems } = item
  const { Name } = packageInfo(world, ProductPackageID)
  const OutItemJson = item.OutItemJson || JSON.stringify(OutItems ?? [])
  const size = unitsIn(world, ProductPackageID)
  const { count, allotted } = readLine(world, goods, ProductPackageID, SaleCount, { OutItemJson })
  const given = total(allotted.map((share) => share.count))
  // Counts of packages may have been rounded to two decimal places.
  if (!allotted.length || cents(Math.abs(given - count) / size) > 0)
    throw new Refusal(-1, `【${Name}】各批次出库数量之和与发货数量不一致`)
  const shares = sharesOf(ownStock(context, ProductPackageID), given, allotted)
  refuseLocked(world, shares)
  return shares
}

/** Returns the quantities that batches lack for a sale. */
const missing = (shares: Share[]): Share[] =>
  groupBy(shares, ({ line }) => line).flatMap((same) => {
    const [{ line }] = same
    const count = total([...same.map((share) => share.count), -line.SurplusCount])
    return count > 0 ? { line, count } : []
  })

/** Reads how a sale is to be settled. Undefined if the form contains no terms. */
function termsFor(context: MemberContext, sent: Sent, lines: SaleLine[]) {
  if (!hasTerms(sent)) return undefined
  if (settledByOrder(context.world, sent.DemandBillNo))
    throw new Refusal(-1, '该订货单审核时已结算，请重新打开发货单')
  return readTerms(context, 'sale', sent, priceOf(lines))
}

/** Records a sale by hand: takes the goods out of stock and moves the money, or changes nothing. */
function register(sent: Request<'/api/bill/CreateSaleBill'>, context: MemberContext) {
  const { world, member } = context
  const lines = readLines(context, sent)
  const terms = termsFor(context, sent, lines)
  const bill = newBill(context, { ...headOf(sent), SalerID: sent.SalerID, terms, lines })
  const picked = sent.Items.map((item) => pickedFor(context, item))
  const cause: Cause = { Desc: '销售出库', BillNo: bill.BillNo, Loger: member.StaffName }
  withClockAt(bill.BillTime, () => {
    if (settings(world).ProductSaleAutoInventory === '1')
      takeIn(world, missing(picked.flat()), { ...cause, Desc: '销售补录入库' })
    takeOut(world, picked.flat(), cause)
  })
  for (const [index, line] of lines.entries()) addOutItems(line, picked[index], member.StaffName)
  saleBills(world).unshift(bill)
  settleGoods(context, bill, priceOf(lines))
}

/** Publishes a sale for devices. Nothing is booked until its codes are submitted. */
function publish(sent: Request<'/api/bill/CreateSaleCollectTask'>, context: MemberContext) {
  const { world } = context
  const lines = readLines(context, sent)
  const terms = termsFor(context, sent, lines)
  const SyncDeviceID = sent.SyncDeviceID ?? ''
  if (!SyncDeviceID && settings(world).CodeCollectOutTaskSyncModel === '1')
    throw new Refusal(-1, '请选择采集设备')
  const task = { ...headOf(sent), ...unassigned(), IsFromCode: 1, SyncDeviceID } as const
  saleBills(world).unshift(newBill(context, { ...task, SalerID: sent.SalerID, terms, lines }))
}

export const saleOperations: Handlers = {
  '/api/bill/CreateSaleBill': register,
  '/api/bill/CreateSaleCollectTask': publish,
}
