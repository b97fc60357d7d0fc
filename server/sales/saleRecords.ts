import type {
  ReportedOutItem,
  SaleBillItem,
  SaleStorageOutItem,
  SaleBill as ShownBill,
} from '../../src/records/sales'
import { $c } from '../../src/utils/amounts/exact'
import { customerOf } from '../company/customers'
import { warehouseName } from '../company/places'
import { products } from '../company/products'
import type { Handlers } from '../handlers'
import { settledTogether } from '../money/debts'
import { repaid, type SettlementBill, settlementsOf } from '../money/settlements'
import { isWanted, page } from '../paging'
import { qualityOf } from '../produce/detections'
import { returnsOf } from '../returns/returnHistory'
import { stock, total } from '../stock'
import { inPackages, packageInfo } from '../stock/items'
import type { World } from '../world'
import { returnedOf } from './returnedGoods'
import type { SaleBill } from './saleBill'
import { linesOf, priceOf, saleBill, saleBills, soldBills, statusOf } from './saleBills'
import { transportsOf } from './transports'

/** Returns a sale as shown in lists, without the amounts settled at the audit of its order. */
function shown(world: World, bill: SaleBill): ShownBill {
  const { lines, terms, isCancelled, isOpen, holder, withdrawnFrom, ID, TaskID, ...head } = bill
  const own = settlementsOf(world, 'sale', bill.BillNo).filter(({ DemandBillNo }) => !DemandBillNo)
  const sum = (amount: (settlement: SettlementBill) => number) => total(own.map(amount))
  const agreed = isOpen && terms ? terms : undefined
  const TotalAmount = priceOf(lines)
  const DiscountAmount = agreed?.DiscountAmount ?? sum((settlement) => settlement.DiscountAmount)
  const DebtAmount = agreed?.DebtAmount ?? sum((settlement) => settlement.DebtAmount)
  const ReceivableAmount = $c(TotalAmount).subtract(DiscountAmount).value
  return {
    ...head,
    BillStatus: statusOf(world, bill),
    Saler: customerOf(world, bill.SalerID).SalerName,
    TotalAmount,
    DiscountAmount,
    ReceivableAmount,
    DebtAmount,
    DebtRemark: agreed?.DebtRemark ?? own[0]?.DebtRemark ?? '',
    PaymentAmount: agreed
      ? $c(ReceivableAmount).subtract(DebtAmount).value
      : sum((settlement) => settlement.PaymentAmount),
    DebtRefundAmount: sum(repaid),
    IsSyncDevice: !bill.IsFromCode ? -1 : holder || !isOpen ? 1 : 0,
    SyncDeviceID: holder || bill.SyncDeviceID,
    TransportCount: transportsOf(world, bill.BillNo).length,
    HaveRevoke: returnsOf(world, bill.BillNo).length ? 1 : 0,
  }
}

/** Returns the fields of a bill that all its rows contain. */
const aboutBill = (world: World, bill: SaleBill) => ({
  BillNo: bill.BillNo,
  Saler: customerOf(world, bill.SalerID).SalerName,
  Contact: bill.Contact,
  ContactAddress: bill.ContactAddress,
  CreateTime: bill.BillTime,
  StoreID: bill.StoreID,
})

const itemsOf = (world: World, bill: SaleBill): SaleBillItem[] =>
  linesOf(bill).map(({ outItems, DemandItemID, ...line }) => {
    const goods = packageInfo(world, line.ProductPackageID)
    const ReturnCount = inPackages(world, line.ProductPackageID, returnedOf(outItems))
    const WeightUnit = goods.LiteWeightUnit
    return { ...aboutBill(world, bill), ...goods, ...line, ReturnCount, WeightUnit }
  })

const outItemsOf = (world: World, bill: SaleBill): SaleStorageOutItem[] =>
  bill.lines.flatMap(({ outItems, SingleAmount, ProductPackageID, Remark }) =>
    outItems.flatMap(({ StorageID, count, remark, Creater, returns }) => {
      const line = stock(world).find(({ ID }) => ID === StorageID)
      if (!line) return []
      return {
        ...aboutBill(world, bill),
        ...packageInfo(world, ProductPackageID),
        StorageID,
        ProduceBatchNo: line.BatchNo,
        Warehouse: warehouseName(world, line.WarehouseID),
        ProductionDate: line.ProductionDate,
        ExpireDate: line.ExpireDate,
        Creater,
        OutCount: inPackages(world, ProductPackageID, count),
        OutRemark: remark,
        Remark,
        HisRevokeCount: inPackages(world, ProductPackageID, total(returns.map((one) => one.count))),
        SingleAmount,
      }
    }),
  )

