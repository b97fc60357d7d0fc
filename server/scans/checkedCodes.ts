import type { Product, ProductPackage } from '../../src/records/catalogue'
import { readCode } from '../../src/records/codeLayout'
import type { ScannedCode } from '../../src/records/saleOut'
import { CodeState } from '../../src/records/trace'
import type { LedgerEntry } from '../company/goods'
import { productOf, products } from '../company/products'
import { type MemberContext, Refusal } from '../handlers'
import { groupBy, type Share, total } from '../stock'
import { inPackages } from '../stock/items'
import { isOwn } from '../storedRecords'
import type { World } from '../world'
import { allContentsOf, isWithin, ledger, packageOfCode, stockLineOf } from './ledger'

export const badCode = (Code: string, problem: string) =>
  new Refusal(-2, `追溯码 ${Code} ${problem}`, { Code })

/** Returns the ledger entry of a code. Throws if the code was never collected. */
export function knownCode(world: World, Code: string): LedgerEntry {
  const entry = ledger(world)[Code]
  if (entry) return entry
  const { ProductNum } = readCode(Code)
  const isOurs = products(world).some((product) => product.ProductNum === ProductNum)
  throw badCode(Code, ProductNum && !isOurs ? '不属于本企业' : '没有入库记录')
}

/** Throws if the goods belong to another organisation, as those need a transfer application. */
export function refuseOthersGoods(context: MemberContext, Code: string, entry: LedgerEntry) {
  if (!isOwn(stockLineOf(context.world, entry).StoreID, context))
    throw badCode(Code, '属于其他组织')
}

/** Returns how refusals describe goods that have left stock. */
export const whyNotInStock = ({ Status }: Pick<LedgerEntry, 'Status'>) =>
  Status === CodeState.sold ? '已销售' : Status === CodeState.broken ? '已报损' : '已出库'

/** Throws if one of the packages is inside another one. */
export function refuseNested(world: World, codes: Set<string>) {
  const inner = [...codes].find((code) => isWithin(world, ledger(world)[code].PCode, codes))
  if (inner) throw badCode(inner, '的外包装也在任务中，请勿重复采集')
}

/** Returns the scanned code or, if it stands for its pallet, all packages of its level still there. */
export function onPallet(world: World, { Code, Stack }: ScannedCode, entry: LedgerEntry): string[] {
  if (Stack !== '1' || !entry.Stack) return [Code]
  const placeOf = (one: LedgerEntry) => stockLineOf(world, one).WarehouseID
  const place = placeOf(entry)
  return Object.entries(ledger(world)).flatMap(([code, other]) =>
    other.Stack === entry.Stack &&
    other.Level === entry.Level &&
    other.Status === CodeState.collected &&
    placeOf(other) === place
      ? code
      : [],
  )
}

/** Packages of one size, split by batch. */
export interface CheckedGoods {
  product: Product
  size: ProductPackage
  count: number
  batches: { StorageID: number; BatchNo: string; ExpireDate: string; count: number }[]
}

/** Groups codes by package size. Opened packages only count with what is left in them. */
export const goodsOf = (world: World, codes: Iterable<string>): CheckedGoods[] =>
  groupBy([...codes], (code) => packageOfCode(world, ledger(world)[code]).ProductPackageID).map(
    (same) => {
      const entry = ledger(world)[same[0]]
      const size = packageOfCode(world, entry)
      const { shares } = allContentsOf(world, same)
      const count = (parts: Share[]) =>
        inPackages(world, size.ProductPackageID, total(parts.map((part) => part.count)))
      return {
        product: productOf(world, entry.ProductNum),
        size,
        count: count(shares),
        batches: groupBy(shares, ({ line }) => line.BatchNo).map((parts) => ({
          StorageID: parts[0].line.ID,
          BatchNo: parts[0].line.BatchNo,
          ExpireDate: parts[0].line.ExpireDate,
          count: count(parts),
        })),
      }
    },
  )
