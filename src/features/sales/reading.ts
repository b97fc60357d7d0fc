import { readRequestSettlement, settledAtAudit, settlementsNaming } from '@/features/money/audited'
import { balanceOf, refundBy } from '@/features/money/refund'
import type { ProductDemandBill } from '@/records/orders'
import type { SaleSettlementBill } from '@/records/settlements'
import { ifTold, Post, quiet } from '@/utils/request'

/** An order with its lines. */
export async function readOrder(BillNo: string) {
  const [bill, { ArrayData: items }] = await Promise.all([
    Post('/api/Product/QueryProductDemandBillInfo', { BillNo }),
    Post('/api/product/QueryProductDemandItemsByBillNo', { BillNo, PageSize: 1000 }),
  ])
  return { bill, items }
}

/** What may have been settled with an order. */
export const settlementsFor = (order: string) =>
  Post('/api/Bill/QuerySaleSettlementBills', settlementsNaming(order), quiet)

type Ordered = Pick<ProductDemandBill, 'BillNo' | 'TotalAmount'>

/** Whether the audit of an order has made a settlement. That of one of its sales may name it, too, but for less. */
export const isFor = (order: Ordered) => (settlement: SaleSettlementBill) =>
  settlement.DemandBillNo === order.BillNo && settlement.TotalAmount >= order.TotalAmount

/** How the audit of an order has settled it. */
export const readOrderSettlement = (order: Ordered) =>
  settledAtAudit(settlementsFor(order.BillNo), isFor(order))

/** The sales that are settled together, joined by ",". Not every server says which. */
export const settledWith = (sale: string, settlement?: SaleSettlementBill | null) =>
  settlement?.SaleBillNo || sale

/** What was settled with requests at their audits while the goods are still on their way. */
async function readSettledAhead(SaleBillNo: string) {
  const query = { PageNum: 1, PageSize: 100, Keyword: SaleBillNo, BillStatus: '0,1' }
  const { ArrayData } = await Post(
    '/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems',
    query,
    quiet,
  )
  const coming = ArrayData.filter((request) => request.SaleBillNo === SaleBillNo)
  const settled = await Promise.all(coming.map(({ BillNo }) => readRequestSettlement(BillNo)))
  return settled.flatMap((settlement) => (settlement ? refundBy(settlement) : []))
}

/** How the money stands for all that a settlement is for, as an order's or as that of a sale. */
export async function readBalance(settlement: SaleSettlementBill, sale = '') {
  const sales = settledWith(sale, settlement).split(',').filter(Boolean)
  const [repayments, ahead, ...returns] = await Promise.all([
    Post(
      '/api/bill/QuerySaleDebtRefundBills',
      sale ? { SaleBillNo: sale } : { SettlementBillNo: settlement.BillNo },
      quiet,
    ),
    Promise.all(sales.map(readSettledAhead)),
    ...sales.map((SaleBillNo) => Post('/api/bill/QuerySaleRevokeBills', { SaleBillNo }, quiet)),
  ])
  const before = returns.flat().map(({ BillInfo }) => BillInfo)
  return balanceOf(settlement, repayments, [...before, ...ahead.flat()])
}

/** The same for one sale. Not every server tells how it was settled, and none tells everybody. */
export const readSaleBalance = (BillNo: string) =>
  ifTold(
    Post('/api/bill/SaleBillAndOutItems', { BillNo }, quiet).then((sale) => {
      const settlement = sale?.SettlementBillInfo
      return settlement?.BillNo ? readBalance(settlement, BillNo) : undefined
    }),
  )
