/*
 * Answers the devices that collect codes: they list open plans, claim one, give it back, or submit
 * what they scanned. A claim is the `holder` on the plan, and the handlers compare it with the
 * calling device before they change the plan. A submission goes through `enterGoods`, which
 * flattens the tree of codes into ledger entries, checks them, and then enters stock, codes and
 * batch in that order. A submission may arrive twice, so stock is entered as a difference and the
 * batch is replaced.
 */
import type { ProductPackage } from '../src/records/catalogue'
import type { CodeNode, InCollectSubmission, ProduceTask, SetLabel } from '../src/records/collect'
import { PlanType } from '../src/records/produce'
import { CodeState } from '../src/records/trace'
import { $c } from '../src/utils/exact'
import { ProductPackageName } from '../src/utils/QLib/packages'
import { now } from './clock'
import { printedCode } from './codes/printed'
import { batches, expiryOf, productOf, unitsIn } from './company/goods'
import { factories, pipelines, warehouseName } from './company/places'
import type { Plan } from './company/plans'
import { productPackages, products, sizeOf } from './company/products'
import { type Handlers, Refusal } from './handlers'
import { enterCodes, type LedgerEntry, refuseEntered } from './ledger'
import { page } from './paging'
import { outputLine } from './produce/output'
import { finishStep, listPlans, planOf } from './produce/plans'
import { bringIn } from './stock'
import type { World } from './world'

/** A plan as the devices see it that collect its codes. */
function taskOf(world: World, plan: Plan): ProduceTask {
  // A plan may name a size or product that isn't found; the task then has 0 for the numbers and
  // null for the ratio instead of failing.
  const size = productPackages(world).find(
    ({ ProductPackageID }) => ProductPackageID === plan.ProductPackageID,
  )
  const product = products(world).find(({ ProductID }) => ProductID === plan.ProductID)
  return {
    PlanID: plan.ProducePlanID,
    CreateTime: plan.CreateTime,
    BatchNo: plan.BatchNo,
    ProductNum: product?.ProductNum ?? 0,
    ProductName: plan.ProductName,
    ProductBrand: plan.ProductBrand,
    ProductID: plan.ProductID,
    ProductPackageNum: size?.PackageNum ?? 0,
    ProductPackage: plan.ProductPackageName,
    ProductPackageID: plan.ProductPackageID,
    ProductPackageRatio: size?.PackageRatio ?? null,
    PackageUnit: plan.PackageUnit,
    Factory: plan.FactoryName,
    FactoryID: plan.FactoryID,
    Pipeline: plan.PipelineName,
    PipelineID: Number(plan.PipelineID),
    Warehouse: plan.Warehouse || null,
    WarehouseID: plan.WarehouseID,
    CollectCount: plan.PlanWeight || null,
    IsUseStack: 0,
  }
}

/**
 * A plan can be collected until its step 设备传码 is done or its status falls below 0. `TaskMarkSync`
 * asks this again, since the plan may have changed after the device listed it.
 */
const isToCollect = (plan: Plan) =>
  plan.PlanType === PlanType.collected && plan.PlanStatus >= 0 && !plan.done.设备传码

/** The device that has taken a plan keeps it, as does the one that was named for it. */
const isHeldByOther = ({ holder, SyncDeviceID }: Plan, device: string) =>
  ![device, '', undefined].includes(holder || SyncDeviceID)

export const collect: Handlers = {
  '/api/Collect/QueryProduceTasks': (query, { world, device }) => {
    // Plans without a holder or a named device are shown to everyone. A query without `DeviceID`
    // is judged by the device of the visit.
    const open = listPlans(world).filter(
      (plan) => isToCollect(plan) && !isHeldByOther(plan, query.DeviceID ?? device),
    )
    const tasks = open.map((plan) => taskOf(world, plan))
    return page(tasks, query, ['BatchNo', 'ProductName', 'ProductBrand', 'PlanID'])
  },
  '/api/collect/TaskMarkSync': ({ PlanID, DeviceID }, { world }) => {
    const plan = planOf(world, PlanID)
    if (!isToCollect(plan)) throw new Refusal(-1, '该计划已完成采集或已作废')
    if (isHeldByOther(plan, DeviceID)) throw new Refusal(-1, '该计划已被其他设备同步')
    // A device that already holds the plan passes the check above, so marking twice does no harm.
    plan.holder = DeviceID
    return null
  },
  '/api/collect/TaskCancleMarkSync': ({ PlanID, DeviceID }, { world, device }) => {
    const plan = planOf(world, PlanID)
    if (isHeldByOther(plan, DeviceID ?? device)) {
      throw new Refusal(-1, '该计划由其他设备采集，不能取消')
    }
    // This drops the claim but not the device named for the plan: `isHeldByOther` falls back on
    // `SyncDeviceID`. If that is 'A', device 'B' is still refused afterwards.
    plan.holder = undefined
    return null
  },
  '/api/Collect/SubmitProductInCollectTaskInfo': (task, visit) => {
    const { world, member } = visit
    // Goods may come without a plan. They are then entered directly, with no check of the holder
    // and no step to finish.
    const plan = task.PlanID === undefined ? undefined : planOf(world, task.PlanID)
    if (plan && isHeldByOther(plan, task.SyncDeviceID)) {
      throw new Refusal(-1, '该计划由其他设备采集，不能提交')
    }
    // Wrapped in a function so that it can be handed to `finishStep` as the work of that step, or
    // be called directly when the step is already done.
    const enter = () => enterGoods(world, task, member.StaffName)
    // A task whose answer was lost may come again.
    if (!plan || plan.done.设备传码) enter()
    else finishStep(visit, plan, '设备传码', {}, enter)
    if (plan) {
      // The warehouse that the device reports replaces the planned one. The output counts just the
      // outermost codes: 3 pallets of 40 cartons give 3, not 123.
      const { WarehouseID } = task
      const Warehouse = warehouseName(world, WarehouseID)
      Object.assign(plan, { WarehouseID, Warehouse, PlanRealOutPut: task.Codes.length })
    }
    return null
  },
}

