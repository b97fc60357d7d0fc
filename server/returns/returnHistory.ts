import type { SaleRevokeBill } from '../../src/records/returnBills'
import { debtOf, paid, settlements } from '../money/settlements'
import { total } from '../stock'
import { packageInfo } from '../stock/items'
import { type World, worldState } from '../world'
import type { ReturnBill } from './returnBill'
import { refundFor, returnBills } from './returnBills'
import { returnRequests } from './returnRequests'

/** All returns of sales that the office has recorded, newest first. */
export const officeReturns = worldState<(SaleRevokeBill & { SaleBillNo: string })[]>(
  'officeReturns',
  () => [],
)

type Back = Pick<ReturnBill, 'BillNo' | 'BillTime' | 'Recorder' | 'StoreRemark' | 'lines'>

/** Returns the part of a requested or scanned return that belongs to a sale; empty if there is none. */
function backBy(world: World, bill: Back, number: string): SaleRevokeBill | [] {
  const lines = bill.lines.filter(({ SaleBillNo }) => SaleBillNo === number)
  if (!lines.length) return []
  const all = settlements(world).filter(
    ({ kind, bills, ApplyBillNo }) =>
      kind === 'return' && [...bills, ApplyBillNo].includes(bill.BillNo),
  )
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
      ...packageInfo(world, ProductPackageID),
      HisRevokeCount: 0,
      RevokeCount,
      RevokeRemark,
    })),
  }
}

/** Returns the goods of a sale that went on to other customers. They have no return bill. */
const resoldOf = (world: World, SaleBillNo: string) =>
  returnRequests(world)
    .filter((request) => request.SaleBillNo === SaleBillNo && request.BillStatus === 3)
    .map(({ BillNo, BillTime, Creater, Remark, lines }): Back => {
      const own = lines.map((line) => ({ ...line, SaleBillNo, inItems: [] }))
      return { BillNo, BillTime, Recorder: Creater, StoreRemark: Remark, lines: own }
    })

/** Returns everything that came back from a sale, newest first. */
export function returnsOf(world: World, number: string): SaleRevokeBill[] {
  const back = returnBills(world)
    .filter(({ isOpen, isCancelled }) => !isOpen && !isCancelled)
    .flatMap((bill) => {
      const own = officeReturns(world).find(({ BillInfo }) => BillInfo.BillNo === bill.BillNo)
      if (own) return own.SaleBillNo === number ? own : []
      return backBy(world, bill, number)
    })
  const found = [...resoldOf(world, number).flatMap((bill) => backBy(world, bill, number)), ...back]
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
