import dayjs from 'dayjs'
import type { ProductPackage } from '../src/records/catalogue'
import type { CodeNode, InCollectSubmission, ProduceTask, SetLabel } from '../src/records/collect'
import { CodeState } from '../src/records/trace'
import { ProductPackageName } from '../src/utils/QLib/packages'
import { now } from './clock'
import { batches, productOf } from './company/goods'
import { factories, pipelines, warehouses } from './company/places'
import { productPackages, products } from './company/products'
import { makingCost } from './company/trade'
import { type Handlers, Refusal } from './handlers'
import { enterCodes, type LedgerEntry, loadOf } from './ledger'
import { page } from './paging'
import { addLine, bringIn, stock, total } from './stock'
import { type World, worldState } from './world'

interface Plan {
  task: ProduceTask
  /** The device that has taken the plan. */
  holder?: string
  submitted?: boolean
}

/** Planned packages by the number of their product; the first makes nine codes. */
const planned: [ProductNum: number, count: number | null][] = [
  [1001, 1],
  [1002, 20],
  [1012, 2],
  [1003, 60],
  [1005, 1],
  [1006, 30],
  [1007, 40],
  [1004, null],
  [1008, 12],
  [1009, 15],
  [1010, 80],
  [1013, 5],
]

/** A plan may leave the warehouse to whoever collects it. */
const WITHOUT_WAREHOUSE = 1002

const plans = worldState('producePlans', (world) =>
  planned.map(([number, count], index): Plan => {
    const product = products(world).find(({ ProductNum }) => ProductNum === number)
    if (!product) throw new Error(`There is no product ${number}`)
    const size = productPackages(world)
      .filter(({ ProductID }) => ProductID === product.ProductID)
      .slice(-1)[0]
    const pipeline = pipelines(world)[index % pipelines(world).length]
    const factory = factories(world).find(({ FactoryID }) => FactoryID === pipeline.FactoryID)
    const stores = warehouses(world).filter(({ Type }) => Type === '成品库')
    const store = number === WITHOUT_WAREHOUSE ? undefined : stores[index % stores.length]
    const date = dayjs().subtract(index, 'hour')
    return {
      task: {
        PlanID: `PP${date.format('YYMMDD')}${1001 + index}`,
        CreateTime: date.format('YYYY-MM-DD HH:mm:ss'),
        BatchNo: `${date.format('YYYYMMDD')}${String(index + 1).padStart(2, '0')}`,
        ProductNum: product.ProductNum,
        ProductName: product.Name,
        ProductBrand: product.Brand,
        ProductID: product.ProductID,
        ProductPackageNum: size.PackageNum,
        ProductPackage: ProductPackageName(size),
        ProductPackageID: size.ProductPackageID,
        ProductPackageRatio: size.PackageRatio,
        PackageUnit: size.PackageUnit,
        Factory: factory?.FactoryName ?? null,
        FactoryID: pipeline.FactoryID,
        Pipeline: pipeline.PipelineName,
        PipelineID: pipeline.PipelineID,
        Warehouse: store?.Name ?? null,
        WarehouseID: store?.ID ?? null,
        CollectCount: count,
        IsUseStack: 0,
      },
    }
  }),
)

function planOf(world: World, PlanID: string): Plan {
  const plan = plans(world).find(({ task }) => task.PlanID === PlanID)
  if (!plan) throw new Refusal(-1, '生产计划不存在')
  return plan
}

const isHeldByOther = ({ holder }: Plan, device: string) =>
  holder !== undefined && holder !== device