interface Made
  extends Pick<
    InCollectSubmission,
    | 'TaskID'
    | 'PlanCreateTime'
    | 'BatchNo'
    | 'ProductNum'
    | 'ProductPackageID'
    | 'FactoryID'
    | 'PipelineID'
    | 'WarehouseID'
    | 'Codes'
  > {
  /** In packages, where fewer were filled than there are codes. */
  Output?: number
}

/** Brings in what was made, with its codes. */
export function enterGoods(world: World, made: Made, Loger: string) {
  const { size } = sizeOf(world, made.ProductPackageID)
  // `PackageLevel` is text such as '4级', of which `parseInt` reads the leading 4. That is the
  // level of the outermost codes.
  const codes = entriesOf(world, made, Number.parseInt(size.PackageLevel, 10))
  // Comes before the first change, so that a refusal leaves stock, ledger and batches as they
  // were.
  refuseEntered(world, made.TaskID, codes)
  // Must run before `enterCodes`, because it writes the id of the stock line into the entries.
  enterStock(world, made, codes, Loger)
  enterCodes(world, made.TaskID, codes)
  enterBatch(world, made, size)
}

/** What lies in a package: of a set of labels only the outermost was scanned. */
const inside = (world: World, code: CodeNode | SetLabel): (CodeNode | SetLabel)[] =>
  'Nodes' in code && code.Nodes
    ? code.Nodes
    : (printedCode(world, code.Code)?.inside ?? []).map((Code) => ({ Code, Stack: code.Stack }))

/**
 * Walks the tree depth first, listing each package before its contents. With `top` 3, a carton
 * gets level 3 and an empty `PCode`, a box in it level 2 and the carton's code, and a bag in that
 * box level 1 and the box's code.
 */
function entriesOf(
  world: World,
  { ProductNum, BatchNo, TaskID, Codes }: Made,
  top: number,
): [string, LedgerEntry][] {
  // Shared by all entries of the submission. `StorageID` stays 0 until `enterStock` sets it.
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
    codes.flatMap((code): [string, LedgerEntry][] => {
      // Level 0 means that something lies inside a package of level 1, so the codes are nested
      // deeper than the product's size allows. `PCode` is then the package whose contents don't
      // fit.
      if (Level === 0) throw new Refusal(-1, `数码 ${PCode} 的级别与产品规格不符`)
      const entry = { ...common, Level, PCode, Stack: code.Stack ?? '' }
      return [[code.Code, entry], ...list(inside(world, code), Level - 1, code.Code)]
    })
  return list(Codes, top, '')
}

function enterBatch(world: World, task: Made, size: ProductPackage) {
  const { BatchNo, ProductNum, PlanCreateTime, Codes, FactoryID, PipelineID } = task
  // A repeated task replaces its batch. Removing the old one and pushing the new one keeps one
  // batch for the task and the latest submission last.
  const same = batches(world).findIndex(({ PlanID }) => PlanID === task.TaskID)
  if (same >= 0) batches(world).splice(same, 1)
  batches(world).push({
    PlanID: task.TaskID,
    BatchNo,
    ProductNum,
    ProductPackageName: ProductPackageName(size),
    PackageUnit: size.PackageUnit,
    Output: task.Output ?? Codes.length,
    StartTime: PlanCreateTime,
    Factory: factories(world).find((other) => other.FactoryID === FactoryID)?.FactoryName ?? '',
    Pipeline: pipelines(world).find((other) => other.PipelineID === PipelineID)?.PipelineName ?? '',
    WarehouseID: task.WarehouseID,
    ExpireDate: expiryOf(productOf(world, ProductNum), PlanCreateTime),
  })
}

/** A task that comes again brings its goods once. */
function enterStock(world: World, task: Made, codes: [string, LedgerEntry][], Loger: string) {
  // The task's id serves as bill number of the stock line, and the plan's creation time as its
  // date.
  const { TaskID: BillNo, PlanCreateTime: date, ProductPackageID, Output, Codes } = task
  const line = outputLine(world, { ...task, BillNo, date })
  // Changes the entries in place; the caller passes the same list to `enterCodes` next.
  for (const [, entry] of codes) entry.StorageID = line.ID
  // Converts packages to stock units and brings in just what the line hasn't received yet. If 3
  // cartons hold 24 units each, 72 are made; with 72 already brought, the count is 0 and nothing
  // moves, while 48 already brought leave 24.
  const made = $c(Output ?? Codes.length).multiply(unitsIn(world, ProductPackageID))
  const count = made.subtract(line.BroughtCount).value
  if (count) bringIn(world, [{ line, count }], { Desc: '生产入库', BillNo, Loger })
}
