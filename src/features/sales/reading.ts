import { findAuditSettlement } from '@/features/money/auditSettlements'
import type { ProductDemandBill } from '@/records/orders'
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

/** Returns the settlement that the audit of an order has made. Those of its sales may name it too, but are lower. */
export const readOrderSettlement = ({
  BillNo,
  TotalAmount,
  CreateTime,
  AuditTime,
}: ProductDemandBill) =>
  findAuditSettlement(
    (query) => Post('/api/Bill/QuerySaleSettlementBills', { ...query, IsDebt: 0 }, noToast),
    { BillNo, since: () => ShowDate(AuditTime) || CreateTime },
    (settlement) => settlement.DemandBillNo === BillNo && settlement.TotalAmount >= TotalAmount,
  )
