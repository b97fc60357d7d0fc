/*
 * Lists the settlements of sales with what customers still owe, and takes their repayments. The
 * records belong to `settlements`; here they are only filtered, turned into the app's form or
 * passed to `refund`. Repayments are looked up by settlement number if one is given, otherwise by
 * sale number.
 */
import type { SaleSettlementBill } from '../../src/records/settlements'
import { $c } from '../../src/utils/exact'
import { customerOf } from '../company/customers'
import { type Handlers, Refusal } from '../handlers'
import { page } from '../paging'
import type { World } from '../world'
import {
  openDebt,
  refund,
  repaid,
  type SettlementBill,
  settlements,
  settlementsOf,
  statusOf,
} from './settlements'

const ofSales = (world: World) => settlements(world).filter(({ kind }) => kind === 'sale')

/**
 * Searches only settlements of sales, so the number of one of another kind is refused like an
 * unknown one.
 */
function find(world: World, number: string) {
  const bill = ofSales(world).find(({ BillNo }) => BillNo === number)
  if (!bill) throw new Refusal(-1, '结算单不存在')
  return bill
}

/**
 * The receivable amount is derived on each call: a total of 310 with a discount of 10 gives 300.
 * `DebtStatus` depends on what is still open, while repayments are reported in a field of their
 * own.
 */
export const saleSettlement = (world: World, bill: SettlementBill): SaleSettlementBill => ({
  BillNo: bill.BillNo,
  BillStatus: statusOf(bill),
  DebtStatus: openDebt(bill) > 0 ? 1 : 0,
  Customer: customerOf(world, bill.PartnerID).SalerName,
  Creater: bill.Creater,
  Recorder: bill.Recorder,
  BillTime: bill.BillTime,
  TotalAmount: bill.TotalAmount,
  DiscountAmount: bill.DiscountAmount,
  ReceivableAmount: $c(bill.TotalAmount).subtract(bill.DiscountAmount).value,
  DebtAmount: bill.DebtAmount,
  PaymentAmount: bill.PaymentAmount,
  DebtRefundAmount: repaid(bill),
  StoreRemark: bill.DebtRemark,
  StoreID: bill.StoreID,
  DemandBillNo: bill.DemandBillNo,
  SaleBillNo: bill.bills.join(','),
})

/** What customers owe for sales, and how they pay it off. */
export const debtOperations: Handlers = {
  '/api/Bill/QuerySaleSettlementBills': (query, { world }) => {
    // Without `IsDebt`, or with "0", all are listed; "1" keeps those with an open debt.
    const found = ofSales(world)
      .filter((bill) => !Number(query.IsDebt) || openDebt(bill) > 0)
      .map((bill) => saleSettlement(world, bill))
    return page(found, query, ['BillNo', 'Customer', 'SaleBillNo', 'DemandBillNo'], 'BillTime')
  },
  '/api/bill/QuerySaleSettlementBillByBillNo': ({ BillNo }, { world }) =>
    saleSettlement(world, find(world, BillNo)),
  '/api/bill/QuerySaleDebtRefundBills': ({ SettlementBillNo, SaleBillNo }, { world }) =>
    (SettlementBillNo
      ? [find(world, SettlementBillNo)]
      : settlementsOf(world, 'sale', SaleBillNo ?? '')
    ).flatMap(({ refunds }) => refunds),
  '/api/bill/CreateSaleDebtRefundBill': (sent, visit) => {
    // An unknown number throws here, before any money moves.
    const settlement = find(visit.world, sent.SettlementBillNo)
    // The payer is the customer of the settlement, whatever the request says.
    const { ID, SalerName: name } = customerOf(visit.world, settlement.PartnerID)
    refund(visit, settlement, { ID, name }, sent)
  },
}
