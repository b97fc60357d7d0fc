import type {
  ProductStorageRevokeBill,
  ProductStorageRevokeItem,
  RevokeInStorageItem,
} from '../../src/records/returnBills'
import { customerOf } from '../company/customers'
import { warehouseName } from '../company/places'
import type { Handlers } from '../handlers'
import { settlementsOf } from '../money/settlements'
import { isWanted, page } from '../paging'
import { stock } from '../stock'
import { inPackages, packageInfo } from '../stock/items'
import type { World } from '../world'
import type { ReturnBill } from './returnBill'
import { returnBill, returnBills, returnTasks, salesOf, statusOf } from './returnBills'

/** Returns the head of a return bill, as shown in lists. */
function headOf(world: World, bill: ReturnBill): ProductStorageRevokeBill {
  const { lines, terms, isCancelled, isOpen, holder, withdrawnFrom, InTime, ...head } = bill
  const settlements = settlementsOf(world, 'return', bill.BillNo)
  const sales = salesOf(bill)
  return {
    ...head,
    BillStatus: statusOf(world, bill),
    // Links can only lead to a single sale.
    SaleBillNo: sales.length === 1 ? sales[0] : '',
    SettlementBillNo: settlements.map(({ BillNo }) => BillNo).join(','),
    Customer: customerOf(world, bill.CustomerID).SalerName,
    WarehouseName: warehouseName(world, bill.WarehouseID),
    IsSyncDevice: holder ? 1 : 0,
    SyncDeviceID: holder || bill.SyncDeviceID,
  }
}

const itemsOf = (world: World, { BillNo, StoreID, lines }: ReturnBill) =>
  lines.map(
    ({ inItems, ...line }): ProductStorageRevokeItem => ({
      ...packageInfo(world, line.ProductPackageID),
      ...line,
      RevokeBillNo: BillNo,
      StoreID,
    }),
  )

/** Returns the goods of a return by batch. */
const insOf = (world: World, bill: ReturnBill): RevokeInStorageItem[] =>
  bill.lines.flatMap(({ ProductPackageID, RevokePrice, RevokeRemark, inItems }) =>
    inItems.map(({ ID, StorageID, count, remark }) => {
      const line = stock(world).find((one) => one.ID === StorageID)
      return {
        ...packageInfo(world, ProductPackageID),
        ID,
        BillNo: bill.BillNo,
        RevokeCount: inPackages(world, ProductPackageID, count),
        RevokePrice,
        Warehouse: warehouseName(world, line?.WarehouseID ?? null),
        ProduceBatchNo: line?.BatchNo ?? '',
        CreateTime: bill.InTime,
        Creater: bill.StorageIner,
        Remark: remark || RevokeRemark,
        StoreID: bill.StoreID,
      }
    }),
  )

/** Returns the bills whose goods are in stock. */
const arrived = (world: World) =>
  returnBills(world).filter(({ isOpen, isCancelled }) => !isOpen && !isCancelled)

/** Operations that list returns, and by which the office manages those it has published. */
export const returnRecords: Handlers = {
  '/api/Bill/QueryProductStorageRevokeBillsIncludeItems': (query, { world }) => {
    const found = returnBills(world)
      .map((bill) => ({ ...headOf(world, bill), Items: itemsOf(world, bill) }))
      .filter(({ BillStatus }) => isWanted(BillStatus, query.Status))
    const searched = ['BillNo', 'Customer', 'SaleBillNo', 'ApplyBillNo', 'Items'] as const
    return page(found, query, [...searched], 'BillTime')
  },
  '/api/bill/QuerySaleRevokeBill': ({ BillNo }, { world }) =>
    headOf(world, returnBill(world, BillNo)),
  '/api/bill/QueryProductStorageRevokeItems': (query, { world }) => {
    const bills = query.BillNo ? [returnBill(world, query.BillNo)] : arrived(world)
    const found = bills
      .flatMap((bill) => itemsOf(world, bill))
      .filter(({ ProductID }) => !query.ProductID || ProductID === query.ProductID)
    return page(found, query, ['Name', 'RevokeBillNo', 'SaleBillNo'])
  },
  '/api/bill/QuerySaleRevokeInItems': (query, { world }) => {
    const found = arrived(world).flatMap((bill) => insOf(world, bill))
    return page(found, query, ['Name', 'BillNo', 'ProduceBatchNo', 'Warehouse'], 'CreateTime')
  },
  '/api/Collect/DispatchProductStorageRevokeBillToCollectDevice': returnTasks.assign,
}
