import type { SaleRevokeBill } from '../../src/records/returnBills'
import { debtOf, paid, settlementsOf } from '../money/settlements'
import { total } from '../stock'
import { packed } from '../stock/wares'
import { type World, worldState } from '../world'
import type { ReturnBill } from './returnBill'
import { refundFor, returnBills } from './returnBills'

/** All returns of sales that the office has recorded, newest first. */
export const saleReturns = worldState<(SaleRevokeBill & { SaleBillNo: string })[]>(
  'saleReturns',
  () => [],
)

/** Returns the part of a requested or scanned return that belongs to a sale; empty if there is none. */
function backBy(world: World, bill: ReturnBill, number: string): SaleRevokeBill | [] {
  const lines = bill.lines.filter(({ SaleBillNo }) => SaleBillNo === number)
  if (!lines.length) return []
  const all = settlementsOf(world, 'return', bill.BillNo)
  const own = all.filter(({ SaleBillNo }) => SaleBillNo === number)
  const settled = own.length ? own : all
  const cost = own.length ? total(own.map(({ TotalAmount }) => TotalAmount)) : refundFor(lines)
  const offset = total(own.map((settlement) => settlement.offset ?? 0))
  const payment = Math.min(cost, total(settled.map(paid)))
  return {
    BillInfo: {
      BillNo: bill.BillNo,
      BillTime: bill.BillTime,
      Recorder: bill.Recorder,
      RepaymentAmount: cost,
      DebtOffsetAmount: offset,
      // Whatever is neither paid nor owed was waived, immediately or later.
      RevokeDiscountAmount: Math.max(total([cost, -offset, -payment, -debtOf(settled)]), 0),
      RevokeInComeAmount: payment,
      StoreRemark: bill.StoreRemark,
    },
    BillItems: lines.map(({ ProductPackageID, RevokeCount, RevokeRemark }) => ({
      ...packed(world, ProductPackageID),
      HisRevokeCount: 0,
      RevokeCount,
      RevokeRemark,
    })),
  }
}

/** Returns everything that came back from a sale, newest first. */
export function returnsOf(world: World, number: string): SaleRevokeBill[] {
  const found = returnBills(world)
    .filter(({ isOpen, isCancelled }) => !isOpen && !isCancelled)
    .flatMap((bill) => {
      const own = saleReturns(world).find(({ BillInfo }) => BillInfo.BillNo === bill.BillNo)
      if (own) return own.SaleBillNo === number ? own : []
      return backBy(world, bill, number)
    })
  return found.map(({ BillInfo, BillItems }, index) => ({
    BillInfo,
    BillItems: BillItems.map((item) => ({
      ...item,
      HisRevokeCount: total(
        found
          .slice(index + 1)
          .flatMap((before) => before.BillItems)
          .filter(({ ProductPackageID }) => ProductPackageID === item.ProductPackageID)
          .map(({ RevokeCount }) => RevokeCount),
      ),
    })),
  }))
}
