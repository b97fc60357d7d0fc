import type { PurchaseAmounts, SaleAmounts } from '../../src/records/report'
import { $c } from '../../src/utils/exact'
import { customerOf } from '../company/customers'
import { suppliers } from '../company/suppliers'
import { inTonnes, pastDeals } from '../company/trade'
import {
  cents,
  openDebt,
  owed,
  type SettlementBill,
  settlements,
  settlementsOf,
} from '../money/settlements'
import { purchases } from '../purchases/purchases'
import { priceOf, saleBills } from '../sales/saleBills'
import { costOf, stock, stockAt, total } from '../stock'
import { inPackages, materialOf, packed } from '../stock/wares'
import type { World } from '../world'

/** Goods that were made, in tonnes. */
interface Made {
  date: string
  product: string
  weight: number
}

/** Goods that were sold, line by line. */
interface Sold extends Made {
  customer: string
  amount: number
  profit: number
}

function weigh(world: World, ProductPackageID: string, count: number) {
  const { Name: product, PackageWeight, LiteWeightUnit } = packed(world, ProductPackageID)
  return { product, weight: inTonnes(PackageWeight * count, LiteWeightUnit) }
}

export const madeGoods = (world: World): Made[] => [
  ...pastDeals(world).map(({ made: weight, ...deal }) => ({ ...deal, weight })),
  ...stockAt(world, { ItemSource: 'ProductItem' }).map((line) => ({
    ...weigh(world, line.ItemID, inPackages(world, line.ItemID, line.BroughtCount)),
    date: line.BillTime,
  })),
]

export function soldGoods(world: World): Sold[] {
  const stored = new Map(stock(world).map((line) => [line.ID, line]))
  const nameOf = (ID: number) => customerOf(world, ID).SalerName
  const before = pastDeals(world).map(({ sold: weight, CustomerID, ...deal }) => ({
    ...deal,
    weight,
    customer: nameOf(CustomerID),
  }))
  const bills = saleBills(world).filter(({ isOpen, isCancelled }) => !isOpen && !isCancelled)
  const since = bills.flatMap(({ SoldTime: date, SalerID, lines }) =>
    lines.map(({ ProductPackageID, SaleCount, SingleAmount, outs }): Sold => {
      const shares = outs.flatMap(({ StorageID, count }) => {
        const line = stored.get(StorageID)
        return line ? { line, count } : []
      })
      const amount = $c(SaleCount).multiply(SingleAmount).value
      const goods = weigh(world, ProductPackageID, SaleCount)
      return { ...goods, date, customer: nameOf(SalerID), amount, profit: amount - costOf(shares) }
    }),
  )
  return [...before, ...since]
}

type IsWithin = (date: string) => boolean

const sum = <Row>(rows: readonly Row[], amount: (row: Row) => number) =>
  cents(total(rows.map(amount)))

/** Money that has moved for bills of a kind, at once or to pay off a debt. */
const paid = (bills: SettlementBill[], isWithin: IsWithin) =>
  sum(bills, ({ BillTime, PaymentAmount, refunds }) =>
    total([
      isWithin(BillTime) ? PaymentAmount : 0,
      ...refunds.map((refund) => (isWithin(refund.BillTime) ? refund.DebtRefundPaymentAmount : 0)),
    ]),
  )

const settled = (world: World, wanted: SettlementBill['kind']) =>
  settlements(world).filter(({ kind, isCancelled }) => kind === wanted && !isCancelled)

export function saleAmounts(world: World, isWithin: IsWithin): SaleAmounts {
  const sold = soldGoods(world).filter(({ date }) => isWithin(date))
  const before = pastDeals(world).filter(({ date }) => isWithin(date))
  const bills = settled(world, 'sale')
  const discounts = sum(
    bills.filter(({ BillTime }) => isWithin(BillTime)),
    ({ DiscountAmount }) => DiscountAmount,
  )
  return {
    TotalAmount: sum(sold, ({ amount }) => amount),
    ProceedsAmount: cents(sum(before, ({ received }) => received) + paid(bills, isWithin)),
    GrossProfit: cents(sum(sold, ({ profit }) => profit) - discounts),
  }
}

export function purchaseAmounts(world: World, isWithin: IsWithin): PurchaseAmounts {
  const before = pastDeals(world).filter(({ date }) => isWithin(date))
  const bought = purchases(world).filter(
    ({ BillTime, isCancelled }) => isWithin(BillTime) && !isCancelled,
  )
  const spent = sum(before, ({ cost }) => cost)
  const bills = bought.flatMap(({ BillNo }) => settlementsOf(world, 'purchase', BillNo))
  const names = [
    ...before.map(({ material }) => material),
    ...bought.flatMap(({ lines }) => lines.map(({ ItemID }) => materialOf(world, ItemID).ItemName)),
  ]
  return {
    TotalAmount: cents(spent + sum(bills, ({ TotalAmount }) => TotalAmount)),
    PayAmount: cents(spent + paid(settled(world, 'purchase'), isWithin)),
    StorageCount: new Set(names).size,
  }
}

/** Who owes how much: customers for sales, or the company to its suppliers. */
export const debts = (world: World, kind: 'sale' | 'purchase') =>
  settled(world, kind).flatMap((bill) => {
    const open = openDebt(bill)
    const name =
      kind === 'sale'
        ? customerOf(world, bill.PartnerID).SalerName
        : (suppliers(world).find(({ ID }) => ID === bill.PartnerID)?.SupplierName ?? '')
    return open > 0 ? { name, amount: open } : []
  })

/** What a customer has bought so far, and owes. */
export function tradeWith(world: World, CustomerID: number) {
  const before = pastDeals(world).filter((deal) => deal.CustomerID === CustomerID)
  const bills = saleBills(world).filter(
    ({ SalerID, isOpen, isCancelled }) => SalerID === CustomerID && !isOpen && !isCancelled,
  )
  const TotalSaleAmount = cents(
    sum(before, ({ amount }) => amount) + sum(bills, ({ lines }) => priceOf(lines)),
  )
  return { TotalSaleAmount, DebtAmount: owed(world, 'sale', CustomerID) }
}
