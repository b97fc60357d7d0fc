import { totalOf } from '@/features/bill/lines'
import { readRequestSettlement } from '@/features/money/audited'
import {
  type Balance,
  balanceOf,
  presumedBalance,
  type Returnable,
  refundBy,
  settlesMore,
  type Undue,
  undueOf,
  withoutUndue,
} from '@/features/money/refund'
import type { Reply } from '@/records'
import type { ProductDemandBill } from '@/records/orders'
import type { CustomerSettlement, SaleSettlementBill } from '@/records/settlements'
import { $c, sumOf } from '@/utils/exact'
import { ifTold, Post, quiet } from '@/utils/request'
import { isFor } from './reading'
import { orderLine } from './saleLines'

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
  return Promise.all(settled.flatMap((settlement) => (settlement ? readRefund(settlement) : [])))
}

async function readRefund(settlement: CustomerSettlement) {
  const path = '/api/bill/QueryProductStorageRevokeDebtRefundBills'
  const { BillNo: SettlementBillNo, DebtRefundAmount } = settlement
  return refundBy(settlement, DebtRefundAmount ? await Post(path, { SettlementBillNo }, quiet) : [])
}

/** How the money stands for all that a settlement is for, as an order's or as that of a sale. */
export async function readSettled(settlement: SaleSettlementBill, sale = ''): Promise<Balance> {
  // Not every server says which sales are settled together.
  const sales = (settlement.SaleBillNo || sale).split(',').filter(Boolean)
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

const CLOSED = 4

export const isClosed = ({ Status }: ProductDemandBill) => Status === CLOSED

/** An order with what its goods cost that have not left. Nothing where the servers tell nothing of it. */
export async function readWaiting(BillNo: string) {
  const reply = await Post(
    '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo',
    { BillNo },
    quiet,
  )
  if (!reply?.BillInfo) return undefined
  return { order: reply.BillInfo, price: totalOf(reply.BillItems.map(orderLine)) }
}

/** What sales of an order came to that were cancelled: their goods wait again, but are paid back. */
export async function readCancelled(BillNo: string) {
  const lines = await Post(
    '/api/bill/QueryProductSaleInfosByDemandBillNo',
    { BillNo, PageSize: 1000 },
    quiet,
  )
  const numbers = [...new Set(lines.map((line) => line.BillNo))]
  const sales = await Promise.all(
    numbers.map((sale) => Post('/api/bill/SaleBillAndOutItems', { BillNo: sale }, quiet)),
  )
  const cancelled = sales.filter(({ BillInfo }) => BillInfo.BillStatus === -1)
  return sumOf(cancelled.map(({ BillInfo }) => BillInfo.TotalAmount)).value
}

/** The price of goods that were settled with a closed order and never leave. */
async function readUnshipped(settlement: SaleSettlementBill) {
  const { DemandBillNo } = settlement
  const waiting = DemandBillNo ? await readWaiting(DemandBillNo) : undefined
  if (!waiting || !isClosed(waiting.order) || !isFor(waiting.order)(settlement)) return 0
  return Math.max($c(waiting.price).subtract(await readCancelled(DemandBillNo)).value, 0)
}

interface Standing {
  /** For what has left or still will. */
  balance: Balance
  /** For goods that never leave. */
  undue: Undue
}

/** How the money stands for a settlement. Not everybody may see the order that it was made for. */
export async function readStanding(settlement: SaleSettlementBill, sale = ''): Promise<Standing> {
  const [settled, unshipped = 0] = await Promise.all([
    readSettled(settlement, sale),
    ifTold(readUnshipped(settlement)),
  ])
  const undue = undueOf(unshipped, settlement, settled)
  return { balance: withoutUndue(settled, unshipped, undue), undue }
}

type SoldGoods = Reply<'/api/bill/SaleBillAndOutItems'>

/** The same for a sale, with all that was settled together with it. Not every server tells how it was. */
async function balanceOfSale({ BillInfo, SettlementBillInfo: settlement }: SoldGoods) {
  if (!settlement?.BillNo) return undefined
  const { BillNo, DemandBillNo } = BillInfo
  return (await readStanding({ ...settlement, DemandBillNo }, BillNo)).balance
}

/** The same by the number of the sale; none tells everybody. */
export const readSaleBalance = (BillNo: string) =>
  ifTold(Post('/api/bill/SaleBillAndOutItems', { BillNo }, quiet).then(balanceOfSale))

/** The same for who takes goods of a sale back. He goes by its settlement where he may not know more. */
export async function readReturnable(sale: SoldGoods): Promise<Omit<Returnable<unknown>, 'lines'>> {
  const { Items, SettlementBillInfo: settlement } = sale
  if (!settlement?.BillNo) return {}
  const told = await ifTold(balanceOfSale(sale))
  const balance = told ?? presumedBalance(settlement)
  const sold = Items.map(({ SingleAmount: price, OutCount: left }) => ({
    price,
    left,
    count: left,
  }))
  return { balance, isPresumed: !told, isPart: settlesMore(balance, sold) }
}
