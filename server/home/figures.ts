import type { PurchaseAmounts, SaleAmounts } from '../../src/records/report'
import { customerOf } from '../company/customers'
import { plans } from '../company/plans'
import { suppliers } from '../company/suppliers'
import { inTonnes } from '../company/trade'
import type { Signed } from '../handlers'
import { isSeen } from '../kept'
import {
  cents,
  openDebt,
  type SettlementBill,
  settlements,
  settlementsOf,
} from '../money/settlements'
import { purchaseReturns } from '../purchases/purchaseReturns'
import { purchases } from '../purchases/purchases'
import { saleReturns } from '../returns/returnHistory'
import { priceOf, saleBill, soldBills } from '../sales/saleBills'
import { costOf, stock, stockAt, total } from '../stock'
import { inPackages, materialOf, packed } from '../stock/wares'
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
  const { Name: product, PackageWeight, LiteWeightUnit } = packed(world, ProductPackageID)
  return { product, weight: inTonnes(PackageWeight * count, LiteWeightUnit) }
}

export const madeGoods = (visit: Signed): (Weighed & { plan: string })[] =>
  stockAt(visit.world, { ItemSource: 'ProductItem' })
    .filter(isSeen(visit))
    .map((line) => ({
      ...weigh(visit.world, line.ItemID, inPackages(visit.world, line.ItemID, line.BroughtCount)),
      date: line.ProductionDate || line.BillTime,
      plan: line.BillNo,
    }))

/** Returns planned goods. Goods produced without a known plan count as planned. */
export const plannedGoods = (visit: Signed): Weighed[] => {
  const known = plans(visit.world).filter(isSeen(visit))
  const numbers = new Set(known.map(({ ProducePlanID }) => ProducePlanID))
  return [
    ...known
      .filter(({ PlanStatus: status }) => status >= 0)
      .map((plan) => ({
        ...weigh(visit.world, plan.ProductPackageID, Number(plan.PlanWeight)),
        date: plan.CreateTime,
      })),
    ...madeGoods(visit).filter(({ plan }) => !numbers.has(plan)),
  ]
}

const soldBySeen = (visit: Signed) => soldBills(visit.world).filter(isSeen(visit))

export const soldGoods = (visit: Signed): Weighed[] =>
  soldBySeen(visit).flatMap(({ BillTime: date, lines }) =>
    lines.map(({ ProductPackageID, SaleCount }) => ({
      ...weigh(visit.world, ProductPackageID, SaleCount),
      date,
    })),
  )

export function sales(visit: Signed): Sale[] {
  const { world } = visit
  const stored = new Map(stock(world).map((line) => [line.ID, line]))
  return soldBySeen(visit).map(({ BillTime: date, SalerID, lines }) => {
    const shares = lines.flatMap(({ outs }) =>
      outs.flatMap(({ StorageID, count }) => {
        const line = stored.get(StorageID)
        return line ? { line, count } : []
      }),
    )
    const amount = priceOf(lines)
    const customer = customerOf(world, SalerID).SalerName
    return { date, customer, amount, profit: amount - costOf(shares) }
  })
}

type IsWithin = (date: string) => boolean

const sum = <Row>(rows: readonly Row[], amount: (row: Row) => number) =>
  cents(total(rows.map(amount)))

const settled = (visit: Signed, wanted: SettlementBill['kind']) =>
  settlements(visit.world)
    .filter(({ kind, isCancelled }) => kind === wanted && !isCancelled)
    .filter(isSeen(visit))

/** Returns the money paid for bills of a kind, immediately or to repay a debt. */
const paid = (visit: Signed, kind: SettlementBill['kind'], isWithin: IsWithin) =>
  sum(settled(visit, kind), ({ BillTime, PaymentAmount, isPrepaid, refunds }) =>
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

export function saleAmounts(visit: Signed, isWithin: IsWithin): SaleAmounts {
  const sold = sales(visit).filter(({ date }) => isWithin(date))
  const isSold = ({ bills }: SettlementBill) =>
    !bills.length || bills.some((number) => !saleBill(visit.world, number).isCancelled)
  const discounts = settled(visit, 'sale').filter((bill) => isWithin(bill.BillTime) && isSold(bill))
  const returns = saleReturns(visit.world).filter(({ SaleBillNo }) =>
    isSeen(visit)(saleBill(visit.world, SaleBillNo)),
  )
  return {
    TotalAmount: sum(sold, ({ amount }) => amount),
    ProceedsAmount: total([
      paid(visit, 'sale', isWithin),
      -paid(visit, 'return', isWithin),
      -paidBack(returns, isWithin),
    ]),
    GrossProfit: cents(
      total([
        ...sold.map(({ profit }) => profit),
        ...discounts.map(({ DiscountAmount }) => -DiscountAmount),
      ]),
    ),
  }
}

export function purchaseAmounts(visit: Signed, isWithin: IsWithin): PurchaseAmounts {
  const { world } = visit
  const bought = purchases(world)
    .filter(({ BillTime, isCancelled }) => isWithin(BillTime) && !isCancelled)
    .filter(isSeen(visit))
  const bills = bought.flatMap(({ BillNo }) => settlementsOf(world, 'purchase', BillNo))
  const names = bought.flatMap(({ lines }) =>
    lines.map(({ ItemID }) => materialOf(world, ItemID).ItemName),
  )
  const returns = purchaseReturns(world).filter(isSeen(visit))
  return {
    TotalAmount: sum(bills, ({ TotalAmount }) => TotalAmount),
    PayAmount: total([paid(visit, 'purchase', isWithin), -paidBack(returns, isWithin)]),
    StorageCount: new Set(names).size,
  }
}

/** Returns the open debts of customers for sales, or of the company to its suppliers. */
export const debts = (visit: Signed, kind: 'sale' | 'purchase') =>
  settled(visit, kind).flatMap((bill) => {
    const { world } = visit
    const open = openDebt(bill)
    const name =
      kind === 'sale'
        ? customerOf(world, bill.PartnerID).SalerName
        : (suppliers(world).find(({ ID }) => ID === bill.PartnerID)?.SupplierName ?? '')
    return open > 0 ? { name, amount: open } : []
  })
