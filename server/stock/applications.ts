import dayjs from 'dayjs'
import type { ProductStorageTransferApplyBill } from '../../src/records/productStock'
import { batches, billNo, packagesOf } from '../company/goods'
import { salesOrg } from '../company/organisations'
import { warehouses } from '../company/places'
import { saleValue } from '../company/trade'
import type { Handlers } from '../handlers'
import { page } from '../paging'
import { worldState } from '../world'
import { goods } from './wares'

const asked: [product: number, count: number][] = [
  [1001, 2],
  [1002, 1],
]

/** What organisations ask of each other, the newest first: one was approved and waits for its goods. */
export const transferApplications = worldState('transferApplications', (world) => {
  const [{ WarehouseID }] = batches(world)
  const [from] = warehouses(world).filter(({ ID }) => ID === WarehouseID)
  const [to] = warehouses(world).filter(({ StoreID }) => StoreID === salesOrg)
  const Items = asked.map(([number, TransferCount], index) => {
    const [size] = packagesOf(world, number).slice(-1)
    const item = goods.show(world, size.ProductPackageID)
    const Price = saleValue(item.Type, item.PackageWeight, item.LiteWeightUnit)
    return { ...item, ID: 6501 + index, TransferCount, Price, Remark: '' }
  })
  const amount = Items.reduce((sum, { TransferCount, Price }) => sum + TransferCount * Price, 0)
  const bill: ProductStorageTransferApplyBill = {
    BillNo: billNo('CPDBSQ', 1),
    BillStatus: 1,
    BillTime: dayjs().subtract(2, 'hour').format('YYYY-MM-DD HH:mm:ss'),
    StoreID: to.StoreID,
    StoreRemark: '周末促销备货',
    Applyer: '欧阳慧敏',
    OutStoreID: from.StoreID,
    OutWarehouseID: from.ID,
    OutWarehouseName: from.Name,
    InStoreID: to.StoreID,
    InWarehouseID: to.ID,
    InWarehouseName: to.Name,
    TransferCount: asked.reduce((sum, [, count]) => sum + count, 0),
    TransferTotalAmount: Math.round(amount * 100) / 100,
    Items,
  }
  return [bill]
})

export const applications: Handlers = {
  '/api/Bill/QueryProductStorageTransferApplyBillsIncludeItems': (query, { world }) => {
    const { BillStatus, OutStoreID } = query
    const found = transferApplications(world).filter(
      (bill) =>
        (BillStatus === undefined || bill.BillStatus === Number(BillStatus)) &&
        (!OutStoreID || bill.OutStoreID === Number(OutStoreID)),
    )
    return page(found, query, ['BillNo', 'Applyer', 'StoreRemark'], 'BillTime')
  },
}
