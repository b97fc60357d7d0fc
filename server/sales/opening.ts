import dayjs from 'dayjs'
import type { Customer } from '../../src/records/customer'
import { billNo, daysAgo } from '../clock'
import { customers } from '../company/customers'
import { accounts } from '../company/money'
import { factoryOrg } from '../company/organisations'
import { plans } from '../company/plans'
import { packageOf } from '../company/products'
import { paidInto } from '../money/settlements'
import { unassigned } from '../scans/published'
import { groupBy, returnedOpeningStock, soldOpeningStock, total } from '../stock'
import { inPackages, packageInfo, usualPrice } from '../stock/items'
import type { World } from '../world'
import type { Order } from './order'
import type { SaleBill, SaleLine } from './saleBill'

const FIRST_LINE = 60_001

const saleLine = (world: World, ID: number, ProductPackageID: string, SaleCount: number) => ({
  ID: FIRST_LINE + ID,
  ProductPackageID,
  SaleCount,
  SingleAmount: usualPrice(world, ProductPackageID),
  DemandItemID: null,
  PackageRemark: packageInfo(world, ProductPackageID).PackageUnit,
  Remark: '',
  outItems: [],
})

function saleBill(
  customer: Customer | undefined,
  bill: Pick<SaleBill, 'ID' | 'BillNo' | 'BillTime' | 'lines'> & Partial<SaleBill>,
): SaleBill {
  return {
    StoreID: factoryOrg,
    SalerID: customer?.ID ?? 0,
    RecordTime: bill.BillTime,
    Contact: customer?.Contacter ?? '',
    ContactTel: customer?.Tel ?? '',
    ContactAddress: customer?.Address ?? '',
    Creater: customer?.Creater ?? '',
    CreaterID: customer?.CreaterID ?? null,
    Recorder: '韩大海',
    DemandBillNo: '',
    StoreRemark: '',
    SaleDocImgs: '',
    ThirdPartyBillNo: '',
    IsFromCode: 0,
    TaskID: bill.BillNo,
    ...unassigned(),
    isOpen: false,
    ...bill,
  }
}

/** Creates the bills by which opening goods were sold. */
export const openingSales = (world: World): SaleBill[] =>
  groupBy(soldOpeningStock(world), ({ BillNo }) => BillNo).map((parts, index) => {
    const [{ BillNo, time, SalerID, line }] = parts
    const customer = customers(world).find(({ ID }) => ID === SalerID)
    const lines = parts.map((part, number): SaleLine => {
      const { ID: StorageID, ItemID } = part.line
      const count = inPackages(world, ItemID, part.count)
      const returns = returnedOpeningStock(world).filter(({ line }) => line === part.line)
      return {
        ...saleLine(world, index * 10 + number, ItemID, count),
        outItems: [{ StorageID, count: part.count, remark: '', Creater: '韩大海', returns }],
      }
    })
    const ID = FIRST_LINE - index - 1
    return saleBill(customer, { ID, BillNo, BillTime: time, StoreID: line.StoreID, lines })
  })

type Wanted = [product: number, level: number, count: number]

/** Goods of the published sales, one list per bill. The first asks for two boxes that are in stock. */
const published: Wanted[][] = [
  [[1001, 2, 2]],
  [
    [1001, 3, 1],
    [1002, 2, 6],
    [1003, 1, 15],
  ],
  [
    [1012, 3, 4],
    [1003, 2, 2],
  ],
  [[1005, 4, 1]],
  [[1001, 2, 1]],
  [
    [1001, 2, 1],
    [1003, 1, 2],
  ],
]
/** Index of the last customer, who gets all remaining bills. */
const LAST_CUSTOMER = 5

/** Creates sales that a device has yet to scan. They are paid once that is done. */
export const openingTasks = (world: World): SaleBill[] =>
  published.map((wanted, index) => {
    const customer = customers(world)[Math.min(index + 1, LAST_CUSTOMER)]
    const lines = wanted.map(([number, level, count], line) =>
      saleLine(
        world,
        1000 + index * 10 + line,
        packageOf(world, number, level).ProductPackageID,
        count,
      ),
    )
    return saleBill(customer, {
      ID: FIRST_LINE + 2000 + index,
      BillNo: billNo('CPXS', index + 1),
      BillTime: dayjs()
        .subtract(10 * index, 'minute')
        .format('YYYY-MM-DD HH:mm:ss'),
      StoreRemark: index === 1 ? '厢式货车配送，下午四点前装车' : '',
      IsFromCode: 1,
      ...unassigned(),
      terms: paidInto(accounts(world)[0]),
      lines,
    })
  })

const ordered: [days: number, remark: string, lines: Wanted[]][] = [
  [1, '周五前送到', [[1007, 2, 10]]],
  [
    2,
    '',
    [
      [1001, 2, 6],
      [1002, 3, 2],
    ],
  ],
  [4, '分两批提货', [[1006, 2, 12]]],
  // The last plan produces for this order.
  [6, '新货入库后发出', [[1003, 2, 16]]],
]

/** Creates the orders that await shipment. */
export const openingOrders = (world: World): Order[] =>
  ordered.map(([days, Remark, lines], index) => {
    const customer = customers(world)[index + 3]
    const made = plans(world).slice(index === ordered.length - 1 ? -1 : plans(world).length)
    return {
      BillNo: billNo('CPDH', index + 1, days),
      Status: made.length ? 1 : 0,
      StoreID: factoryOrg,
      SalerID: customer.ID,
      Customer: customer.Contacter,
      CustomerTel: customer.Tel,
      CustomerAddress: customer.Address,
      Principal: customer.Creater,
      PrincipalID: customer.CreaterID,
      CreaterID: customer.CreaterID ?? 0,
      CreateTime: daysAgo(days),
      DemandEndTime: daysAgo(days - 7),
      ThirdPartyBillNo: '',
      DocUrls: '',
      Remark,
      PrepaidDeposit: 0,
      Auditer: '',
      AuditerID: null,
      AuditResult: '',
      AuditTime: '',
      plans: made.map(({ ProducePlanID }) => ProducePlanID),
      lines: lines.map(([number, level, DemandCount], line) => {
        const { ProductPackageID, PackageUnit } = packageOf(world, number, level)
        return {
          ID: 6001 + index * 10 + line,
          ProductPackageID,
          DemandCount,
          Price: usualPrice(world, ProductPackageID),
          ProduceCount: total(made.map(({ PlanWeight }) => PlanWeight)),
          PackageRemark: PackageUnit,
          Remark: '',
        }
      }),
    }
  })
