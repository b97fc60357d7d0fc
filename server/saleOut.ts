import dayjs from 'dayjs'
import type {
  FromDevice,
  HeldCode,
  SaleOutCheck,
  SaleOutItem,
  SaleOutResult,
  SaleTask,
  StockBatch,
} from '../src/records/saleOut'
import { CodeState, type SaleBillInfo } from '../src/records/trace'
import { ProductPackageName } from '../src/utils/QLib/packages'
import {
  badCode,
  type CheckedGoods,
  goodsOf,
  knownCode,
  onPallet,
  refuseNested,
} from './checkedCodes'
import { billNo, now } from './clock'
import { isDisabled } from './codes/printed'
import { customers } from './company/customers'
import { salesBefore } from './company/goods'
import { packageOf } from './company/products'
import { settings } from './company/settings'
import { type Handlers, Refusal, type Signed } from './handlers'
import { batchOf, type LedgerEntry, ledger, releaseCodes } from './ledger'
import { page } from './paging'
import { billItem, published } from './published'
import type { Cause } from './stock'
import { type World, worldState } from './world'

/** Product, package level and count of each line, a bill each. The first asks for two boxes that lie in stock. */
const ordered: [product: number, level: number, count: number][][] = [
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
/** Counted from 0; the bills after it are for the same customer. */
const LAST_CUSTOMER = 5

const bills = published('saleTasks', '销售单', (world) =>
  ordered.map((lines, index): SaleTask => {
    const customer = customers(world)[Math.min(index + 1, LAST_CUSTOMER)]
    return {
      BillNo: billNo('CPXS', index + 1),
      BillTime: dayjs().subtract(index, 'hour').format('YYYY-MM-DD HH:mm:ss'),
      Saler: customer.SalerName,
      SalerID: customer.ID,
      Contact: customer.Contacter,
      ContactTel: customer.Tel,
      ContactAddress: customer.Address,
      StoreRemark: index === 1 ? '冷链车配送，下午四点前装车' : '',
      Items: lines.map(([number, level, SaleCount], line) => ({
        ...billItem(world, number, level),
        SaleCount,
        DemandItemID: 6001 + index * 10 + line,
        PackageWeight: packageOf(world, number, level).PackageWeight,
      })),
    }
  }),
)

/** What has been sold, the bills of the past included. */
export const saleBills = worldState<SaleBillInfo[]>('saleBills', (world) =>
  salesBefore.map(({ BillNo, time }, index) => ({
    BillNo,
    Saler: customers(world).find(({ DealerLevel }) => DealerLevel === index + 1)?.SalerName ?? '',
    BillTime: time,
    Creater: '秦小雨',
    RecordTime: time,
    BillStatus: 2,
  })),
)

/** A sale bill of any state. */
export function saleBill(world: World, BillNo: string): SaleBillInfo {
  const sold = saleBills(world).find((other) => other.BillNo === BillNo)
  if (sold) return sold
  const waiting = bills.waiting(world, BillNo)
  if (!waiting) throw new Refusal(-1, '销售单不存在')
  const { Saler, BillTime } = waiting
  return { BillNo, Saler, BillTime, Creater: '秦小雨', RecordTime: BillTime, BillStatus: 3 }
}

/** The shipments that were checked, by their tasks, with the packages that would leave. */
const checks = worldState<Record<string, string[]>>('saleOutChecks', () => ({}))

export const saleOut: Handlers = {
  '/api/Collect/QueryProductSaleTasks': (query, { world, device }) =>
    page(bills.offered(world, query.DeviceID ?? device), query, ['BillNo', 'Saler', 'Contact']),
  '/api/collect/ProductSaleTaskMarkSync': bills.mark,
  '/api/collect/ProductSaleTaskCancleMarkSync': bills.release,
  '/api/Collect/RealTimeCheckCode': ({ Code }, { world }) => {
    const { ProductNum } = codeInStock(world, Code)
    return { ProductNum }
  },
  '/api/Collect/CheckProductSaleOutCollectTaskInfo': (task, { world }) => check(world, task),
  '/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver': (result, visit) =>
    ship(result, visit),
}

/** Refuses, naming the code, what the company can't sell. */
function codeInStock(world: World, Code: string): LedgerEntry {
  const entry = knownCode(world, Code)
  if (entry.Status === CodeState.sold) {
    const bill = saleBills(world).find(({ BillNo }) => BillNo === entry.BillNo)
    throw badCode(Code, `已销售给 ${bill?.Saler}`)
  }
  if (entry.Status !== CodeState.collected) throw badCode(Code, '已报损')
  if (isDisabled(world, Code)) throw badCode(Code, '所在的码包已禁用')
  return entry
}

/** Quality control keeps a batch in stock. */
export const isLocked = (world: World, entry: Pick<LedgerEntry, 'StorageID'>) =>
  settings(world).QualityLock === '1' && batchOf(world, entry)?.isLocked

function check(world: World, task: SaleOutCheck): SaleOutResult {
  const leaving = new Set<string>()
  const DelaySaleCodes: HeldCode[] = []
  for (const { ProductNum, Codes } of task.Products) {
    for (const scanned of Codes) {
      const { Code } = scanned
      const entry = codeInStock(world, Code)
      if (ProductNum && entry.ProductNum !== Number(ProductNum)) {
        throw badCode(Code, '不是所选产品的数码')
      }
      if (isLocked(world, entry)) {
        DelaySaleCodes.push({ Code, Msg: `批次 ${entry.BatchNo} 质检锁定，暂不能出库` })
        continue
      }
      for (const code of onPallet(world, scanned, entry)) {
        codeInStock(world, code)
        leaving.add(code)
      }
    }
  }
  refuseNested(world, leaving)
  bills.refuseBooked(world, task.TaskID)
  checks(world)[task.TaskID] = [...leaving]
  const { TaskID, Saler, SalerID } = task
  return {
    TaskID,
    BillTime: now(),
    Saler,
    SalerID,
    Items: goodsOf(world, leaving).map(itemOf),
    DelaySaleCodes,
  }
}

const itemOf = ({ size, product, count, batches }: CheckedGoods): SaleOutItem => {
  const name = { PackageUnit: size.PackageUnit, ProductPackageName: ProductPackageName(size) }
  const taken = batches.map(
    (batch): StockBatch => ({
      BatchNo: batch.BatchNo,
      ExpireDate: batch.ExpireDate,
      OutCount: batch.count,
      ...name,
    }),
  )
  return {
    Brand: product.Brand,
    Name: product.Name,
    ...name,
    PackageWeight: size.PackageWeight,
    SaleCount: count,
    OutItemJson: JSON.stringify(taken),
  }
}

/** Books what was checked. Its codes have left then, so that it can't be booked again. */
function ship(result: SaleOutResult & FromDevice, visit: Signed): number {
  const { world } = visit
  const codes = checks(world)[result.TaskID]
  if (!codes) throw new Refusal(-1, '请先核验出库任务')
  const gone = codes.find((code) => ledger(world)[code].Status !== CodeState.collected)
  if (gone) throw new Refusal(-1, `数码 ${gone} 已出库，不能重复提交`)
  return bookTask(result, visit, (cause) => releaseCodes(world, codes, CodeState.sold, cause))
}

/** Has the goods of a task leave, by the bill that it was made from, if there is one. */
export function bookTask(
  {
    TaskID,
    Saler,
    BillTime,
    SyncDeviceID,
  }: FromDevice & Omit<Sale, 'Creater'> & { TaskID: string },
  { world, member }: Signed,
  leave: (cause: Cause) => void,
): number {
  const bill = bills.toBook(world, TaskID, SyncDeviceID)
  const number = saleBills(world).length
  const BillNo = bill ? TaskID : undefined
  record(world, { BillNo, Saler, BillTime, Creater: member.StaffName }, leave)
  if (bill) bill.isBooked = true
  return 7000 + number
}

type Sale = Pick<SaleBillInfo, 'Saler' | 'BillTime' | 'Creater'>

/** Sells packages by a new bill. */
export const sell = (world: World, codes: string[], sale: Sale) =>
  record(world, sale, (cause) => releaseCodes(world, codes, CodeState.sold, cause))

/** Nothing is sold when the goods can't leave. */
function record(
  world: World,
  { BillNo = billNo('CPXS', 100 + saleBills(world).length), ...sale }: Sale & { BillNo?: string },
  leave: (cause: Cause) => void,
) {
  leave({ Desc: '销售出库', BillNo, Loger: sale.Creater })
  saleBills(world).push({ BillNo, ...sale, RecordTime: now(), BillStatus: 2 })
}
