import dayjs from 'dayjs'
import { billNo, daysAgo } from '../clock'
import { customers } from '../company/customers'
import { productWarehouses } from '../company/places'
import { packageOf } from '../company/products'
import { unassigned } from '../scans/published'
import { returnedOpeningStock, soldOpeningStock } from '../stock'
import { inPackages, usualPrice } from '../stock/items'
import type { World } from '../world'
import type { ReturnBill, ReturnLine } from './returnBill'

const FIRST_LINE = 65_001

/** Goods that customers want to return, one bill each: first two bags, then their whole carton. */
const wanted: [product: number, level: number, count: number][] = [
  [1003, 1, 2],
  [1003, 2, 1],
]

function returnBill(
  world: World,
  customer: number,
  bill: Pick<ReturnBill, 'BillNo' | 'BillTime' | 'WarehouseID' | 'lines'> & Partial<ReturnBill>,
): ReturnBill {
  const { ID, Creater, CreaterID } = customers(world)[customer]
  const store = productWarehouses(world).find((one) => one.ID === bill.WarehouseID)
  return {
    StoreID: store?.StoreID ?? 0,
    ApplyBillNo: '',
    CustomerID: ID,
    Creater,
    CreaterID,
    Recorder: '陆文静',
    StorageIner: '韩大海',
    Contact: store?.Manager ?? '',
    ContactTel: '',
    ContactAddress: store?.Location ?? '',
    DocUrls: '',
    ThirdPartyBillNo: '',
    StoreRemark: '',
    IsFromCode: 0,
    InTime: bill.BillTime,
    ...unassigned(),
    isOpen: false,
    ...bill,
  }
}

const returnLine = (
  world: World,
  ID: number,
  line: Pick<ReturnLine, 'ProductPackageID' | 'RevokeCount'> & Partial<ReturnLine>,
): ReturnLine => ({
  ID: FIRST_LINE + ID,
  RevokePrice: usualPrice(world, line.ProductPackageID),
  RevokeRemark: '',
  SaleBillNo: '',
  inItems: [],
  ...line,
})

/** Creates the opening returns: some that await a device, a cancelled one, and completed ones. */
export function openingReturns(world: World): ReturnBill[] {
  const [store] = productWarehouses(world)
  const waiting = wanted.map(([number, level, RevokeCount], index) => {
    const { ProductPackageID } = packageOf(world, number, level)
    return returnBill(world, index * 2, {
      BillNo: billNo('CPTH', index + 1),
      BillTime: dayjs().subtract(index, 'hour').format('YYYY-MM-DD HH:mm:ss'),
      WarehouseID: store.ID,
      StoreRemark: index === 0 ? '外包装受潮，入库前请检查' : '',
      StorageIner: '',
      IsFromCode: 1,
      InTime: '',
      isOpen: true,
      lines: [returnLine(world, index, { ProductPackageID, RevokeCount })],
    })
  })
  const cancelled = returnBill(world, 4, {
    BillNo: billNo('CPTH', 1, 1),
    BillTime: daysAgo(1, '16:30:00'),
    WarehouseID: store.ID,
    StoreRemark: '客户决定留下，不再退货',
    StorageIner: '',
    isCancelled: true,
    lines: [
      returnLine(world, wanted.length, {
        ProductPackageID: packageOf(world, 1002, 2).ProductPackageID,
        RevokeCount: 1,
      }),
    ],
  })
  const before = returnedOpeningStock(world).map(({ line, count, BillNo, time }, index) => {
    const ID = wanted.length + 1 + index
    const sale = soldOpeningStock(world).find((sold) => sold.line === line)
    const customer = customers(world).findIndex((one) => one.ID === sale?.SalerID)
    const remark = '临近保质期，撤架退回'
    const RevokeCount = inPackages(world, line.ItemID, count)
    return returnBill(world, customer, {
      BillNo,
      BillTime: time,
      WarehouseID: line.WarehouseID,
      StoreID: line.StoreID,
      StoreRemark: remark,
      lines: [
        returnLine(world, ID, {
          ProductPackageID: line.ItemID,
          RevokeCount,
          RevokeRemark: remark,
          SaleBillNo: sale?.BillNo ?? '',
          inItems: [{ ID: FIRST_LINE + ID, StorageID: line.ID, count, remark }],
        }),
      ],
    })
  })
  return [...waiting, cancelled, ...before]
}
