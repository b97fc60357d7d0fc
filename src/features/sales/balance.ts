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

/** Reads what was settled with return requests at their audits, while the goods are still on their way. */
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

/** Reads the balance of all that a settlement covers. It may belong to an order, or to `sale`. */
export async function readSettled(settlement: SaleSettlementBill, sale = ''): Promise<Balance> {
  // Some servers don't tell which sales were settled together.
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

/** Reads an order, and the price of its goods that haven't been shipped. Undefined if unknown. */
export async function readWaiting(BillNo: string) {
  const reply = await Post(
    '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo',
    { BillNo },
    quiet,
  )
  if (!reply?.BillInfo) return undefined
  return { order: reply.BillInfo, price: totalOf(reply.BillItems.map(orderLine)) }
}

/** Reads the total of an order's cancelled sales. Their goods wait again, but their price is refunded. */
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

/** Reads the price of goods that were settled with a closed order and will never be shipped. */
async function readUnshipped(settlement: SaleSettlementBill) {
  const { DemandBillNo } = settlement
  const waiting = DemandBillNo ? await readWaiting(DemandBillNo) : undefined
  if (!waiting || !isClosed(waiting.order) || !isFor(waiting.order)(settlement)) return 0
  return Math.max($c(waiting.price).subtract(await readCancelled(DemandBillNo)).value, 0)
}

interface Standing {
  /** For goods that were or will be shipped. */
  balance: Balance
  /** For goods that will never be shipped. */
  undue: Undue
}

/** Reads how much of a settlement is paid and owed. Users may lack access to the order behind it. */
export async function readStanding(settlement: SaleSettlementBill, sale = ''): Promise<Standing> {
  const [settled, unshipped = 0] = await Promise.all([
    readSettled(settlement, sale),
    ifTold(readUnshipped(settlement)),
  ])
  const undue = undueOf(unshipped, settlement, settled)
  return { balance: withoutUndue(settled, unshipped, undue), undue }
}

type SoldGoods = Reply<'/api/bill/SaleBillAndOutItems'>

/** Reads the balance of a sale and all that was settled with it. Undefined if the servers don't tell. */
async function balanceOfSale({ BillInfo, SettlementBillInfo: settlement }: SoldGoods) {
  if (!settlement?.BillNo) return undefined
  const { BillNo, DemandBillNo } = BillInfo
  return (await readStanding({ ...settlement, DemandBillNo }, BillNo)).balance
}

/** Like `balanceOfSale`, by the sale's number. Undefined if the user may not see it. */
export const readSaleBalance = (BillNo: string) =>
  ifTold(Post('/api/bill/SaleBillAndOutItems', { BillNo }, quiet).then(balanceOfSale))

/** Reads the balance for a return. If the user may not see all of it, derives it from the settlement. */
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
