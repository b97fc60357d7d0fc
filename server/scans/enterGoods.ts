import type { Product, ProductPackage } from '../../src/records/catalogue'
import type { CodeNode, InCollectSubmission, SetLabel } from '../../src/records/collect'
import { CodeState } from '../../src/records/trace'
import { $c } from '../../src/utils/amounts/exact'
import { ProductPackageName } from '../../src/utils/QLib/packages'
import { now } from '../clock'
import { printedCode } from '../codes/printed'
import type { LedgerEntry } from '../company/goods'
import { batches } from '../company/goods'
import { factories, pipelines } from '../company/places'
import { expiryOf, packageWithProduct, unitsIn } from '../company/products'
import { Refusal } from '../handlers'
import { outputLine } from '../produce/output'
import { type StockLine, takeInNew, total } from '../stock'
import { type World, worldState } from '../world'
import { ledger } from './ledger'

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
  /** In packages, if fewer were filled than there are codes. */
  Output?: number
  Remark?: string
  /** Identifies who collected the goods, as several may work on one plan. */
  collector?: string
}

type Codes = [code: string, entry: LedgerEntry][]

/** Goods that were submitted together for a task. */
interface Submission extends Pick<Made, 'TaskID' | 'collector'> {
  codes: string[]
  line: StockLine
  /** In smallest units. */
  count: number
  /** In packages. */
  output: number
}

const submissions = worldState<Set<Submission>>('submissions', () => new Set())

/** Finds the earlier submission that is sent again, with the same codes, because its answer was lost. */
const cameBefore = (world: World, { TaskID, collector }: Made, codes: Codes) =>
  [...submissions(world)].find(
    (submission) =>
      submission.TaskID === TaskID &&
      submission.collector === collector &&
      submission.codes.length === codes.length &&
      codes.every(([code]) => submission.codes.includes(code)),
  )

/** Throws if a code is entered twice, or if goods of the earlier submission have already moved. */
function refuseEntered(world: World, codes: Codes, before?: Submission) {
  const held = ledger(world)
  const entered = new Map(codes)
  const hasMoved = (code: string) => held[code].Status !== CodeState.collected || held[code].BillNo
  const known =
    codes.find(
      ([code, entry]) =>
        entered.get(code) !== entry || (held[code] && !before?.codes.includes(code)),
    )?.[0] ?? before?.codes.find(hasMoved)
  if (known) throw new Refusal(-1, `数码 ${known} 已入库，不能重复提交`)
}

/**
 * Takes produced goods into stock with their codes. A submission that is sent again replaces the first one.
 */
export function enterGoods(world: World, made: Made, Loger: string) {
  const { TaskID: BillNo, PlanCreateTime: date, ProductPackageID, Codes } = made
  const { size, product } = packageWithProduct(world, ProductPackageID)
  const codes = entriesOf(world, made, Number.parseInt(size.PackageLevel, 10))
  const before = cameBefore(world, made, codes)
  refuseEntered(world, codes, before)

  const line = outputLine(world, { ...made, BillNo, date })
  const output = made.Output ?? Codes.length
  // Round, as four bags are 0.3333333333333333 cartons.
  const count = $c(output).multiply(unitsIn(world, ProductPackageID)).toCents().value
  const changes = new Map([[line, count]])
  if (before) changes.set(before.line, total([changes.get(before.line) ?? 0, -before.count]))
  const shares = [...changes].flatMap(([line, count]) => (count ? { line, count } : []))
  if (shares.length) takeInNew(world, shares, { Desc: '生产入库', BillNo, Loger })

  const held = ledger(world)
  for (const code of before?.codes ?? []) delete held[code]
  for (const [code, entry] of codes) held[code] = { ...entry, StorageID: line.ID }
  const { TaskID, collector } = made
  if (before) submissions(world).delete(before)
  submissions(world).add({
    TaskID,
    collector,
    codes: codes.map(([code]) => code),
    line,
    count,
    output,
  })
  enterBatch(world, made, size, product)
}

/** Returns the packages inside one. For label sets, only the outer code was scanned: look up the rest. */
const inside = (world: World, code: CodeNode | SetLabel): (CodeNode | SetLabel)[] =>
  'Nodes' in code && code.Nodes
    ? code.Nodes
    : (printedCode(world, code.Code)?.inside ?? []).map((Code) => ({ Code, Stack: code.Stack }))

function entriesOf(world: World, { ProductNum, BatchNo, TaskID, Codes }: Made, top: number): Codes {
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
    codes.flatMap((code): Codes => {
      if (Level === 0) throw new Refusal(-1, `数码 ${PCode} 的级别与产品规格不符`)
      const entry = { ...common, Level, PCode, Stack: code.Stack ?? '' }
      return [[code.Code, entry], ...list(inside(world, code), Level - 1, code.Code)]
    })
  return list(Codes, top, '')
}

function enterBatch(world: World, task: Made, size: ProductPackage, product: Product) {
  const { BatchNo, ProductNum, PlanCreateTime, FactoryID, PipelineID } = task
  const outputs = [...submissions(world)].filter(({ TaskID }) => TaskID === task.TaskID)
  const same = batches(world).findIndex(({ PlanID }) => PlanID === task.TaskID)
  if (same >= 0) batches(world).splice(same, 1)
  batches(world).push({
    PlanID: task.TaskID,
    BatchNo,
    ProductNum,
    ProductPackageName: ProductPackageName(size),
    PackageUnit: size.PackageUnit,
    Output: total(outputs.map(({ output }) => output)),
    StartTime: PlanCreateTime,
    Factory: factories(world).find((other) => other.FactoryID === FactoryID)?.FactoryName ?? '',
    Pipeline: pipelines(world).find((other) => other.PipelineID === PipelineID)?.PipelineName ?? '',
    WarehouseID: task.WarehouseID,
    ExpireDate: expiryOf(product, PlanCreateTime),
  })
}
