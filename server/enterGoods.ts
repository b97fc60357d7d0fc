import type { Product, ProductPackage } from '../src/records/catalogue'
import type { CodeNode, InCollectSubmission, SetLabel } from '../src/records/collect'
import { CodeState } from '../src/records/trace'
import { $c } from '../src/utils/exact'
import { ProductPackageName } from '../src/utils/QLib/packages'
import { now } from './clock'
import { printedCode } from './codes/printed'
import type { LedgerEntry } from './company/goods'
import { batches } from './company/goods'
import { factories, pipelines } from './company/places'
import { expiryOf, sizeOf, unitsIn } from './company/products'
import { Refusal } from './handlers'
import { broughtOtherwise, enterCodes, refuseEntered } from './ledger'
import { outputLine } from './produce/output'
import { bringIn } from './stock'
import type { World } from './world'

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
  Remark?: string
  /** Of several that work off one plan. */
  collector?: string
}

/** What a plan has given so far, in packages. */
export const outputOf = (world: World, made: Made) =>
  broughtOtherwise(world, made) + (made.Output ?? made.Codes.length)

/** Brings in what was made, with its codes. */
export function enterGoods(world: World, sent: Made, Loger: string) {
  const made = { ...sent, Output: outputOf(world, sent) }
  const { size, product } = sizeOf(world, made.ProductPackageID)
  const codes = entriesOf(world, made, Number.parseInt(size.PackageLevel, 10))
  refuseEntered(world, made, codes)
  enterStock(world, made, codes, Loger)
  enterCodes(world, made, codes)
  enterBatch(world, made, size, product)
}

/** What lies in a package: of a set of labels only the outermost was scanned. */
const inside = (world: World, code: CodeNode | SetLabel): (CodeNode | SetLabel)[] =>
  'Nodes' in code && code.Nodes
    ? code.Nodes
    : (printedCode(world, code.Code)?.inside ?? []).map((Code) => ({ Code, Stack: code.Stack }))

function entriesOf(
  world: World,
  { ProductNum, BatchNo, TaskID, collector, Codes }: Made,
  top: number,
): [string, LedgerEntry][] {
  const common = {
    ProductNum,
    BatchNo,
    TaskID,
    ...(collector && { collector }),
    parcel: Codes[0]?.Code,
    StorageID: 0,
    Status: CodeState.collected,
    BillNo: '',
    Time: now(),
  }
  const list = (codes: (CodeNode | SetLabel)[], Level: number, PCode: string) =>
    codes.flatMap((code): [string, LedgerEntry][] => {
      if (Level === 0) throw new Refusal(-1, `数码 ${PCode} 的级别与产品规格不符`)
      const entry = { ...common, Level, PCode, Stack: code.Stack ?? '' }
      return [[code.Code, entry], ...list(inside(world, code), Level - 1, code.Code)]
    })
  return list(Codes, top, '')
}

function enterBatch(world: World, task: Made, size: ProductPackage, product: Product) {
  const { BatchNo, ProductNum, PlanCreateTime, Codes, FactoryID, PipelineID } = task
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
    ExpireDate: expiryOf(product, PlanCreateTime),
  })
}

/** A task that comes again brings its goods once. */
function enterStock(world: World, task: Made, codes: [string, LedgerEntry][], Loger: string) {
  const { TaskID: BillNo, PlanCreateTime: date, ProductPackageID, Output, Codes } = task
  const line = outputLine(world, { ...task, BillNo, date })
  for (const [, entry] of codes) entry.StorageID = line.ID
  const made = $c(Output ?? Codes.length).multiply(unitsIn(world, ProductPackageID))
  // Four bags are 0.3333333333333333 cartons.
  const count = made.toCents().subtract(line.BroughtCount).value
  if (count) bringIn(world, [{ line, count }], { Desc: '生产入库', BillNo, Loger })
}
