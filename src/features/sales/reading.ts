import { settledAtAudit, settlementsNaming } from '@/features/money/audited'
import type { ProductDemandBill } from '@/records/orders'
import type { SaleSettlementBill } from '@/records/settlements'
import { Post, quiet } from '@/utils/servers/request'

export async function readOrder(BillNo: string) {
  const [bill, { ArrayData: items }] = await Promise.all([
    Post('/api/Product/QueryProductDemandBillInfo', { BillNo }),
    Post('/api/product/QueryProductDemandItemsByBillNo', { BillNo, PageSize: 1000 }),
  ])
  return { bill, items }
}

/** Lists the settlements that may belong to an order. */
export const settlementsFor = (order: string) =>
  Post('/api/Bill/QuerySaleSettlementBills', settlementsNaming(order), quiet)

type Ordered = Pick<ProductDemandBill, 'BillNo' | 'TotalAmount'>

/** Whether an order's audit has made a settlement. Those of its sales may name it too, but are lower. */
export const isFor = (order: Ordered) => (settlement: SaleSettlementBill) =>
  settlement.DemandBillNo === order.BillNo && settlement.TotalAmount >= order.TotalAmount

/** Returns the settlement that the audit of an order has made. */
export const readOrderSettlement = (order: Ordered) =>
  settledAtAudit(settlementsFor(order.BillNo), isFor(order))
