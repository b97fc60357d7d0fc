/*
 * Creates batches of codes, and lists, disables and deletes them. Each way of creating a batch
 * describes its content as nested `Packages`, which `order` counts, checks and turns into codes. A
 * new batch is stored as exported at once, while `stateOf` holds its visible state back for a
 * while. Code that depends on a batch being ready must therefore use `finishedBatch` instead of
 * reading `Status`.
 */
import type { ProductPackage } from '../../src/records/catalogue'
import { BatchState, CodeKind, DISABLED, type TraceCodeBatch } from '../../src/records/codeBatches'
import { now } from '../clock'
import { packageWithProduct, productPackages } from '../company/products'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { page } from '../paging'
import { ledger } from '../scans/ledger'
import { assertOwn, newNumber, ownOrganisation } from '../storedRecords'
import type { World } from '../world'
import { documentOf } from './documents'
import { type CodeBatch, codeBatches, createCodes, MOST_CODES, type Packages } from './printed'
import { verifications } from './verifications'

/**
 * In milliseconds. A batch ordered 1500 ms ago shows state 1 at most. The lower value wins, so a
 * disabled batch shows its negative status at once, and opening batches, with `orderedAt` 0, show
 * their stored one.
 */
const STEP_TIME = 1000

/** Returns the state of a batch. New ones advance every `STEP_TIME`, as if creating codes took time. */
const stateOf = ({ Status, orderedAt }: CodeBatch) =>
  Math.min(Status, Math.floor((Date.now() - orderedAt) / STEP_TIME))

/**
 * Leaves the maps and the order time out of the row. `TraceCount` is the number of different codes
 * verified: a code checked three times counts once.
 */
function shown(world: World, batch: CodeBatch): TraceCodeBatch {
  const { codes, orderedAt, documents, packs, ...row } = batch
  const verified = new Set(verifications(world).map(({ Code }) => Code))
  const TraceCount = [...verified].filter((code) => codes.has(code)).length
  return { ...row, Status: stateOf(batch), Count: codes.size, TraceCount }
}

/**
 * Accepts the ID as text too, as `Number` converts it before the strict comparison.
 */
export function codeBatch(world: World, id: number | string): CodeBatch {
  const batch = codeBatches(world).find(({ ID }) => ID === Number(id))
  if (!batch) throw new Refusal(-1, '码包不存在，可能已被删除')
  return batch
}

/** Returns a batch. Throws if it is disabled, or if its codes aren't finished. */
export function finishedBatch(world: World, id: number | string): CodeBatch {
  const batch = codeBatch(world, id)
  const state = stateOf(batch)
  // Must precede the next check: a negative state is also below `exported`, so a disabled batch
  // would be reported as unfinished.
  if (state < 0) throw new Refusal(-1, '码包已禁用')
  if (state < BatchState.exported) throw new Refusal(-1, '码包尚未创建完成，请稍后')
  return batch
}

/**
 * Counts the codes of packages at every level. Ten cartons of two boxes of three bags need 10 * (1
 * + 2 * (1 + 3)) = 90 codes.
 */
const codesIn = ({ count, inner }: Packages): number => count * (1 + (inner ? codesIn(inner) : 0))

function order(
  context: MemberContext,
  batch: Pick<TraceCodeBatch, 'Type' | 'Name'> & Partial<TraceCodeBatch>,
  packages: Packages,
) {
  const count = codesIn(packages)
  // A count that isn't a number arrives as NaN, which `isInteger` refuses.
  if (!Number.isInteger(count) || count <= 0) throw new Refusal(-1, '创建数量无效')
  // Serial numbers start at `ID * MOST_CODES`, so a larger batch would run into the range of the
  // next ID and repeat its codes.
  if (count > MOST_CODES) throw new Refusal(-1, `一次最多创建${MOST_CODES}个追溯码`)
  const ID = newNumber(context)
  // `unshift` keeps the newest batch first. The two defaults stand before `...batch` so that a
  // pesticide order can replace them; the fields after it can't be overridden by the caller.
  codeBatches(context.world).unshift({
    ProduceModel: '',
    DelegationComplany: '',
    ...batch,
    ID,
    Status: BatchState.exported,
    orderedAt: Date.now(),
    documents: new Map(),
    Creater: context.member.StaffName,
    CreateTime: now(),
    StoreID: ownOrganisation(context),
    codes: createCodes(ID, packages, batch.Type === CodeKind.pesticide),
  })
  return null
}

