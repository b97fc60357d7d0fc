import { CodeKind, DISABLED, type TraceCodeBatch } from '../../src/records/codeBatches'
import { makeCode } from '../../src/records/codeLayout'
import { CodeState } from '../../src/records/trace'
import { daysAgo } from '../clock'
import { FIRST_STOCK_ID, openingBatches, openingGoods } from '../company/goods'
import { factoryOrg } from '../company/organisations'
import { packageOf, packagesOf, productOf } from '../company/products'
import { ledger } from '../scans/ledger'
import { groupBy } from '../stock'
import { type World, worldState } from '../world'

/** What is known of a code when it is printed. */
export interface PrintedCode {
  /** 0 if the code fits any product. */
  ProductNum: number
  /** Number of the package size that the code was made for, or 0. */
  PackageNum: number
  /** 0 if the code fits any level. */
  Level: number
  /** Code of the enclosing package, or empty. */
  PCode: string
  /** Codes of the packages directly inside this one. */
  inside: string[]
}

type Codes = Map<string, PrintedCode>

export interface CodeBatch extends Omit<TraceCodeBatch, 'Count' | 'TraceCount'> {
  codes: Codes
  /** Timestamp in milliseconds; 0 for opening batches. */
  orderedAt: number
  /** Paths of the batch's documents, by their kind. */
  documents: Map<number | string, string>
  /** Codes in each pack from the printing house, by the key that `packLabel` returns. */
  packs?: Map<string, string[]>
}

/** A number of equal packages, with their contents. */
export interface Packages extends Pick<PrintedCode, 'ProductNum' | 'PackageNum' | 'Level'> {
  count: number
  /** Contents of each package. Their `count` is that in one package. */
  inner?: Packages
}

/** Serial numbers reserved for each batch. */
export const MOST_CODES = 100_000

export function createCodes(ID: number, packages: Packages, isOfPesticide = false): Codes {
  const codes: Codes = new Map()
  const add = ({ count, inner, ...content }: Packages, PCode: string): string[] =>
    Array.from({ length: count }, () => {
      const code = makeCode({ ...content, serial: ID * MOST_CODES + codes.size }, isOfPesticide)
      const printed: PrintedCode = { ...content, PCode, inside: [] }
      codes.set(code, printed)
      if (inner) printed.inside = add(inner, code)
      return code
    })
  add(packages, '')
  return codes
}

const openingCodeBatch = (
  batch: Pick<CodeBatch, 'ID' | 'Type' | 'Name' | 'codes'>,
  days: number,
): CodeBatch => ({
  ...batch,
  Status: 3,
  Creater: '石建军',
  CreateTime: daysAgo(days, '10:20:00'),
  ProduceModel: '',
  DelegationComplany: '',
  StoreID: factoryOrg,
  orderedAt: 0,
  documents: new Map(),
})

/** Product number of the cookies in the first production plan, and the number of codes for each level. */
const COOKIES = 1001
const cookieCodes = [600, 200, 100]

/** Returns the key of a pack, as packs of different products have the same labels. */
export const packLabel = (ProductNum: number, label: string) => `${ProductNum}_${label}`

/** Numbers of the products whose bags come in packs. */
const packedProducts = [1010, 1003]
const largePacks = ['B12', 'B13']
const BAGS_IN_MIDDLE_PACK = 4

/** Returns the codes of the bags in a pack, or of a single bag. Undefined for any other code. */
export function packedBags(world: World, ProductNum: number, label: string) {
  for (const { packs, codes } of codeBatches(world)) {
    if (packs && codes.get(label)?.ProductNum === ProductNum) return [label]
    const bags = packs?.get(packLabel(ProductNum, label))
    if (bags) return bags
  }
  return undefined
}

/** Returns codes for unfilled bags. A large pack holds the bags of one carton, in several middle packs. */
function bagsInPacks(world: World, ProductNum: number, ID: number): CodeBatch {
  const [{ PackageNum }, { ParentCount: inCarton }] = packagesOf(world, ProductNum)
  const count = largePacks.length * inCarton
  const codes = createCodes(ID, { ProductNum, PackageNum, Level: 1, count })
  const packs = new Map<string, string[]>()
  for (const [index, code] of [...codes.keys()].entries()) {
    const large = largePacks[Math.floor(index / inCarton)]
    const middle = Math.floor((index % inCarton) / BAGS_IN_MIDDLE_PACK) + 1
    for (const label of [large, `${large}-${middle}`]) {
      const name = packLabel(ProductNum, label)
      packs.set(name, [...(packs.get(name) ?? []), code])
    }
  }
  const Name = `${productOf(world, ProductNum).Name}_L1_${count}`
  return { ...openingCodeBatch({ ID, Type: CodeKind.productLevel, Name, codes }, 60), packs }
}

/** All batches, newest first: codes without goods yet, and those of the opening goods. */
export const codeBatches = worldState<CodeBatch[]>('codeBatches', (world) => {
  const waiting = cookieCodes.map((count, index) => {
    const Level = index + 1
    const content = { ProductNum: COOKIES, PackageNum: 0, Level, PCode: '', inside: [] }
    const codes = Array.from({ length: count }, (_, number): [string, PrintedCode] => [
      makeCode({ ...content, serial: number + 1 }),
      content,
    ])
    const Name = `${productOf(world, COOKIES).Name}_L${Level}_${count}`
    const batch = { ID: 8103 - index, Type: CodeKind.productLevel, Name, codes: new Map(codes) }
    return openingCodeBatch(batch, 2)
  })
  const goods = openingGoods(world)
  const packed = groupBy(goods, ([, { PCode }]) => PCode)
  const contents = new Map(packed.map((inner) => [inner[0][1].PCode, inner.map(([code]) => code)]))
  const used = openingBatches.map(({ product, cartons, daysAgo: days }, index) => {
    const codes = goods
      .filter(([, { StorageID }]) => StorageID === FIRST_STOCK_ID + index)
      .map(([code, { ProductNum, Level, PCode }]): [string, PrintedCode] => {
        const { PackageNum } = packageOf(world, ProductNum, Level)
        return [code, { ProductNum, PackageNum, Level, PCode, inside: contents.get(code) ?? [] }]
      })
    const Name = `${productOf(world, product).Name}_整箱_${cartons}`
    const batch = { ID: 8001 + index, Type: CodeKind.packedProduct, Name, codes: new Map(codes) }
    return openingCodeBatch(batch, days + 5)
  })
  const bags = packedProducts.map((number, index) => bagsInPacks(world, number, 7901 + index))
  return [...waiting, ...used, ...bags].sort((one, other) =>
    other.CreateTime.localeCompare(one.CreateTime),
  )
})

export const batchOfCode = (world: World, code: string) =>
  codeBatches(world).find(({ codes }) => codes.has(code))

export const printedCode = (world: World, code: string) => batchOfCode(world, code)?.codes.get(code)

export const isDisabled = (world: World, code: string) =>
  (batchOfCode(world, code)?.Status ?? 0) < 0

/** Returns the state of a code, lowered by `DISABLED` if its batch is disabled. */
export function codeState(world: World, code: string): number {
  const state = ledger(world)[code]?.Status ?? CodeState.unused
  return state >= 0 && isDisabled(world, code) ? state - DISABLED : state
}
