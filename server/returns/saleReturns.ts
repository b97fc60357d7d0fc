import type { Request } from '../../src/records'
import { $c, sumOf } from '../../src/utils/amounts/exact'
import { inUnits } from '../../src/utils/amounts/quantity'
import { shownCount } from '../../src/utils/QLib/numbers'
import { billNo } from '../clock'
import { customerOf } from '../company/customers'
import { unitsIn } from '../company/products'
import { type Handlers, Refusal, type Signed } from '../handlers'
import { assertOwn, newNumber } from '../kept'
import { cents, payBack } from '../money/settlements'
import { freeCodes, heldOf, noteBack } from '../sales/comebacks'
import type { SaleBill } from '../sales/saleBill'
import { saleBill } from '../sales/saleBills'
import { stock, takeIn } from '../stock'
import { packed } from '../stock/wares'
import type { World } from '../world'
import { returnBills } from './returnBills'
import { returnsOf, saleReturns } from './returnHistory'
import { newReturn, returnLine } from './returning'
import { codesOf, refuseMore } from './returnRequests'
import { standingOf } from './saleWorth'

type Sent = Request<'/api/bill/CreateSaleRevokeBill'>

/** Reads the returned goods by batch. Throws if they exceed what the customer still has. */
function readShares(world: World, { lines }: SaleBill, Items: Sent['Items'] | undefined) {
  const wanted = (Items ?? []).filter(({ RevokeCount }) => $c(RevokeCount).value !== 0)
  if (!wanted.length) throw new Refusal(-1, '撤单退货必须包含退货产品,请重新输入退货数量')
  return wanted.map(({ StorageID, ProductPackageID, RevokeCount, RevokeRemark }) => {
    const sold = lines.find(
      (line) =>
        line.ProductPackageID === ProductPackageID &&
        line.outs.some((out) => out.StorageID === Number(StorageID)),
    )
    const out = sold?.outs.find((one) => one.StorageID === Number(StorageID))
    const line = stock(world).find(({ ID }) => ID === Number(StorageID))
    if (!sold || !out || !line) throw new Refusal(-1, '退货项目不在该发货单中')
    const size = unitsIn(world, ProductPackageID)
    const count = inUnits(RevokeCount, { size }, heldOf(out))
    const { Name, PackageUnit } = packed(world, ProductPackageID)
    if (!(count > 0) || count > heldOf(out)) {
      const left = shownCount($c(heldOf(out)).divide(size).value)
      throw new Refusal(-1, `【${Name}】剩余可退 ${left}${PackageUnit}，请重新填写退货数量`)
    }
    const item = {
      ...packed(world, ProductPackageID),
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
function takeBack(sent: Sent, visit: Signed) {
  const { world, member } = visit
  const bill = saleBill(world, sent.SaleBillNo)
  assertOwn(bill.StoreID, visit)
  if (bill.isOpen || bill.isCancelled) throw new Refusal(-1, '该发货单没有可退的产品')
  const shares = readShares(world, bill, sent.Items)
  refuseMore(world, bill, sent.Items)
  const cost = cents(sumOf(shares.map((share) => share.cost)))
  const { settled, ...standing } = standingOf(world, bill.BillNo)
  if (!settled.length) throw new Refusal(-1, '该发货单没有结算记录')
  const BillNo = billNo('XSTH', newNumber(visit))
  const { ID, SalerName: name } = customerOf(world, bill.SalerID)
  const terms = {
    offset: sent.DebtOffsetAmount,
    discount: sent.RevokeDiscountAmount,
    payment: sent.RevokeInComeAmount,
    StoreAccount: sent.StoreAccount,
    AccountID: sent.AccountID,
  }
  const StoreRemark = sent.StoreRemark ?? ''
  const about = { ...standing, cost, BillNo, StoreRemark }
  const BillInfo = payBack(visit, settled, { ID, name }, terms, about)
  const BillItems = shares.map(({ item }) => item)
  saleReturns(world).unshift({ SaleBillNo: bill.BillNo, BillInfo, BillItems })

  const cause = { Desc: '退货入库', BillNo, Loger: member.StaffName }
  takeIn(world, shares, cause)
  const lines = shares.map(({ line, count, sold, item }) => {
    const { ProductPackageID } = sold
    const share = { line, count, remark: item.RevokeRemark }
    noteBack(world, bill.BillNo, { ProductPackageID, shares: [share] }, cause, 'office')
    const back = { ...item, RevokePrice: sold.SingleAmount, SaleBillNo: bill.BillNo }
    return returnLine(visit, back, [share])
  })
  const [{ WarehouseID }] = shares.map(({ line }) => line)
  const made = { BillNo, CustomerID: ID, WarehouseID, StoreRemark, lines }
  returnBills(world).unshift(newReturn(visit, made))
  if (bill.lines.every(({ outs }) => outs.every((out) => heldOf(out) === 0))) {
    bill.isCancelled = true
    freeCodes(world, codesOf(world, bill), cause)
  }
}

export const saleReturnOperations: Handlers = {
  '/api/bill/CreateSaleRevokeBill': takeBack,
  '/api/bill/QuerySaleRevokeBills': ({ SaleBillNo }, { world }) => returnsOf(world, SaleBillNo),
}
