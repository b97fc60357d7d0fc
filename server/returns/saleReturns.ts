import type { Request } from '../../src/records'
import { $c, sumOf } from '../../src/utils/amounts/exact'
import { inUnits } from '../../src/utils/amounts/quantity'
import { shownCount } from '../../src/utils/QLib/numbers'
import { billNo } from '../clock'
import { customerOf } from '../company/customers'
import { measureIn } from '../company/products'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { cents, payBack } from '../money/settlements'
import { freeCodes, recordReturn, unreturnedCount } from '../sales/returnedGoods'
import type { SaleBill } from '../sales/saleBill'
import { saleBill } from '../sales/saleBills'
import { stock, takeIn } from '../stock'
import { packageInfo } from '../stock/items'
import { assertOwn, newNumber } from '../storedRecords'
import type { World } from '../world'
import { balanceOf } from './balance'
import { returnBills } from './returnBills'
import { officeReturns, returnsOf } from './returnHistory'
import { newReturn, returnLine } from './returning'
import { codesOf, refuseMoreThanSold } from './returnRequests'

type Sent = Request<'/api/bill/CreateSaleRevokeBill'>

/** Reads the returned goods by batch. Throws if they exceed what the customer still has. */
function readShares(world: World, { lines }: SaleBill, Items: Sent['Items'] | undefined) {
  const wanted = (Items ?? []).filter(({ RevokeCount }) => $c(RevokeCount).value !== 0)
  if (!wanted.length) throw new Refusal(-1, '撤单退货必须包含退货产品,请重新输入退货数量')
  return wanted.map(({ StorageID, ProductPackageID, RevokeCount, RevokeRemark, SingleAmount }) => {
    const sold = lines.find(
      (line) =>
        line.ProductPackageID === ProductPackageID &&
        line.SingleAmount === Number(SingleAmount) &&
        line.outItems.some((out) => out.StorageID === Number(StorageID)),
    )
    const out = sold?.outItems.find((one) => one.StorageID === Number(StorageID))
    const line = stock(world).find(({ ID }) => ID === Number(StorageID))
    if (!sold || !out || !line) throw new Refusal(-1, '退货项目不在该发货单中')
    const measure = measureIn(world, ProductPackageID)
    const count = inUnits(RevokeCount, measure, unreturnedCount(out))
    const { Name, PackageUnit } = packageInfo(world, ProductPackageID)
    if (!(count > 0) || count > unreturnedCount(out)) {
      const left = shownCount($c(unreturnedCount(out)).divide(measure.size).value)
      throw new Refusal(-1, `【${Name}】剩余可退 ${left}${PackageUnit}，请重新填写退货数量`)
    }
    const item = {
      ...packageInfo(world, ProductPackageID),
      HisRevokeCount: 0,
      RevokeCount: $c(RevokeCount).value,
      RevokeRemark: RevokeRemark ?? '',
    }
    return { line, sold, item, count, cost: $c(RevokeCount).multiply(sold.SingleAmount) }
  })
}

/**
 * Takes back goods of a sale without scanning them: they return to the batches they came from. Once
 * everything is back, the sale is cancelled and its codes can be sold again.
 */
function takeBack(sent: Sent, context: MemberContext) {
  const { world, member } = context
  const bill = saleBill(world, sent.SaleBillNo)
  assertOwn(bill.StoreID, context)
  if (bill.isOpen || bill.isCancelled) throw new Refusal(-1, '该发货单没有可退的产品')
  const shares = readShares(world, bill, sent.Items)
  refuseMoreThanSold(world, bill, sent.Items)
  const cost = cents(sumOf(shares.map((share) => share.cost)))
  const { settled, ...balance } = balanceOf(world, bill)
  if (!settled.length) throw new Refusal(-1, '该发货单没有结算记录')
  const BillNo = billNo('XSTH', newNumber(context))
  const { ID, SalerName: name } = customerOf(world, bill.SalerID)
  const terms = {
    offset: sent.DebtOffsetAmount,
    discount: sent.RevokeDiscountAmount,
    payment: sent.RevokeInComeAmount,
    StoreAccount: sent.StoreAccount,
    AccountID: sent.AccountID,
  }
  const StoreRemark = sent.StoreRemark ?? ''
  const about = { ...balance, cost, BillNo, StoreRemark }
  const BillInfo = payBack(context, settled, { ID, name }, terms, about)
  const BillItems = shares.map(({ item }) => item)
  officeReturns(world).unshift({ SaleBillNo: bill.BillNo, BillInfo, BillItems })

  const cause = { Desc: '退货入库', BillNo, Loger: member.StaffName }
  takeIn(world, shares, cause)
  const lines = shares.map(({ line, count, sold, item }) => {
    const { ProductPackageID, SingleAmount } = sold
    const share = { line, count, remark: item.RevokeRemark }
    const parcel = { ProductPackageID, shares: [share], SingleAmount }
    recordReturn(world, bill.BillNo, parcel, cause, 'office')
    const back = { ...item, RevokePrice: SingleAmount, SaleBillNo: bill.BillNo }
    return returnLine(context, back, [share])
  })
  const [{ WarehouseID }] = shares.map(({ line }) => line)
  const made = { BillNo, CustomerID: ID, WarehouseID, StoreRemark, lines }
  returnBills(world).unshift(newReturn(context, made))
  if (bill.lines.every(({ outItems }) => outItems.every((out) => unreturnedCount(out) === 0))) {
    bill.isCancelled = true
    freeCodes(world, codesOf(world, bill), cause)
  }
}

export const saleReturnOperations: Handlers = {
  '/api/bill/CreateSaleRevokeBill': takeBack,
  '/api/bill/QuerySaleRevokeBills': ({ SaleBillNo }, { world }) => returnsOf(world, SaleBillNo),
}
