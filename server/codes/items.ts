/*
 * Answers queries about single codes: the codes themselves, their verification logs and the
 * unusual ones, with `page` selecting the rows. Codes come from the printed batches rather than
 * the ledger, so those without goods are listed too. Where a ledger entry exists, its data takes
 * precedence over what was printed.
 */
import type { TraceCodeItem } from '../../src/records/codeBatches'
import { productPackages, products } from '../company/products'
import type { Handlers } from '../handlers'
import { page } from '../paging'
import { batchOf, ledger, packageOfCode } from '../scans/ledger'
import type { World } from '../world'
import { codeBatch } from './orders'
import { type CodeBatch, codeBatches, codeState, type PrintedCode } from './printed'
import { unusualCodes, verifications, verificationsOf } from './verifications'

interface Found extends PrintedCode {
  Code: string
  BatchNo: string | null
  CreateTime: string
  Type: number
}

/**
 * `BatchNo` is looked up this early because `page` gets it as a field before `item` runs. It stays
 * null until the code has a ledger entry.
 */
const codesOf = (world: World, { codes, CreateTime, Type }: CodeBatch) =>
  [...codes].map(([Code, printed]): Found => {
    const BatchNo = ledger(world)[Code]?.BatchNo ?? null
    return { ...printed, Code, BatchNo, CreateTime, Type }
  })

function item(world: World, { Code, Type, BatchNo, CreateTime, ...printed }: Found): TraceCodeItem {
  const entry = ledger(world)[Code]
  // A code that fits any product was printed with `ProductNum` 0, so only the ledger entry can
  // tell which product it ended up on.
  const { ProductNum } = entry ?? printed
  const product = products(world).find((other) => other.ProductNum === ProductNum)
  const size = entry
    ? packageOfCode(world, entry)
    : productPackages(world).find(({ PackageNum }) => PackageNum === printed.PackageNum)
  // `LastTraceTime` below takes the first log, so it relies on `verificationsOf` putting the
  // newest first.
  const logs = verificationsOf(world, Code)
  return {
    ...size,
    Code,
    CodeType: Type,
    Status: codeState(world, Code),
    CreateTime,
    BatchNo,
    Name: product?.Name ?? null,
    Brand: product?.Brand ?? null,
    ProductNum,
    PackageNum: size?.PackageNum ?? 0,
    Stack: entry?.Stack ?? '',
    TraceCount: logs.length,
    LastTraceTime: logs[0]?.TraceTime ?? '',
    RelatedBillNo: entry?.BillNo ?? '',
    PlanID: (entry && batchOf(world, entry)?.PlanID) ?? 0,
  }
}

/** Operations on single codes and their history. */
export const codeItems: Handlers = {
  '/api/TraceCode/QueryTraceCodeItems': (query, { world }) => {
    const { BatchID, MinLimit } = query
    const wanted = BatchID ? [codeBatch(world, BatchID)] : codeBatches(world)
    // Logs are counted once here instead of being searched for each code. With `MinLimit` 2, a
    // code with two logs stays and one with a single log goes; without `MinLimit`, the limit is 0
    // and all stay.
    const verified = new Map<string, number>()
    for (const { Code } of verifications(world)) verified.set(Code, (verified.get(Code) ?? 0) + 1)
    const codes = wanted
      .flatMap((batch) => codesOf(world, batch))
      .filter(({ Code }) => (verified.get(Code) ?? 0) >= Number(MinLimit ?? 0))
    // Paging comes before `item`, which searches logs, products and packages, so that work is done
    // just for the rows returned.
    const found = page(codes, query, ['Code', 'BatchNo'], 'CreateTime')
    return { ...found, ArrayData: found.ArrayData.map((code) => item(world, code)) }
  },
  '/api/TraceCode/QueryTraceCodeLogs': (query, { world }) => {
    const { Code } = query
    const logs = Code ? verificationsOf(world, Code) : verifications(world)
    return page(logs, query, ['Code', 'Province', 'City', 'District', 'Address'], 'TraceTime')
  },
  '/api/TraceCode/QueryTraceCodeUnusualLogs': (query, { world }) =>
    page(unusualCodes(world), query, ['Code', 'UnusualType', 'UnusualReason', 'Creater']),
}
