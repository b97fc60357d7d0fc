import type { Handlers, MemberContext } from '../handlers'
import { page } from '../paging'
import { breakages, checks, itemsWhere, transfers } from './billLists'
import { bookBreakage, bookCheck, bookTransfer, pickFreely, readLine } from './bills'
import { goods } from './items'

const line = (
  { world }: MemberContext,
  sent: { ProductPackageID: string; Remark?: string; OutItemJson?: string },
  count: number,
) => readLine(world, goods, sent.ProductPackageID, count, sent)

export const productBills: Handlers = {
  '/api/bill/CreateProductStorageCheckBill': ({ Items, ...head }, context) => {
    const lines = Items.map((item) =>
      line(context, { ...item, OutItemJson: item.ItemChangeJson }, item.CheckCount),
    )
    return bookCheck(context, goods, head, lines)
  },
  '/api/bill/CreateProductStorageBreakageBill': ({ Items, ...head }, context) => {
    const lines = Items.map((item) => line(context, item, item.BreakageCount))
    return bookBreakage(context, goods, head, lines)
  },
  '/api/bill/CreateProductStorageTransferBill': ({ Items, ...head }, context) => {
    const lines = Items.map((item) => line(context, item, item.TransferCount))
    return bookTransfer(context, goods, head, lines)
  },
  '/api/Product/CreateCustomStoragePickings': (items, context) => {
    const lines = items.map((item) => ({ picked: item, ...line(context, item, item.PickingCount) }))
    return pickFreely(context, goods, lines)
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
