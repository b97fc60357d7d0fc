import type { PurchaseAmounts, SaleAmounts } from '../../src/records/report'
import { customerOf } from '../company/customers'
import { plans } from '../company/plans'
import { suppliers } from '../company/suppliers'
import { inTonnes } from '../company/trade'
import type { MemberContext } from '../handlers'
import {
  cents,
  openDebt,
  type SettlementBill,
  settlements,
  settlementsOf,
} from '../money/settlements'
import { purchaseReturns } from '../purchases/purchaseReturns'
import { purchases } from '../purchases/purchases'
import { officeReturns } from '../returns/returnHistory'
import { returnedPrice, unreturnedCount } from '../sales/returnedGoods'
import { priceOf, saleBill, soldBills } from '../sales/saleBills'
import { costOf, stock, stockWhere, total } from '../stock'
import { inPackages, materialOf, packageInfo } from '../stock/items'
import { isVisibleTo } from '../storedRecords'
import type { World } from '../world'

/** Produced or sold goods. Weights are in tonnes. */
interface Weighed {
  date: string
  product: string
  weight: number
}

interface Sale {
  date: string
  customer: string
  amount: number
  profit: number
}

function weigh(world: World, ProductPackageID: string, count: number) {
  const { Name: product, PackageWeight, LiteWeightUnit } = packageInfo(world, ProductPackageID)
  return { product, weight: inTonnes(PackageWeight * count, LiteWeightUnit) }
}

export const madeGoods = (context: MemberContext): (Weighed & { plan: string })[] =>
  stockWhere(context.world, { ItemSource: 'ProductItem' })
    .filter(isVisibleTo(context))
    .map((line) => ({
      ...weigh(
        context.world,
        line.ItemID,
        inPackages(context.world, line.ItemID, line.MadeOrBoughtCount),
      ),
      date: line.ProductionDate || line.BillTime,
      plan: line.BillNo,
    }))

/** Returns planned goods. Goods produced without a known plan count as planned. */
export const plannedGoods = (context: MemberContext): Weighed[] => {
  const known = plans(context.world).filter(isVisibleTo(context))
  const numbers = new Set(known.map(({ ProducePlanID }) => ProducePlanID))
  return [
    ...known
      .filter(({ PlanStatus: status }) => status >= 0)
      .map((plan) => ({
        ...weigh(context.world, plan.ProductPackageID, Number(plan.PlanWeight)),
        date: plan.CreateTime,
      })),
    ...madeGoods(context).filter(({ plan }) => !numbers.has(plan)),
  ]
}

const visibleSales = (context: MemberContext) =>
  soldBills(context.world).filter(isVisibleTo(context))

export const soldGoods = (context: MemberContext): Weighed[] =>
  visibleSales(context).flatMap(({ BillTime: date, lines }) =>
    lines.map(({ ProductPackageID, SaleCount }) => ({
      ...weigh(context.world, ProductPackageID, SaleCount),
      date,
    })),
  )

export function sales(context: MemberContext): Sale[] {
  const { world } = context
  const stored = new Map(stock(world).map((line) => [line.ID, line]))
  return visibleSales(context).map((bill) => {
    // Goods that came back have earned nothing.
    const shares = bill.lines.flatMap(({ outItems }) =>
      outItems.flatMap((out) => {
        const line = stored.get(out.StorageID)
        return line ? { line, count: unreturnedCount(out) } : []
      }),
    )
    const amount = priceOf(bill.lines)
    return {
      date: bill.BillTime,
      customer: customerOf(world, bill.SalerID).SalerName,
      amount,
      profit: amount - returnedPrice(world, bill) - costOf(shares),
    }
  })
}

type IsWithin = (date: string) => boolean

const sum = <Row>(rows: readonly Row[], amount: (row: Row) => number) =>
  cents(total(rows.map(amount)))

const settled = (context: MemberContext, wanted: SettlementBill['kind']) =>
  settlements(context.world)
    .filter(({ kind, isCancelled }) => kind === wanted && !isCancelled)
    .filter(isVisibleTo(context))

/** Returns the money paid for bills of a kind, immediately or to repay a debt. */
const paid = (context: MemberContext, kind: SettlementBill['kind'], isWithin: IsWithin) =>
  sum(settled(context, kind), ({ BillTime, PaymentAmount, isPrepaid, refunds }) =>
    total([
      isWithin(BillTime) && !isPrepaid ? PaymentAmount : 0,
      ...refunds.map((refund) => (isWithin(refund.BillTime) ? refund.DebtRefundPaymentAmount : 0)),
    ]),
  )

/** Returns the money paid back for returned goods. */
const paidBack = (
  returns: { BillInfo: { BillTime: string; RevokeInComeAmount: number } }[],
  isWithin: IsWithin,
) => sum(returns, ({ BillInfo }) => (isWithin(BillInfo.BillTime) ? BillInfo.RevokeInComeAmount : 0))

/** Returns the discount on goods that haven't come back. */
function lastingDiscount(world: World, { bills, TotalAmount, DiscountAmount }: SettlementBill) {
  if (!DiscountAmount) return 0
  const returned = total(bills.map((number) => returnedPrice(world, saleBill(world, number))))
  return (DiscountAmount * Math.max(TotalAmount - returned, 0)) / TotalAmount
}

export function saleAmounts(context: MemberContext, isWithin: IsWithin): SaleAmounts {
  const sold = sales(context).filter(({ date }) => isWithin(date))
  const bills = settled(context, 'sale').filter(({ BillTime }) => isWithin(BillTime))
  const returns = officeReturns(context.world).filter(({ SaleBillNo }) =>
    isVisibleTo(context)(saleBill(context.world, SaleBillNo)),
  )
  return {
    TotalAmount: sum(sold, ({ amount }) => amount),
    ProceedsAmount: total([
      paid(context, 'sale', isWithin),
      -paid(context, 'return', isWithin),
      -paidBack(returns, isWithin),
    ]),
    GrossProfit: cents(
      total([
        ...sold.map(({ profit }) => profit),
        ...bills.map((bill) => -lastingDiscount(context.world, bill)),
      ]),
    ),
  }
}

export function purchaseAmounts(context: MemberContext, isWithin: IsWithin): PurchaseAmounts {
  const { world } = context
  const bought = purchases(world)
    .filter(({ BillTime, isCancelled }) => isWithin(BillTime) && !isCancelled)
    .filter(isVisibleTo(context))
  const bills = bought.flatMap(({ BillNo }) => settlementsOf(world, 'purchase', BillNo))
  const names = bought.flatMap(({ lines }) =>
    lines.map(({ ItemID }) => materialOf(world, ItemID).ItemName),
  )
  const returns = purchaseReturns(world).filter(isVisibleTo(context))
  return {
    TotalAmount: sum(bills, ({ TotalAmount }) => TotalAmount),
    PayAmount: total([paid(context, 'purchase', isWithin), -paidBack(returns, isWithin)]),
    StorageCount: new Set(names).size,
  }
}

/** Returns the open debts of customers for sales, or of the company to its suppliers. */
export const debts = (context: MemberContext, kind: 'sale' | 'purchase') =>
  settled(context, kind).flatMap((bill) => {
    const { world } = context
    const open = openDebt(bill)
    const name =
      kind === 'sale'
        ? customerOf(world, bill.PartnerID).SalerName
        : (suppliers(world).find(({ ID }) => ID === bill.PartnerID)?.SupplierName ?? '')
    return open > 0 ? { name, amount: open } : []
  })
