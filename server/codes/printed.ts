import { CodeKind, DISABLED, type TraceCodeBatch } from '../../src/records/codeBatches'
import { makeCode } from '../../src/records/codeLayout'
import { CodeState } from '../../src/records/trace'
import { daysAgo } from '../clock'
import { FIRST_LINE, opening, openingGoods } from '../company/goods'
import { factoryOrg } from '../company/organisations'
import { packageOf, packagesOf, productOf } from '../company/products'
import { ledger } from '../ledger'
import { groups } from '../stock'
import { type World, worldState } from '../world'

/** What a code tells by itself. */
export interface PrintedCode {
  /** 0 when any product may carry it. */
  ProductNum: number
  /** The package specification that it was made for, or 0. */
  PackageNum: number
  /** 0 for any level. */
  Level: number
  /** The code of the package that it was made to lie in, or empty. */
  PCode: string
  /** Those of what was made to lie in this one. */
  inside: string[]
}

type Codes = Map<string, PrintedCode>

export interface CodeBatch extends Omit<TraceCodeBatch, 'Count' | 'TraceCount'> {
  codes: Codes
  /** In milliseconds. */
  orderedAt: number
  /** Where its documents lie, by what they hold. */
  documents: Map<number | string, string>
  /** Which of its codes lie in a pack from the printing house, by the pack's label: see `packLabel`. */
  packs?: Map<string, string[]>
}

/** Packages of one kind, each with all that is to lie in it. */
export interface Packages extends Pick<PrintedCode, 'ProductNum' | 'PackageNum' | 'Level'> {
  count: number
  /** How many of them lie in a package one level up. */
  inner?: Packages
}

/** Every batch has room for so many serial numbers. */
export const MOST_CODES = 100_000

export function print(ID: number, packages: Packages, length?: 16 | 32): Codes {
  const codes: Codes = new Map()
  const add = ({ count, inner, ...content }: Packages, PCode: string): string[] =>
    Array.from({ length: count }, () => {
      const code = makeCode({ ...content, serial: ID * MOST_CODES + codes.size }, length)
      const printed: PrintedCode = { ...content, PCode, inside: [] }
      codes.set(code, printed)
      if (inner) printed.inside = add(inner, code)
      return code
    })
  add(packages, '')
  return codes
}

const openingBatch = (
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

/** The cookies of the first production plan, and how many of them one of the next level holds. */
const COOKIES = 1001
const cookieCodes = [600, 200, 100]

/** Packs of bags are labelled alike for each product. */
export const packLabel = (ProductNum: number, label: string) => `${ProductNum}_${label}`

/** Whose bags come in packs. */
const packedProducts = [1010, 1003]
const largePacks = ['B12', 'B13']
const BAGS_IN_MIDDLE_PACK = 4

/** What a pack of a product's bags holds, or a bag by itself; nothing for any other code. */
export function packedBags(world: World, ProductNum: number, label: string) {
  for (const { packs, codes } of codeBatches(world)) {
    if (packs && codes.get(label)?.ProductNum === ProductNum) return [label]
    const bags = packs?.get(packLabel(ProductNum, label))
    if (bags) return bags
  }
  return undefined
}

/** Bags that nobody has filled yet: a large pack holds those of a carton, in middle packs. */
function bagsInPacks(world: World, ProductNum: number, ID: number): CodeBatch {
  const [{ PackageNum }, { ParentCount: inCarton }] = packagesOf(world, ProductNum)
  const count = largePacks.length * inCarton
  const codes = print(ID, { ProductNum, PackageNum, Level: 1, count })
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
  return { ...openingBatch({ ID, Type: CodeKind.productLevel, Name, codes }, 60), packs }
}

/** The newest first: codes that wait for their goods, and those of the goods in stock from the start. */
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
    return openingBatch(batch, 2)
  })
  const goods = openingGoods(world)
  const packed = groups(goods, ([, { PCode }]) => PCode)
  const contents = new Map(packed.map((inner) => [inner[0][1].PCode, inner.map(([code]) => code)]))
  const used = opening.map(({ product, cartons, daysAgo: days }, index) => {
    const codes = goods
      .filter(([, { StorageID }]) => StorageID === FIRST_LINE + index)
      .map(([code, { ProductNum, Level, PCode }]): [string, PrintedCode] => {
        const { PackageNum } = packageOf(world, ProductNum, Level)
        return [code, { ProductNum, PackageNum, Level, PCode, inside: contents.get(code) ?? [] }]
      })
    const Name = `${productOf(world, product).Name}_整箱_${cartons}`
    const batch = { ID: 8001 + index, Type: CodeKind.packedProduct, Name, codes: new Map(codes) }
    return openingBatch(batch, days + 5)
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

/** A code's state as screens see it: less for one that is disabled. */
export function codeState(world: World, code: string): number {
  const state = ledger(world)[code]?.Status ?? CodeState.unused
  return state >= 0 && isDisabled(world, code) ? state - DISABLED : state
}
