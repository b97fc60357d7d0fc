import dayjs from 'dayjs'
import { readCode } from '../src/records/codeLayout'
import type {
  FromDevice,
  HeldCode,
  SaleOutCheck,
  SaleOutItem,
  SaleOutResult,
  SaleTask,
  ScannedCode,
  StockBatch,
} from '../src/records/saleOut'
import { CodeState, type SaleBillInfo } from '../src/records/trace'
import { ProductPackageName } from '../src/utils/QLib/packages'
import { now } from './clock'
import { customers } from './company/customers'
import { billNo, packageOf, soldBefore } from './company/goods'
import { products } from './company/products'
import { settings } from './company/settings'
import { type Handlers, Refusal, type Signed } from './handlers'
import { batchOf, isWithin, type LedgerEntry, ledger, releaseCodes } from './ledger'
import { page } from './paging'
import { type World, worldState } from './world'

interface Bill {
  task: SaleTask
  /** The device that has taken the bill. */
  holder?: string
  shipped?: boolean
}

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
]

const bills = worldState('saleTasks', (world) =>
  ordered.map((lines, index): Bill => {
    const customer = customers(world)[index + 1]
    return {
      task: {
        BillNo: billNo('CPXS', index + 1),
        BillTime: dayjs().subtract(index, 'hour').format('YYYY-MM-DD HH:mm:ss'),
        Saler: customer.SalerName,
        SalerID: customer.ID,
        Contact: customer.Contacter,
        ContactTel: customer.Tel,
        ContactAddress: customer.Address,
        StoreRemark: index === 1 ? '冷链车配送，下午四点前装车' : '',
        Items: lines.map(([number, level, SaleCount], line) => {
          const size = packageOf(world, number, level)
          const product = products(world).find(({ ProductNum }) => ProductNum === number)
          return {
            ProductID: size.ProductID,
            Name: product?.Name ?? '',
            Brand: product?.Brand ?? '',
            ProductNum: number,
            ProductPackageID: size.ProductPackageID,
            ProductPackageName: ProductPackageName(size),
            PackageUnit: size.PackageUnit,
            SaleCount,
            DemandItemID: 6001 + index * 10 + line,
            PackageWeight: size.PackageWeight,
          }
        }),
      },
    }
  }),
)

/** What has been sold, the bills of the past included. */
export const saleBills = worldState<SaleBillInfo[]>('saleBills', (world) => [
  {
    BillNo: soldBefore.BillNo,
    Saler: customers(world)[0].SalerName,
    BillTime: soldBefore.time,
    Creater: '秦小雨',
    RecordTime: soldBefore.time,
    BillStatus: 2,
  },
])

const findBill = (world: World, BillNo: string) =>
  bills(world).find(({ task }) => task.BillNo === BillNo)

function openBill(world: World, BillNo: string): Bill {
  const bill = findBill(world, BillNo)
  if (!bill) throw new Refusal(-1, '销售单不存在')
  refuseShipped(bill)
  return bill
}

function refuseShipped(bill?: Bill) {
  if (bill?.shipped) throw new Refusal(-1, '该销售单已发货')
}

const isHeldByOther = ({ holder }: Bill, device: string) =>
  holder !== undefined && holder !== device

/** The shipments that were checked, by their tasks, with the packages that would leave. */
const checks = worldState<Record<string, string[]>>('saleOutChecks', () => ({}))

export const saleOut: Handlers = {
  '/api/Collect/QueryProductSaleTasks': (query, { world, device }) => {
    const open = bills(world).filter(
      (bill) => !bill.shipped && !isHeldByOther(bill, query.DeviceID ?? device),
    )
    const tasks = open.map(({ task }) => task)
    return page(tasks, query, ['BillNo', 'Saler', 'Contact'])
  },
  '/api/collect/ProductSaleTaskMarkSync': ({ BillNo, DeviceID }, { world }) => {
    const bill = openBill(world, BillNo)
    if (isHeldByOther(bill, DeviceID)) throw new Refusal(-1, '该销售单已被其他设备同步')
    bill.holder = DeviceID
    return null
  },
  '/api/collect/ProductSaleTaskCancleMarkSync': ({ BillNo }, { world, device }) => {
    const bill = openBill(world, BillNo)
    if (isHeldByOther(bill, device)) throw new Refusal(-1, '该销售单由其他设备采集，不能取消')
    bill.holder = undefined
    return null
  },
  '/api/Collect/RealTimeCheckCode': ({ Code }, { world }) => {
    const { ProductNum } = codeInStock(world, Code)
    return { ProductNum }
  },
  '/api/Collect/CheckProductSaleOutCollectTaskInfo': (task, { world }) => check(world, task),
  '/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver': (result, visit) =>
    ship(result, visit),
}

const badCode = (Code: string, problem: string) =>
  new Refusal(-2, `追溯码 ${Code} ${problem}`, { Code })

