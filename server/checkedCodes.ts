import type { Product, ProductPackage } from '../src/records/catalogue'
import { readCode } from '../src/records/codeLayout'
import type { ScannedCode } from '../src/records/saleOut'
import { CodeState } from '../src/records/trace'
import { productOf, products } from './company/products'
import { Refusal } from './handlers'
import { batchOf, isWithin, type LedgerEntry, ledger, packageOfCode } from './ledger'
import { groups } from './stock'
import type { World } from './world'

export const badCode = (Code: string, problem: string) =>
  new Refusal(-2, `追溯码 ${Code} ${problem}`, { Code })

/** Refuses a code that nobody has ever collected. */
export function knownCode(world: World, Code: string): LedgerEntry {
  const entry = ledger(world)[Code]
  if (entry) return entry
  const { ProductNum } = readCode(Code)
  const isOurs = products(world).some((product) => product.ProductNum === ProductNum)
  throw badCode(Code, ProductNum && !isOurs ? '不属于本企业' : '没有入库记录')
}

/** Refuses a package that lies in another one of them. */
export function refuseNested(world: World, codes: Set<string>) {
  const inner = [...codes].find((code) => isWithin(world, ledger(world)[code].PCode, codes))
  if (inner) throw badCode(inner, '的外包装也在任务中，请勿重复采集')
}

/** A package scanned as a whole pallet stands for all of its kind there. */
export function onPallet(world: World, { Code, Stack }: ScannedCode, entry: LedgerEntry): string[] {
  if (Stack !== '1' || !entry.Stack) return [Code]
  return Object.entries(ledger(world)).flatMap(([code, other]) =>
    other.Stack === entry.Stack &&
    other.Level === entry.Level &&
    other.Status === CodeState.collected
      ? code
      : [],
  )
}

/** Packages of one specification, by the batches that they come from. */
export interface CheckedGoods {
  product: Product
  size: ProductPackage
  count: number
  batches: { BatchNo: string; ExpireDate: string; count: number }[]
}

export const goodsOf = (world: World, codes: Iterable<string>): CheckedGoods[] =>
  groups(
    Array.from(codes, (code) => ledger(world)[code]),
    (entry) => packageOfCode(world, entry).ProductPackageID,
  ).map((entries) => ({
    product: productOf(world, entries[0].ProductNum),
    size: packageOfCode(world, entries[0]),
    count: entries.length,
    batches: groups(entries, ({ BatchNo }) => BatchNo).map((same) => ({
      BatchNo: same[0].BatchNo,
      ExpireDate: batchOf(world, same[0])?.ExpireDate ?? '',
      count: same.length,
    })),
  }))
