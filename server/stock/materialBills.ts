import type { StoredMaterial } from '../../src/records/materialStock'
import { StorageItemPackageCount } from '../../src/utils/QLib/packages'
import type { Handlers, MemberContext } from '../handlers'
import { page } from '../paging'
import { breakages, checks, itemsWhere, transfers } from './billLists'
import { bookBreakage, bookCheck, bookTransfer, pickFreely, readLine } from './bills'
import { total } from './index'
import { material } from './items'

const line = (
  { world }: MemberContext,
  sent: { ItemID: string; Remark?: string; OutItemJson?: string },
  count: number,
) => readLine(world, material, sent.ItemID, count, sent)

/** Converts the count of a line to the packages in which screens show it. */
const inLargest = ({ TransferCount, ...item }: StoredMaterial & { TransferCount: number }) =>
  StorageItemPackageCount(TransferCount, item) ?? TransferCount

export const materialBills: Handlers = {
  '/api/bill/CreateStorageCheckBill': ({ Items, ...head }, context) => {
    const lines = Items.map((item) => line(context, item, item.CheckCount))
    return bookCheck(context, material, head, lines)
  },
  '/api/bill/CreateStorageBreakageBill': ({ Items, ...head }, context) => {
    const lines = Items.map((item) => line(context, item, item.BreakageCount))
    return bookBreakage(context, material, head, lines)
  },
  '/api/bill/CreateStorageTransferBill': ({ Items, ...head }, context) => {
    const lines = Items.map((item) => line(context, item, item.TransferCount))
    return bookTransfer(context, material, head, lines)
  },
  '/api/Storage/CreateCustomStoragePickings': (items, context) => {
    const lines = items.map((item) => ({ picked: item, ...line(context, item, item.PickingCount) }))
    return pickFreely(context, material, lines)
  },
  '/api/Bill/StorageCheckBillAndItems': (query, { world }) =>
    page(checks(world, material), query, ['BillNo', 'Creater', 'StoreRemark', 'Items'], 'BillTime'),
  '/api/Bill/StorageBreakageBillAndItems': (query, { world }) =>
    page(
      breakages(world, material),
      query,
      ['BillNo', 'Breakager', 'StoreRemark', 'Items'],
      'BillTime',
    ),
  '/api/Bill/StorageTransferBillAndItems': (query, { world }) =>
    page(
      transfers(world, material).map((bill) => ({
        ...bill,
        TotalTransferCount: total(bill.Items.map(inLargest)),
      })),
      query,
      ['BillNo', 'Transfer', 'StoreRemark', 'Items'],
      'BillTime',
    ),
  '/api/Bill/StorageCheckBillItems': (query, { world }) =>
    page(itemsWhere(checks(world, material), query), query, ['ItemName']),
  '/api/Bill/StorageBreakageBillItems': (query, { world }) =>
    page(itemsWhere(breakages(world, material), query), query, ['ItemName']),
  '/api/Bill/StorageTransferBillItems': (query, { world }) =>
    page(itemsWhere(transfers(world, material), query), query, ['ItemName']),
}
