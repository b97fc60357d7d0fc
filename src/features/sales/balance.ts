import {
  afterClosing,
  type Balance,
  balanceOf,
  presumedBalance,
  type Returnable,
} from '@/features/money/refund'
import type { Reply } from '@/records'
import type { SaleSettlementBill } from '@/records/settlements'
import { $c, sumOf } from '@/utils/amounts/exact'
import { noToast, Post, unlessRefused } from '@/utils/servers/request'

/** Returns the numbers of all sales that were settled together. Some servers don't tell. */
const settledWith = ({ SaleBillNo }: SaleSettlementBill, sale: string) =>
  (SaleBillNo || sale).split(',').filter(Boolean)

/** Reads the balance of all that a settlement covers. It may belong to an order, or to `sale`. */
export async function readSettlementBalance(
  settlement: SaleSettlementBill,
  sale = '',
  ordered?: number,
): Promise<Balance> {
  const [repayments, ...returns] = await Promise.all([
    Post(
      '/api/bill/QuerySaleDebtRefundBills',
      sale ? { SaleBillNo: sale } : { SettlementBillNo: settlement.BillNo },
      noToast,
    ),
    ...settledWith(settlement, sale).map((SaleBillNo) =>
      Post('/api/bill/QuerySaleRevokeBills', { SaleBillNo }, noToast),
    ),
  ])
  return balanceOf(
    settlement,
    repayments,
    returns.flat().map(({ BillInfo }) => BillInfo),
    ordered,
  )
}

type SoldGoods = Reply<'/api/bill/SaleBillAndOutItems'>

const readSale = (BillNo: string) => Post('/api/bill/SaleBillAndOutItems', { BillNo }, noToast)

const CLOSED = 4

const readOrder = (BillNo: string) =>
  Post('/api/Product/QueryProductDemandBillInfo', { BillNo }, noToast)

/** Returns the price of the goods that customers still have. */
const priceHeld = (sales: SoldGoods[]) =>
  sumOf(
    sales.flatMap(({ Items }) =>
      Items.map((out) => $c(out.OutCount).subtract(out.HisRevokeCount).multiply(out.SingleAmount)),
    ),
  ).toCents().value

/** Reads the balance of a sale and all that was settled with it. Undefined if the servers don't tell. */
async function balanceOfSale({ BillInfo, SettlementBillInfo: settlement }: SoldGoods) {
  if (!settlement?.BillNo) return undefined
  const { BillNo, DemandBillNo } = BillInfo
  // Users may lack access to the order.
  const order = DemandBillNo ? await unlessRefused(readOrder(DemandBillNo)) : undefined
  const balance = await readSettlementBalance(settlement, BillNo, order?.TotalAmount)
  if (order?.Status !== CLOSED) return balance
  const sales = await Promise.all(settledWith(settlement, BillNo).map(readSale))
  return afterClosing(balance, priceHeld(sales), settlement)
}

/** Like `balanceOfSale`, by the sale's number. Undefined if the user may not see it. */
export const readSaleBalance = (BillNo: string) =>
  unlessRefused(readSale(BillNo).then(balanceOfSale))

/** Reads the balance for a return. If the user may not see all of it, derives it from the settlement. */
export async function readReturnable(sale: SoldGoods): Promise<Omit<Returnable<unknown>, 'lines'>> {
  const { BillInfo, SettlementBillInfo: settlement } = sale
  if (!settlement?.BillNo) return {}
  const actual = await unlessRefused(balanceOfSale(sale))
  return {
    balance: actual ?? presumedBalance(settlement),
    isPresumed: !actual,
    coversOtherGoods: settlement.TotalAmount !== BillInfo.TotalAmount,
  }
}
