import { type Balance, balanceOf, partialBalance, type Returnable } from '@/features/money/refund'
import type { Reply } from '@/records'
import { CLOSED } from '@/records/orders'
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
  order?: Parameters<typeof balanceOf>[3],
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
    order,
  )
}

type SoldGoods = Reply<'/api/bill/SaleBillAndOutItems'>

const readSale = (BillNo: string) => Post('/api/bill/SaleBillAndOutItems', { BillNo }, noToast)

const readOrder = (BillNo: string) =>
  Post('/api/Product/QueryProductDemandBillInfo', { BillNo }, noToast)

/** Returns the price of all goods that were shipped with these sales. */
const priceOf = (sales: SoldGoods[]) =>
  sumOf(
    sales.flatMap(({ Items }) => Items.map((out) => $c(out.OutCount).multiply(out.SingleAmount))),
  ).toCents().value

/** Whether a settlement tells how its goods were paid for. Sales sent without a payment may be settled with 0. */
function tellsPayment(sale: SoldGoods) {
  const { DiscountAmount, DebtAmount, PaymentAmount } = sale.SettlementBillInfo ?? {}
  // Some servers send amounts as text, such as "0.00".
  return [DiscountAmount, DebtAmount, PaymentAmount].some(Number) || !priceOf([sale])
}

/** Reads the balance of a sale and all that was settled with it. Undefined if the servers don't tell. */
async function balanceOfSale(sale: SoldGoods) {
  const { BillInfo, SettlementBillInfo: settlement } = sale
  if (!settlement?.BillNo || !tellsPayment(sale)) return undefined
  const { BillNo, DemandBillNo } = BillInfo
  // Users may lack access to the order.
  const order = DemandBillNo
    ? (await unlessRefused(() => readOrder(DemandBillNo))).value
    : undefined
  // Without prices in the order, its sales have them.
  const ordered = order?.TotalAmount || undefined
  if (order?.Status !== CLOSED) return readSettlementBalance(settlement, BillNo, { ordered })
  const sales = await Promise.all(settledWith(settlement, BillNo).map(readSale))
  const shipped = Math.min(priceOf(sales), settlement.TotalAmount)
  return readSettlementBalance(settlement, BillNo, { ordered, shipped })
}

/** Like `balanceOfSale`, by the sale's number, which the servers may refuse. */
export const readSaleBalance = (BillNo: string) =>
  unlessRefused(() => readSale(BillNo).then(balanceOfSale))

/** Reads the balance for a return, as far as the servers tell. */
export async function readReturnable(sale: SoldGoods) {
  const { BillInfo, SettlementBillInfo: settlement } = sale
  if (!settlement?.BillNo) return { balance: partialBalance('没有结算记录') }
  if (!tellsPayment(sale)) return { balance: partialBalance('结算单没有收款金额', settlement) }
  const { value: balance, refusal } = await unlessRefused(() => balanceOfSale(sale))
  return {
    balance: balance ?? partialBalance(refusal, settlement),
    // Some servers leave out the total of the sale.
    coversOtherGoods: settlement.TotalAmount !== (BillInfo.TotalAmount || priceOf([sale])),
  } satisfies Omit<Returnable<unknown>, 'lines'>
}

/** Like `readReturnable`, by the sale's number. */
export async function readRefundable(BillNo: string): Promise<Balance> {
  const { value, refusal } = await unlessRefused(() => readSale(BillNo).then(readReturnable))
  return value?.balance ?? partialBalance(refusal)
}