/** Parses a ratio such as 1:2:3, which means cartons of two boxes of three bags, for any product. */
function relation(text: string, count: number): Packages {
  const counts = text.split(':').map(Number)
  if (
    counts.length < 2 ||
    counts.length > 4 ||
    counts[0] !== 1 ||
    !counts.every((one) => Number.isInteger(one) && one > 0)
  )
    throw new Refusal(-1, '级别关系无效')
  // Builds from the outermost level down to 1. For 1:2:3, level 3 gets `count`, level 2 gets
  // `counts[1]` = 2 and level 1 gets `counts[2]` = 3. The leading 1 only stands for the carton
  // itself.
  const packages = (Level: number, amount: number): Packages => ({
    ProductNum: 0,
    PackageNum: 0,
    Level,
    count: amount,
    inner: Level > 1 ? packages(Level - 1, counts[counts.length - Level + 1]) : undefined,
  })
  return packages(counts.length, count)
}

/** Returns packages of a product with their contents, down to the smallest unit. */
function packed(world: World, id: string, count: number): Packages {
  const { size, product } = packageWithProduct(world, id)
  const { ProductNum } = product
  // The "parent" of a size is the smaller package inside it, and `ParentCount` is how many it
  // holds. The recursion ends at a size whose parent isn't found. `parseInt` takes the number from
  // the start of the level's text.
  const of = ({ PackageNum, PackageLevel, ...one }: ProductPackage, amount: number): Packages => {
    const inner = productPackages(world).find(
      (other) => other.ProductPackageID === one.ParentPackageID,
    )
    return {
      ProductNum,
      PackageNum,
      Level: Number.parseInt(PackageLevel, 10),
      count: amount,
      inner: inner && of(inner, one.ParentCount),
    }
  }
  return of(size, count)
}

export const codeOrders: Handlers = {
  '/api/TraceCode/QueryTraceCodeBatchs': (query, { world }) => {
    const rows = codeBatches(world).map((batch) => shown(world, batch))
    return page(rows, query, ['Name', 'Creater'], 'CreateTime')
  },
  '/api/TraceCode/DelCodeBatch': ({ BatchID }, { world, member }) => {
    if (!member.IsGod) throw new Refusal(-1, '您没有删除码包的权限')
    const batch = codeBatch(world, BatchID)
    // One code in the ledger is enough to keep the batch, since the batch holds what was printed
    // for it.
    if ([...batch.codes.keys()].some((code) => ledger(world)[code]))
      throw new Refusal(-1, '码包中的追溯码已使用，不能删除')
    codeBatches(world).splice(codeBatches(world).indexOf(batch), 1)
    return null
  },
  '/api/TraceCode/BatchStartStopChange': ({ BatchID, Change }, context) => {
    const batch = codeBatch(context.world, BatchID)
    assertOwn(batch.StoreID, context)
    // Acts only if the change has an effect: a positive `Change` needs a disabled batch, any other
    // an enabled one. Sending -1 twice therefore subtracts `DISABLED` once, and a later 1 restores
    // the former status.
    if (Change > 0 === batch.Status < 0) batch.Status += Change * DISABLED
    return null
  },
  '/api/TraceCode/CreateTraceCodeFile': ({ BatchID, CodeType }, context) => {
    const batch = finishedBatch(context.world, BatchID)
    assertOwn(batch.StoreID, context)
    return documentOf(batch, CodeType)
  },

  '/api/TraceCode/CreateNomalTraceCodeBatch': ({ Type, Name, Level, CodeCount }, context) =>
    order(
      context,
      { Type, Name },
      Type === CodeKind.packed
        ? relation(Level, Number(CodeCount))
        : { ProductNum: 0, PackageNum: 0, Level: Number(Level), count: Number(CodeCount) },
    ),
  '/api/TraceCode/CreateTraceCodeBatchFromProduct': (sent, context) => {
    const { Type, Name, Level, CodeCount, ProductNum } = sent
    // Without `inner`, these are loose codes of a single level, tied to a product but to no
    // package size.
    const codes = { ProductNum, PackageNum: 0, Level: Number(Level), count: Number(CodeCount) }
    return order(context, { Type, Name }, codes)
  },
  '/api/TraceCode/CreateTraceCodeBatchFromPreProduct': (sent, context) => {
    const { Type, Name, ProductPackageID, CodeCount } = sent
    return order(
      context,
      { Type, Name },
      packed(context.world, ProductPackageID, Number(CodeCount)),
    )
  },
  '/api/TraceCode/CreateTraceCodeBatchFromPesticide': (sent, context) => {
    const { Type, Name, ProduceModel, DelegationComplany, ProductPackageID, CodeCount } = sent
    // `DelegationComplany` needs its fallback here, because an undefined value would overwrite the
    // default in `order` when spread.
    const batch = { Type, Name, ProduceModel, DelegationComplany: DelegationComplany ?? '' }
    return order(context, batch, packed(context.world, ProductPackageID, CodeCount))
  },
}
