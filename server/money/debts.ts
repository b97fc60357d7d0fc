import type { Request } from '../../src/records'
import type { PageQuery } from '../../src/records/operations'
import type {
  CustomerSettlement,
  DebtRefund,
  ProductStorageRevokeSettlementBill,
  SaleSettlementBill,
} from '../../src/records/settlements'
import { $c } from '../../src/utils/amounts/exact'
import { customerOf } from '../company/customers'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { page } from '../paging'
import { total } from '../stock'
import type { World } from '../world'
import {
  openDebt,
  repaid,
  repay,
  type SettlementBill,
  settlements,
  settlementsOf,
  statusOf,
} from './settlements'

type Kind = 'sale' | 'return'
type SettledAmount = Extract<keyof SaleSettlementBill, `${string}Amount`>

function find(world: World, kind: Kind, number: string) {
  const bill = settlements(world).find((one) => one.kind === kind && one.BillNo === number)
  if (!bill) throw new Refusal(-1, '结算单不存在')
  return bill
}

const settled = (world: World, bill: SettlementBill): CustomerSettlement => ({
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
})

const saleSettlement = (world: World, bill: SettlementBill): SaleSettlementBill => ({
  ...settled(world, bill),
  DemandBillNo: bill.DemandBillNo,
  SaleBillNo: bill.bills.join(','),
})

/** Merges the settlements of one sale, as goods beyond an order are settled separately. */
export function settledTogether(world: World, bills: SettlementBill[]) {
  const shown = bills.map((bill) => saleSettlement(world, bill))
  const sum = (field: SettledAmount) => total(shown.map((one) => one[field]))
  return (
    shown[0] && {
      ...shown[0],
      SaleBillNo: [...new Set(bills.flatMap((bill) => bill.bills))].join(','),
      TotalAmount: sum('TotalAmount'),
      DiscountAmount: sum('DiscountAmount'),
      ReceivableAmount: sum('ReceivableAmount'),
      DebtAmount: sum('DebtAmount'),
      PaymentAmount: sum('PaymentAmount'),
      DebtRefundAmount: sum('DebtRefundAmount'),
    }
  )
}

const returnSettlement = (
  world: World,
  bill: SettlementBill,
): ProductStorageRevokeSettlementBill => ({
  ...settled(world, bill),
  ProductStorageRevokeApplyBillNo: bill.ApplyBillNo,
  ProductStorageRevokeBillNo: bill.bills.join(','),
})

/** Returns a page of settlements, which can be searched by customer and bill numbers. */
function list<Row extends CustomerSettlement>(
  world: World,
  kind: Kind,
  query: Partial<PageQuery> & Request<'/api/Bill/QuerySaleSettlementBills'>,
  show: (world: World, bill: SettlementBill) => Row,
  bills: (keyof Row)[],
) {
  const found = settlements(world)
    .filter((bill) => bill.kind === kind && (!Number(query.IsDebt) || openDebt(bill) > 0))
    .map((bill) => show(world, bill))
  return page(found, query, ['BillNo', 'Customer', ...bills], 'BillTime')
}

function pay(context: MemberContext, kind: Kind, sent: DebtRefund) {
  const settlement = find(context.world, kind, sent.SettlementBillNo)
  const { ID, SalerName: name } = customerOf(context.world, settlement.PartnerID)
  repay(context, settlement, { ID, name }, sent)
}

/** Operations on debts: those of customers for sales, and those of the company for returns. */
export const debtOperations: Handlers = {
  '/api/Bill/QuerySaleSettlementBills': (query, { world }) =>
    list(world, 'sale', query, saleSettlement, ['SaleBillNo', 'DemandBillNo']),
  '/api/bill/QuerySaleSettlementBillByBillNo': ({ BillNo }, { world }) =>
    saleSettlement(world, find(world, 'sale', BillNo)),
  '/api/bill/QuerySaleDebtRefundBills': ({ SettlementBillNo, SaleBillNo }, { world }) =>
    (SettlementBillNo
      ? [find(world, 'sale', SettlementBillNo)]
      : settlementsOf(world, 'sale', SaleBillNo ?? '')
    ).flatMap(({ refunds }) => refunds),
  '/api/bill/CreateSaleDebtRefundBill': (sent, context) => pay(context, 'sale', sent),

  '/api/Bill/QueryProductStorageRevokeSettlementBills': (query, { world }) =>
    list(world, 'return', query, returnSettlement, [
      'ProductStorageRevokeApplyBillNo',
      'ProductStorageRevokeBillNo',
    ]),
  '/api/bill/QueryProductStorageRevokeSettlementBillByBillNo': ({ BillNo }, { world }) =>
    returnSettlement(world, find(world, 'return', BillNo)),
  '/api/bill/QueryProductStorageRevokeDebtRefundBills': ({ SettlementBillNo }, { world }) =>
    find(world, 'return', SettlementBillNo).refunds,
  '/api/bill/CreateProductStorageRevokeDebtRefundBill': (sent, context) =>
    pay(context, 'return', sent),
}
