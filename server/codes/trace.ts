/*
 * Answers what is known of a scanned code, which may be on collected goods, on a pallet or merely
 * printed. Collected goods are traced from their ledger entry to a scanned batch or a production
 * plan, and their history is added. Codes without an entry fall back to what was printed in their
 * batch. Two smaller queries list the packages on a pallet and find codes from partly known
 * characters.
 */
import { type CodeInfo, CodeState, type TracedBatch } from '../../src/records/trace'
import { billNo, daysAgo } from '../clock'
import type { LedgerEntry } from '../company/goods'
import { demoCodes, salesToDealers } from '../company/goods'
import { warehouseName } from '../company/places'
import { plans } from '../company/plans'
import { products } from '../company/products'
import type { Handlers } from '../handlers'
import { hasFailed } from '../produce/detections'
import { isCalledBack } from '../recalls/recalls'
import { batchOf, contentsOf, ledger, stockLineOf } from '../scans/ledger'
import type { World } from '../world'
import { batchOfCode, codeState } from './printed'
import { unusualCodes, verificationsOf } from './verifications'

/** Returns the outermost packages on a pallet. */
const onPallet = (world: World, pallet: string) =>
  Object.entries(ledger(world)).flatMap(([Code, { Stack, PCode }]) =>
    Stack === pallet && !PCode ? { Code } : [],
  )

/**
 * Returns null if no product has the number, as for a code that was printed to fit any product.
 */
function productOf(world: World, number: number) {
  return products(world).find(({ ProductNum }) => ProductNum === number) ?? null
}

/**
 * `producedAs` adds `ProductInfo` at the end, so neither of the two sources below has to.
 */
type MadeGoods = Omit<TracedBatch, 'ProductInfo'>

/** Returns the plan of goods that got their codes after production. */
function plannedAs(world: World, entry: LedgerEntry): MadeGoods | null {
  const { BillNo } = stockLineOf(world, entry)
  // Matches only if the stock line's bill is a production plan. For goods that came into stock in
  // another way the result is null, and so is `Produce` in the answer.
  const plan = plans(world).find(({ ProducePlanID }) => ProducePlanID === BillNo)
  return plan ? { ...plan, StartTime: plan.CreateTime } : null
}

function collectedAs(world: World, entry: LedgerEntry): MadeGoods | null {
  // The batch recorded when the goods were scanned comes first; the plan is only a fallback.
  const batch = batchOf(world, entry)
  if (!batch) return plannedAs(world, entry)
  const product = productOf(world, entry.ProductNum)
  return {
    ProducePlanID: batch.PlanID,
    BatchNo: batch.BatchNo,
    StartTime: batch.StartTime,
    ProductName: product?.Name ?? '',
    ProductBrand: product?.Brand ?? '',
    ProductPackageName: batch.ProductPackageName,
    PlanRealOutPut: batch.Output,
    PackageUnit: batch.PackageUnit,
    FactoryName: batch.Factory,
    PipelineName: batch.Pipeline,
    Warehouse: warehouseName(world, batch.WarehouseID),
    Remark: '',
  }
}

function producedAs(world: World, entry: LedgerEntry): TracedBatch | null {
  const made = collectedAs(world, entry)
  if (!made) return null
  const { ProducePlanID } = made
  // A recall outranks a failed inspection, so goods with both show the recall. The remark of the
  // plan itself appears only if there is neither, as the empty string is falsy.
  const trouble = isCalledBack(world, ProducePlanID)
    ? '已召回'
    : hasFailed(world, ProducePlanID)
      ? '质检不合格，等待复检'
      : ''
  const ProductInfo = productOf(world, entry.ProductNum)?.CustomTags ?? ''
  return { ...made, Remark: trouble || made.Remark, ProductInfo }
}

