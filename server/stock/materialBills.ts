import type { StoredMaterial } from '../../src/records/materialStock'
import { StorageItemPackageCount } from '../../src/utils/QLib/packages'
import type { Handlers, Signed } from '../handlers'
import { page } from '../paging'
import { breakages, checks, itemsWhere, transfers } from './billLists'
import { breakage, check, pickFreely, readLine, transfer } from './bills'
import { total } from './index'
import { material } from './wares'

const line = (
  { world }: Signed,
  sent: { ItemID: string; Remark?: string; OutItemJson?: string },
  count: number,
) => readLine(world, material, sent.ItemID, count, sent)

/** Converts the count of a line to the packages in which screens show it. */
const inLargest = ({ TransferCount, ...item }: StoredMaterial & { TransferCount: number }) =>
  StorageItemPackageCount(TransferCount, item) ?? TransferCount

export const materialBills: Handlers = {
  '/api/bill/CreateStorageCheckBill': ({ Items, ...head }, visit) => {
    const lines = Items.map((item) => line(visit, item, item.CheckCount))
    return check(visit, material, head, lines)
  },
  '/api/bill/CreateStorageBreakageBill': ({ Items, ...head }, visit) => {
    const lines = Items.map((item) => line(visit, item, item.BreakageCount))
    return breakage(visit, material, head, lines)
  },
  '/api/bill/CreateStorageTransferBill': ({ Items, ...head }, visit) => {
    const lines = Items.map((item) => line(visit, item, item.TransferCount))
    return transfer(visit, material, head, lines)
  },
  '/api/Storage/CreateCustomStoragePickings': (items, visit) => {
    const lines = items.map((item) => ({ picked: item, ...line(visit, item, item.PickingCount) }))
    return pickFreely(visit, material, lines)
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
