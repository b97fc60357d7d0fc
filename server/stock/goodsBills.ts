import type { Handlers, Signed } from '../handlers'
import { page } from '../paging'
import { breakages, checks, itemsWhere, transfers } from './billLists'
import { breakage, check, pickFreely, readLine, transfer } from './bills'
import { goods } from './wares'

const line = (
  { world }: Signed,
  sent: { ProductPackageID: string; Remark?: string; OutItemJson?: string },
  count: number,
) => readLine(world, goods, sent.ProductPackageID, count, sent)

export const productBills: Handlers = {
  '/api/bill/CreateProductStorageCheckBill': ({ Items, ...head }, visit) => {
    const lines = Items.map((item) =>
      line(visit, { ...item, OutItemJson: item.ItemChangeJson }, item.CheckCount),
    )
    return check(visit, goods, head, lines)
  },
  '/api/bill/CreateProductStorageBreakageBill': ({ Items, ...head }, visit) => {
    const lines = Items.map((item) => line(visit, item, item.BreakageCount))
    return breakage(visit, goods, head, lines)
  },
  '/api/bill/CreateProductStorageTransferBill': ({ Items, ...head }, visit) => {
    const lines = Items.map((item) => line(visit, item, item.TransferCount))
    return transfer(visit, goods, head, lines)
  },
  '/api/Product/CreateCustomStoragePickings': (items, visit) => {
    const lines = items.map((item) => ({ picked: item, ...line(visit, item, item.PickingCount) }))
    return pickFreely(visit, goods, lines)
  },
  '/api/Bill/QueryProductStorageCheckBillsIncludeItems': (query, { world }) =>
    page(checks(world, goods), query, ['BillNo', 'Creater', 'StoreRemark', 'Items'], 'BillTime'),
  '/api/Bill/QueryProductStorageBreakageBillsIncludeItems': (query, { world }) =>
    page(
      breakages(world, goods),
      query,
      ['BillNo', 'Breakager', 'StoreRemark', 'Items'],
      'BillTime',
    ),
  '/api/Bill/QueryProductStorageTransferBillsIncludeItems': (query, { world }) =>
    page(
      transfers(world, goods),
      query,
      ['BillNo', 'Transfer', 'StoreRemark', 'Items'],
      'BillTime',
    ),
  '/api/Bill/QueryProductStorageCheckBillItems': (query, { world }) =>
    page(itemsWhere(checks(world, goods), query), query, ['Name']),
  '/api/Bill/QueryProductStorageBreakageBillItems': (query, { world }) =>
    page(itemsWhere(breakages(world, goods), query), query, ['Name']),
  '/api/Bill/QueryProductStorageTransferBillItems': (query, { world }) =>
    page(itemsWhere(transfers(world, goods), query), query, ['Name']),
}