/** Returns the history of a code. Most of it is only known for the example `sold`. */
function historyOf(world: World, code: string): Partial<CodeInfo> {
  // The code must be in the ledger, as destructuring undefined would throw. `QueryCodeInfo` makes
  // sure of that by handling codes without an entry first.
  const { returns = [] } = ledger(world)[code]
  const back = returns.map(({ BillNo, time }) => ({ BillType: '退货', BillNo, CreateTime: time }))
  const noted = {
    NomalExceptions: unusualCodes(world).filter(({ Code }) => Code === code),
    TrasceLogs: verificationsOf(world, code),
  }
  // Other codes get empty lists instead of missing ones, so the answer has the same fields for
  // every collected code.
  if (code !== demoCodes.sold)
    return {
      ...noted,
      BillCodes: back,
      SaleExceptions: [],
      CustomerNomalExceptions: [],
      CustomerSaleExceptions: [],
    }
  return {
    ...noted,
    BillCodes: [
      ...back,
      { BillType: '调拨', BillNo: billNo('CPDB', 3, 27), CreateTime: daysAgo(27, '09:10:00') },
    ],
    SaleExceptions: [
      {
        LogTime: daysAgo(20, '14:05:00'),
        Msg: '疑似窜货',
        SaleBillNo: salesToDealers(world)[0].BillNo,
      },
    ],
    CustomerNomalExceptions: [
      {
        LogTime: daysAgo(18, '11:30:00'),
        Dealer: '中原区连锁超市',
        BillNo: billNo('JXS', 11, 18),
        Content: '收货数量少于发货数量',
      },
    ],
    CustomerSaleExceptions: [
      {
        LogTime: daysAgo(15, '16:45:00'),
        Dealer: '中原区连锁超市',
        ToCustomer: '雁塔区便利店',
        Type: '跨区销售',
        Content: '销售区域超出授权范围',
      },
    ],
  }
}

/** Returns what was printed for a code that wasn't collected yet; null if it wasn't printed here. */
function unusedCode(world: World, Code: string): CodeInfo | null {
  const batch = batchOfCode(world, Code)
  const printed = batch?.codes.get(Code)
  // Null tells the caller that the code is in no batch at all.
  if (!batch || !printed) return null
  // The codes inside come from the printed link here, while `contentsOf` supplies them for
  // collected goods.
  const { PCode, ProductNum, inside: SubCodes } = printed
  return {
    Code: {
      Code,
      PCode,
      Stack: '',
      CreateTime: batch.CreateTime,
      RelatedBillNo: '',
      TraceCount: verificationsOf(world, Code).length,
      Status: codeState(world, Code),
    },
    Product: productOf(world, ProductNum),
    SubCodes,
    TrasceLogs: verificationsOf(world, Code),
  }
}

/**
 * For `MatchingQueryCodeInfo`, `Codes` has one element for each character, and an empty one
 * matches anything. The length must agree: ['a', '', '3'] finds AB3 but not AB34, as typed letters
 * are put in upper case. It searches the ledger only and returns ten codes at most.
 */
export const trace: Handlers = {
  '/api/TraceCode/QueryCodeInfo': (query, { world }): CodeInfo | null => {
    const { Code } = query
    const entry = ledger(world)[Code]
    const StackCodes = onPallet(world, Code)
    // A pallet has no ledger entry of its own, so its label is recognised by the packages that
    // name it in `Stack`. This must come before `unusedCode`, which knows printed codes only. If a
    // code does have an entry, the entry wins.
    if (!entry && StackCodes.length > 0) return { StackCodes }
    if (!entry) return unusedCode(world, Code)
    const { TrasceLogs, BillCodes, ...exceptions } = historyOf(world, Code)
    // The sections at the end depend on flags in the query. Spreading a falsy flag adds nothing,
    // so a section that wasn't asked for is absent rather than empty. `WarehouseName` is empty for
    // sold goods, whose stock line no longer tells where they are. Note that `includeTrasceLog`
    // starts with a small letter, unlike the other flags.
    return {
      Code: {
        Code,
        PCode: entry.PCode,
        Stack: entry.Stack,
        CreateTime: entry.Time,
        TraceCount: TrasceLogs?.length ?? 0,
        Status: codeState(world, Code),
        RelatedBillNo: entry.BillNo,
      },
      WarehouseName:
        entry.Status === CodeState.sold
          ? ''
          : warehouseName(world, stockLineOf(world, entry).WarehouseID),
      Product: productOf(world, entry.ProductNum),
      Produce: producedAs(world, entry),
      ...(query.IncludeSub && { SubCodes: contentsOf(world, Code), BillCodes }),
      ...(query.IncludeException && exceptions),
      ...(query.includeTrasceLog && { TrasceLogs }),
      ...(query.IncludeCodePackage && { CodePackage: { PackageLevel: `${entry.Level}级` } }),
    }
  },
  '/api/TraceCode/QueryCodeItemsByStack': ({ Stack }, { world }) => onPallet(world, Stack),
  '/api/TraceCode/MatchingQueryCodeInfo': ({ Codes }, { world }) =>
    Object.keys(ledger(world))
      .filter(
        (code) =>
          code.length === Codes.length &&
          Codes.every((character, place) => !character || code[place] === character.toUpperCase()),
      )
      .slice(0, 10),
}
