import { totalOf } from '@/features/bill/lines'
import { readRequestSettlement, settledAtAudit, settlementsNaming } from '@/features/money/audited'
import { balanceOf, refundBy, refundOf } from '@/features/money/refund'
import type { ProductDemandBill } from '@/records/orders'
import type { SaleSettlementBill } from '@/records/settlements'
import { Post, quiet } from '@/utils/request'
import { orderLine } from './saleLines'

/** An order with its lines. */
export async function readOrder(BillNo: string) {
  const [bill, { ArrayData: items }] = await Promise.all([
    Post('/api/Product/QueryProductDemandBillInfo', { BillNo }),
    Post('/api/product/QueryProductDemandItemsByBillNo', { BillNo, PageSize: 1000 }),
  ])
  return { bill, items }
}

/** How the audit of an order has settled it. What settles one of its sales may name it, too, but for less. */
export const readOrderSettlement = ({
  BillNo,
  TotalAmount,
}: Pick<ProductDemandBill, 'BillNo' | 'TotalAmount'>) =>
  settledAtAudit(
    Post('/api/Bill/QuerySaleSettlementBills', settlementsNaming(BillNo), quiet),
    (settlement) => settlement.DemandBillNo === BillNo && settlement.TotalAmount >= TotalAmount,
  )

/** The sales that are settled together, joined by ",". Not every server says which. */
export const settledWith = (sale: string, settlement?: SaleSettlementBill | null) =>
  settlement?.SaleBillNo || sale

/** What was settled with requests at their audits while the goods are still on their way. */
async function readSettledAhead(SaleBillNo: string) {
  const query = { PageNum: 1, PageSize: 100, Keyword: SaleBillNo, BillStatus: '0,1' }
  const { ArrayData } = await Post(
    '/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems',
    query,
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
    ),
    Promise.all(sales.map(readSettledAhead)),
    ...sales.map((SaleBillNo) => Post('/api/bill/QuerySaleRevokeBills', { SaleBillNo })),
  ])
  const before = returns.flat().map(({ BillInfo }) => BillInfo)
  return balanceOf(settlement, repayments, [...before, ...ahead.flat()])
}

/** The same for one sale. Not every server tells how it was settled. */
export async function readSaleBalance(BillNo: string) {
  const { SettlementBillInfo } = await Post('/api/bill/SaleBillAndOutItems', { BillNo })
  return SettlementBillInfo?.BillNo ? readBalance(SettlementBillInfo, BillNo) : undefined
}

/** What was paid at the audit of an order for goods that have not left. */
export async function readPaidAhead({ BillNo }: Pick<ProductDemandBill, 'BillNo'>) {
  const { BillInfo, BillItems } = await Post(
    '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo',
    { BillNo },
  )
  const settlement = await readOrderSettlement(BillInfo)
  if (!settlement) return 0
  return refundOf(totalOf(BillItems.map(orderLine)), await readBalance(settlement)).payment
}
