import { findAuditSettlement } from '@/features/money/auditSettlements'
import type { ProductDemandBill } from '@/records/orders'
import type { SaleSettlementBill } from '@/records/settlements'
import { ShowDate } from '@/utils/QLib/text'
import { readAllRows } from '@/utils/servers/pages'
import { noToast, Post } from '@/utils/servers/request'

export async function readOrder(BillNo: string) {
  const [bill, items] = await Promise.all([
    Post('/api/Product/QueryProductDemandBillInfo', { BillNo }),
    readAllRows('/api/product/QueryProductDemandItemsByBillNo', { BillNo, PageSize: 1000 }),
  ])
  return { bill, items }
}

/** Whether the audit of an order has made a settlement. Those of its sales may name it too, but are lower. */
export const isOfAudit = (
  { DemandBillNo, TotalAmount }: SaleSettlementBill,
  order: ProductDemandBill,
) => DemandBillNo === order.BillNo && TotalAmount >= order.TotalAmount

/** Returns the settlement that the audit of an order has made. */
export const readOrderSettlement = (order: ProductDemandBill) =>
  findAuditSettlement(
    (query) => Post('/api/Bill/QuerySaleSettlementBills', { ...query, IsDebt: 0 }, noToast),
    { BillNo: order.BillNo, since: () => ShowDate(order.AuditTime) || order.CreateTime },
    (settlement) => isOfAudit(settlement, order),
  )

/** Whether the audit of an order has settled it. Undefined if the servers refuse to tell. */
export async function wasSettledAtAudit(order: ProductDemandBill) {
  const { value, refusal } = await readOrderSettlement(order)
  return refusal ? undefined : !!value
}
