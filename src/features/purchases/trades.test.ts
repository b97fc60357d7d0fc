import { expect, test } from 'vitest'
import { journal } from '../../../server/company/money'
import { settlements } from '../../../server/money/settlements'
import { purchaseReturns } from '../../../server/purchases/purchaseReturns'
import { purchases } from '../../../server/purchases/purchases'
import { stock, stockLogs } from '../../../server/stock'
import { materialOf } from '../../../server/stock/items'
import { testServers } from '../../../server/testing/testServers'
import type { Path, Request } from '../../records'
import { $c, sumOf } from '../../utils/amounts/exact'
import { largestPackage } from '../../utils/QLib/packages'
import { balanceOf, leavesDebt, refundFor, returnedUnits } from '../money/refund'
import { openDebt, paymentOf } from '../money/repayment'
import { noTerms, settle } from '../money/settlement'
import { Book, randomFrom } from '../money/testBooks'

const AccountID = 31
const { world, on } = testServers()
const post = <P extends Path>(path: P, sent: object) => on('office')(path, sent as Request<P>)

const { upTo, part, pick, isOf } = randomFrom(66)

/** Buys two materials by the largest package, which may hold several units. */
function buy() {
  for (const all of [purchases, purchaseReturns, settlements, journal, stock, stockLogs])
    all(world).length = 0
  const batch = { BatchNo: 'B1', ProductionDate: '2026-01-05', ExpireMon: '9', Checked: 'on' }
  const Items = ['M2007', 'M2001'].map((ItemID) => ({
    ...{ ItemID, ...batch, PurchaseCount: 1 + upTo(9), SingleAmount: pick([200, 55, 0.7]) },
  }))
  const costs = Items.map(({ ItemID, PurchaseCount, SingleAmount }) =>
    $c(PurchaseCount)
      .multiply(SingleAmount)
      .divide(largestPackage(materialOf(world, ItemID))?.size ?? 1),
  )
  const total = sumOf(costs).toCents().value
  const DiscountAmount = part(total / 4)
  const terms = settle(total, { ...noTerms, DiscountAmount, DebtAmount: part(total) })
  const bill = { SupplierID: 930, WarehouseID: 401, Items, AccountID }
  post('/api/bill/CreatePurchaseBill', { ...bill, ...terms })
  const book = new Book()
  book.settle(terms)
  return { BillNo: purchases(world)[0].BillNo, book }
}

test('a purchase balances, in whatever parts it is paid and returned', () => {
  for (let number = 0; number < Number(process.env.TRADES ?? 100); number++) {
    const { BillNo, book } = buy()
    const PurchaseBillNo = BillNo
    let rounded = 0.05

    function pay() {
      const { BillInfo } = post('/api/bill/StoragePurchaseBillAndItems', { BillNo })
      const amount = part(openDebt(BillInfo))
      if (!amount) return
      const payment = paymentOf(amount, isOf(0.3) ? part(amount / 2) : 0, openDebt(BillInfo))
      post('/api/bill/CreatePurchaseDebtRefundBill', { PurchaseBillNo, ...payment, AccountID })
      book.collect(payment)
    }

    function giveBack(isAll = false) {
      const query = { BillNo, HaveSurplus: 1 }
      const { BillInfo, BillItems } = post('/api/bill/StoragePurchaseBillAndItems', query)
      const lines = BillItems.map(({ ID, SurplusCount: left, SingleAmount: price }) => ({
        ...{ ID, left, price, count: isAll ? left : upTo(left) },
      }))
      if (!lines.some(({ count }) => count)) return
      const repayments = post('/api/bill/QueryPurchaseDebtRefundBills', { PurchaseBillNo })
      const before = post('/api/bill/QueryPurchaseRevokeBills', { PurchaseBillNo })
      const returns = before.map((one) => one.BillInfo)
      const typed = { lines, balance: balanceOf(BillInfo, repayments, returns) }
      expect(leavesDebt(typed)).toBe(false)
      const { total, offset, discount, payment } = refundFor(typed)
      rounded += 0.01
      expect(Math.abs(payment - book.due(total).payment)).toBeLessThan(rounded)
      book.giveBack(total, offset, payment)
      post('/api/bill/CreatePurchaseRevokeBill', {
        ...{ PurchaseBillNo, AccountID, DebtOffsetAmount: offset },
        ...{ RevokeDiscountAmount: discount, RevokeInComeAmount: payment },
        Items: lines.map((line) => ({ StorageId: line.ID, RevokeCount: returnedUnits(line) })),
      })
    }

    for (let step = upTo(6); step >= 0; step--) pick([pay, giveBack])()
    giveBack(true)
    const left = sumOf(journal(world).map(({ ChangeAmount }) => ChangeAmount)).value
    expect([left, openDebt(post('/api/bill/StoragePurchaseBillInfo', { BillNo }))]).toEqual([0, 0])
  }
})