/** Returns all sold items, with the quality results of their batches. */
export const soldItems = (world: World): ReportedOutItem[] =>
  soldBills(world).flatMap((bill) =>
    outItemsOf(world, bill).map((item) => {
      const plan = stock(world).find(({ ID }) => ID === item.StorageID)?.BillNo ?? ''
      const product = products(world).find(({ ProductID }) => ProductID === item.ProductID)
      return {
        ...item,
        BatchNo: item.ProduceBatchNo,
        BillTime: item.CreateTime,
        Contacter: transportsOf(world, bill.BillNo).at(-1)?.BillInfo.Responsible ?? '',
        Address: item.ContactAddress,
        Expire: product?.Expire ?? 0,
        ExpireUnit: product?.ExpireUnit ?? '',
        FactoryReportResult: qualityOf(world, plan),
      }
    }),
  )

/** Returns the bills whose goods were shipped. */
const shippedBills = (world: World) => saleBills(world).filter(({ isOpen }) => !isOpen)

/** Returns the shipped sales of an order. */
const shippedFor = (world: World, number: string) =>
  shippedBills(world).filter(({ DemandBillNo }) => DemandBillNo === number)

const hasState =
  (Status: string | undefined) =>
  ({ BillStatus }: ShownBill) =>
    isWanted(BillStatus, Status)

const searchedBills: (keyof ShownBill)[] = ['BillNo', 'Saler', 'Contact', 'ThirdPartyBillNo']

const isOf =
  ({ BillNo, ProductID }: { BillNo?: string; ProductID?: string }) =>
  (row: { BillNo: string; ProductID: string }) =>
    (!BillNo || row.BillNo === BillNo) && (!ProductID || row.ProductID === ProductID)

/** Operations that list sales. */
export const saleRecords: Handlers = {
  '/api/Bill/ProductStorageSaleBillsIncludeItems': (query, { world }) => {
    const found = saleBills(world)
      .map((bill) => ({ ...shown(world, bill), Items: itemsOf(world, bill) }))
      .filter(hasState(query.Status))
    return page(found, query, [...searchedBills, 'Items'], 'BillTime')
  },
  '/api/Bill/ProductStorageSaleBills': (query, { world }) => {
    const found = saleBills(world)
      .filter(({ SalerID }) => !query.SalerID || SalerID === Number(query.SalerID))
      .map((bill) => shown(world, bill))
      .filter(hasState(Number(query.IsDebt) ? '1' : query.Status))
    return page(found, query, searchedBills, 'BillTime')
  },
  '/api/bill/ProductSaleBillInfo': ({ BillNo }, { world }) => shown(world, saleBill(world, BillNo)),
  '/api/Bill/SaleBillItems': (query, { world }) => {
    const bills = query.BillNo ? [saleBill(world, query.BillNo)] : shippedBills(world)
    const found = bills.flatMap((bill) => itemsOf(world, bill)).filter(isOf(query))
    return page(found, query, ['Name', 'BillNo', 'Saler'], 'CreateTime')
  },
  '/api/bill/SaleBillAndOutItems': ({ BillNo }, { world }) => {
    const bill = saleBill(world, BillNo)
    const settlement = settledTogether(world, settlementsOf(world, 'sale', BillNo))
    return {
      BillInfo: shown(world, bill),
      Items: outItemsOf(world, bill),
      SettlementBillInfo: settlement
        ? { ...settlement, DebtRemark: settlement.StoreRemark, StoreRemark: '' }
        : null,
    }
  },
  '/api/bill/SaleBillStorageOutItems': (query, { world }) =>
    'DemandBillNo' in query
      ? shippedFor(world, query.DemandBillNo).flatMap((bill) => outItemsOf(world, bill))
      : outItemsOf(world, saleBill(world, query.BillNo)),
  '/api/bill/QueryProductSaleInfosByDemandBillNo': ({ BillNo }, { world }) =>
    shippedFor(world, BillNo).flatMap((bill) => itemsOf(world, bill)),
  '/api/bill/ProductStorageSaleOutItems': (query, { world }) =>
    page(soldItems(world), query, ['Name', 'BillNo', 'Saler', 'ProduceBatchNo'], 'CreateTime'),
}