export const collect: Handlers = {
  '/api/Collect/QueryProduceTasks': (query, { world, device }) => {
    const open = plans(world).filter(
      (plan) => !plan.submitted && !isHeldByOther(plan, query.DeviceID ?? device),
    )
    const tasks = open.map(({ task }) => task)
    return page(tasks, query, ['BatchNo', 'ProductName', 'ProductBrand', 'PlanID'])
  },
  '/api/collect/TaskMarkSync': ({ PlanID, DeviceID }, { world }) => {
    const plan = planOf(world, PlanID)
    if (plan.submitted) throw new Refusal(-1, '该计划已完成采集')
    if (isHeldByOther(plan, DeviceID)) throw new Refusal(-1, '该计划已被其他设备同步')
    plan.holder = DeviceID
    return null
  },
  '/api/collect/TaskCancleMarkSync': ({ PlanID, DeviceID }, { world, device }) => {
    const plan = planOf(world, PlanID)
    if (isHeldByOther(plan, DeviceID ?? device)) {
      throw new Refusal(-1, '该计划由其他设备采集，不能取消')
    }
    plan.holder = undefined
    return null
  },
  '/api/Collect/SubmitProductInCollectTaskInfo': (task, { world, member }) => {
    const plan = task.PlanID === undefined ? undefined : planOf(world, task.PlanID)
    if (plan && isHeldByOther(plan, task.SyncDeviceID)) {
      throw new Refusal(-1, '该计划由其他设备采集，不能提交')
    }
    const size = packageOfTask(world, task)
    const codes = entriesOf(task, Number.parseInt(size.PackageLevel, 10))
    enterCodes(world, codes)
    enterBatch(world, task, size)
    enterStock(world, task, codes, member.StaffName)
    if (plan) plan.submitted = true
    return null
  },
}

function packageOfTask(world: World, { ProductPackageID }: InCollectSubmission): ProductPackage {
  const size = productPackages(world).find((other) => other.ProductPackageID === ProductPackageID)
  if (!size) throw new Refusal(-1, '产品规格不存在')
  return size
}

function entriesOf(
  { ProductNum, BatchNo, TaskID, Codes }: InCollectSubmission,
  top: number,
): [string, LedgerEntry][] {
  const common = {
    ProductNum,
    BatchNo,
    TaskID,
    StorageID: 0,
    Status: CodeState.collected,
    BillNo: '',
    Time: now(),
  }
  const list = (codes: (CodeNode | SetLabel)[], Level: number, PCode: string) =>
    codes.flatMap((code): [string, LedgerEntry][] => [
      [code.Code, { ...common, Level, PCode, Stack: code.Stack ?? '' }],
      ...('Nodes' in code && code.Nodes ? list(code.Nodes, Level - 1, code.Code) : []),
    ])
  return list(Codes, top, '')
}

function enterBatch(world: World, task: InCollectSubmission, size: ProductPackage) {
  const { BatchNo, ProductNum, PlanCreateTime, Codes, FactoryID, PipelineID } = task
  const same = batches(world).findIndex(({ PlanID }) => PlanID === task.TaskID)
  if (same >= 0) batches(world).splice(same, 1)
  batches(world).push({
    PlanID: task.TaskID,
    BatchNo,
    ProductNum,
    ProductPackageName: ProductPackageName(size),
    PackageUnit: size.PackageUnit,
    Output: Codes.length,
    StartTime: PlanCreateTime,
    Factory: factories(world).find((other) => other.FactoryID === FactoryID)?.FactoryName ?? '',
    Pipeline: pipelines(world).find((other) => other.PipelineID === PipelineID)?.PipelineName ?? '',
    WarehouseID: task.WarehouseID,
    ExpireDate: expiryOf(world, task),
  })
}

const expiryOf = (world: World, { ProductNum, PlanCreateTime }: InCollectSubmission) =>
  dayjs(PlanCreateTime)
    .add(productOf(world, ProductNum).Expire, 'day')
    .format('YYYY-MM-DD 00:00:00')

/** A task that comes again brings its goods once. */
function enterStock(
  world: World,
  task: InCollectSubmission,
  codes: [string, LedgerEntry][],
  Loger: string,
) {
  const { TaskID: BillNo, ProductPackageID, BatchNo, WarehouseID, PlanCreateTime } = task
  const { Weight, WeightUnit } = packageOfTask(world, task)
  const line =
    stock(world).find((other) => other.BillNo === BillNo) ??
    addLine(world, {
      ItemSource: 'ProductItem',
      ItemID: ProductPackageID,
      BatchNo,
      WarehouseID: WarehouseID ?? 0,
      SingleAmount: makingCost(productOf(world, task.ProductNum).Type, Weight, WeightUnit),
      BillNo,
      BillTime: now(),
      ProductionDate: PlanCreateTime,
      ExpireDate: expiryOf(world, task),
      SupplierID: null,
      Remark: '',
    })
  for (const [, entry] of codes) entry.StorageID = line.ID
  const packages = codes.filter(([, { PCode }]) => !PCode).map(([code]) => code)
  const counts = loadOf(world, packages).shares.map(({ count }) => count)
  const count = total([...counts, -line.PurchaseCount])
  if (count) bringIn(world, [{ line, count }], { Desc: '生产入库', BillNo, Loger })
}
