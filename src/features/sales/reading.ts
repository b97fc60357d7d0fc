import { settledAtAudit, settlementsNaming } from '@/features/money/audited'
import type { ProductDemandBill } from '@/records/orders'
import type { SaleSettlementBill } from '@/records/settlements'
import { Post, quiet } from '@/utils/request'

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