/** Refuses, naming the code, what the company can't sell. */
function codeInStock(world: World, Code: string): LedgerEntry {
  const entry = ledger(world)[Code]
  if (!entry) {
    const { ProductNum } = readCode(Code)
    const isOurs = products(world).some((product) => product.ProductNum === ProductNum)
    throw badCode(Code, ProductNum && !isOurs ? '不属于本企业' : '没有入库记录')
  }
  if (entry.Status === CodeState.sold) {
    const bill = saleBills(world).find(({ BillNo }) => BillNo === entry.BillNo)
    throw badCode(Code, `已销售给 ${bill?.Saler}`)
  }
  if (entry.Status !== CodeState.collected) throw badCode(Code, '已报损')
  return entry
}

/** A package scanned as a whole pallet stands for all of its kind there. */
function onPallet(world: World, { Code, Stack }: ScannedCode, entry: LedgerEntry): string[] {
  if (Stack !== '1' || !entry.Stack) return [Code]
  return Object.entries(ledger(world)).flatMap(([code, other]) =>
    other.Stack === entry.Stack &&
    other.Level === entry.Level &&
    other.Status === CodeState.collected
      ? code
      : [],
  )
}

function check(world: World, task: SaleOutCheck): SaleOutResult {
  const leaving = new Set<string>()
  const DelaySaleCodes: HeldCode[] = []
  const isLocked = settings(world).QualityLock === '1'
  for (const { ProductNum, Codes } of task.Products) {
    for (const scanned of Codes) {
      const { Code } = scanned
      const entry = codeInStock(world, Code)
      if (ProductNum && entry.ProductNum !== Number(ProductNum)) {
        throw badCode(Code, '不是所选产品的数码')
      }
      if (isLocked && batchOf(world, entry)?.isLocked) {
        DelaySaleCodes.push({ Code, Msg: `批次 ${entry.BatchNo} 质检锁定，暂不能出库` })
      } else for (const code of onPallet(world, scanned, entry)) leaving.add(code)
    }
  }
  const inner = [...leaving].find((code) => isWithin(world, ledger(world)[code].PCode, leaving))
  if (inner) throw badCode(inner, '的外包装也在任务中，请勿重复采集')
  refuseShipped(findBill(world, task.TaskID))
  checks(world)[task.TaskID] = [...leaving]
  const { TaskID, Saler, SalerID } = task
  return { TaskID, BillTime: now(), Saler, SalerID, Items: itemsOf(world, leaving), DelaySaleCodes }
}

/** The goods by product and package, each with the batches that they come from. */
function itemsOf(world: World, codes: Iterable<string>): SaleOutItem[] {
  const goods = new Map<string, LedgerEntry[]>()
  for (const code of codes) {
    const entry = ledger(world)[code]
    const kind = `${entry.ProductNum} ${entry.Level}`
    const same = goods.get(kind)
    if (same) same.push(entry)
    else goods.set(kind, [entry])
  }
  return [...goods.values()].map((entries) => {
    const [{ ProductNum, Level }] = entries
    const size = packageOf(world, ProductNum, Level)
    const product = products(world).find((other) => other.ProductNum === ProductNum)
    const name = { PackageUnit: size.PackageUnit, ProductPackageName: ProductPackageName(size) }
    const taken = [...new Set(entries.map(({ BatchNo }) => BatchNo))].map(
      (BatchNo): StockBatch => ({
        BatchNo,
        ExpireDate: batchOf(world, { ...entries[0], BatchNo })?.ExpireDate ?? '',
        OutCount: entries.filter((entry) => entry.BatchNo === BatchNo).length,
        ...name,
      }),
    )
    return {
      Brand: product?.Brand ?? '',
      Name: product?.Name ?? '',
      ...name,
      PackageWeight: size.PackageWeight,
      SaleCount: entries.length,
      OutItemJson: JSON.stringify(taken),
    }
  })
}

/** Books what was checked. Its codes have left then, so that it can't be booked again. */
function ship(result: SaleOutResult & FromDevice, { world, member }: Signed): number {
  const { TaskID, Saler, BillTime, SyncDeviceID } = result
  const codes = checks(world)[TaskID]
  if (!codes) throw new Refusal(-1, '请先核验出库任务')
  const gone = codes.find((code) => ledger(world)[code].Status !== CodeState.collected)
  if (gone) throw new Refusal(-1, `数码 ${gone} 已出库，不能重复提交`)
  const bill = findBill(world, TaskID)
  refuseShipped(bill)
  if (bill && isHeldByOther(bill, SyncDeviceID))
    throw new Refusal(-1, '该销售单由其他设备采集，不能提交')
  const number = saleBills(world).length
  const BillNo = bill ? TaskID : billNo('CPXS', 100 + number)
  const cause = { Desc: '销售出库', BillNo, Loger: member.StaffName }
  releaseCodes(world, codes, CodeState.sold, cause)
  if (bill) bill.shipped = true
  const record = { BillNo, Saler, BillTime, Creater: member.StaffName, RecordTime: now() }
  saleBills(world).push({ ...record, BillStatus: 2 })
  return 7000 + number
}
