import dayjs from 'dayjs'
import { makeCode } from '../../src/records/codeLayout'
import { CodeState } from '../../src/records/trace'
import { ProductPackageName } from '../../src/utils/QLib/packages'
import { billNo, daysAgo } from '../clock'
import { type World, worldState } from '../world'
import { pipelineOf, storeFor, warehouses } from './places'
import { packagesOf, productOf } from './products'

/** What is known of a collected code. */
export interface LedgerEntry {
  ProductNum: number
  Level: number
  /** The code of the package that it was packed into, or empty. */
  PCode: string
  /** Its pallet, or empty. */
  Stack: string
  BatchNo: string
  /** The task that brought it; empty for what was in stock before. */
  TaskID: string
  /** The line of stock that it belongs to or has left: its batch in its warehouse. */
  StorageID: number
  /** One of `CodeState`. */
  Status: number
  /** The bill that last moved it. */
  BillNo: string
  /** Of the last change. */
  Time: string
  /** The bills by which it has come back, and when. */
  returns?: { BillNo: string; time: string }[]
}

/** Goods of one product that were made together. */
interface Batch {
  PlanID: string
  BatchNo: string
  ProductNum: number
  /** Of the largest package. */
  ProductPackageName: string
  PackageUnit: string
  Output: number
  StartTime: string
  Factory: string
  Pipeline: string
  /** Where it went at first. */
  WarehouseID: number | null
  ExpireDate: string
}

interface Opening {
  product: number
  cartons: number
  daysAgo: number
  /** It has failed its check. */
  isBad?: boolean
  /** They have left stock already: a carton to a dealer of each level. */
  isSold?: boolean
  /** Of the warehouse, where it isn't the usual one. */
  location?: string
}

/** Dealers of the first level are the company's customers, the others are customers of dealers. */
const DEALER_LEVELS = 5

/** What lies in stock before anybody has collected a code. */
export const opening: Opening[] = [
  { product: 1001, cartons: 4, daysAgo: 12 },
  { product: 1001, cartons: 1, daysAgo: 20, isBad: true, location: '清河基地质检楼2层' },
  { product: 1002, cartons: 2, daysAgo: 9 },
  { product: 1003, cartons: 3, daysAgo: 6 },
  { product: 1003, cartons: DEALER_LEVELS, daysAgo: 30, isSold: true },
  { product: 1001, cartons: 2, daysAgo: 3, location: '清河基地西区3栋' },
]

/** The sales of the goods that have left, one to a dealer of each level. */
export const salesBefore = worldState('salesBefore', () =>
  Array.from({ length: DEALER_LEVELS }, (_, index) => ({
    BillNo: billNo('CPXS', index + 1, 25),
    time: daysAgo(25, '15:20:00'),
  })),
)

/** Transfers that were applied for before, the newest first. */
export const applicationsBefore = worldState('applicationsBefore', () =>
  [0, 1, 2].map((days) => billNo('CPDBSQ', 3 - days, days)),
)

/** Far from the serials of codes that are still to be printed. */
const FIRST_SERIAL = 100_000
const SERIALS_A_CARTON = 100

/** A code in stock from the start: the `number`th of its level in the given carton of an opening batch. */
export const openingCode = (batch: number, carton: number, Level: number, number = 0) =>
  makeCode({
    ProductNum: opening[batch].product,
    Level,
    serial: FIRST_SERIAL + (batch * 10 + carton) * SERIALS_A_CARTON + number,
  })

/** Codes to try: what a sale bill asks for, and what can't leave with it. */
export const demoCodes = {
  /** Two boxes of the first carton, as the smallest bill asks. */
  boxes: [openingCode(0, 0, 2, 0), openingCode(0, 0, 2, 1)],
  bag: openingCode(0, 1, 1, 0),
  carton: openingCode(0, 2, 3),
  locked: openingCode(1, 0, 2, 0),
  otherProduct: openingCode(2, 0, 2, 0),
  sold: openingCode(4, 0, 2),
  /** Two bags of that carton, as the smallest return bill asks. */
  soldBags: [openingCode(4, 0, 1, 0), openingCode(4, 0, 1, 1)],
  /** A carton with a dealer of each level. */
  withDealers: Array.from({ length: DEALER_LEVELS }, (_, carton) => openingCode(4, carton, 2)),
  /** Two boxes and a carton in the warehouse whose name another organisation uses, too. */
  inNamesake: [openingCode(5, 0, 2, 0), openingCode(5, 0, 2, 1), openingCode(5, 1, 3)],
  /** Of no product of this company. */
  foreign: makeCode({ ProductNum: 9999, Level: 2, serial: 1 }),
  unknown: makeCode({ ProductNum: 1001, Level: 2, serial: 999_999 }),
}

const batchNo = (goods: Opening) =>
  `${dayjs().subtract(goods.daysAgo, 'day').format('YYYYMMDD')}${goods.product}`

/** Every batch that was made, the latest submissions last. */
export const batches = worldState<Batch[]>('batches', (world) =>
  opening.map((goods) => {
    const size = packagesOf(world, goods.product).slice(-1)[0]
    const product = productOf(world, goods.product)
    const pipeline = pipelineOf(world, product)
    return {
      PlanID: `PP${batchNo(goods)}`,
      BatchNo: batchNo(goods),
      ProductNum: goods.product,
      ProductPackageName: ProductPackageName(size),
      PackageUnit: size.PackageUnit,
      Output: goods.cartons,
      StartTime: daysAgo(goods.daysAgo, '08:30:00'),
      Factory: pipeline.FactoryName,
      Pipeline: pipeline.PipelineName,
      WarehouseID: (
        warehouses(world).find(({ Location }) => Location === goods.location) ??
        storeFor(world, product)
      ).ID,
      ExpireDate: daysAgo(goods.daysAgo - product.Expire),
    }
  }),
)

/** The first lines of stock are those of the opening batches. */
export const FIRST_LINE = 5001

/** The cartons in stock from the start, each with all that is in it. */
export const openingGoods = (world: World): [code: string, entry: LedgerEntry][] =>
  opening.flatMap((goods, batch) => {
    const sizes = packagesOf(world, goods.product)
    const entry = {
      ProductNum: goods.product,
      BatchNo: batchNo(goods),
      TaskID: '',
      StorageID: FIRST_LINE + batch,
      Status: goods.isSold ? CodeState.sold : CodeState.collected,
      Time: goods.isSold ? salesBefore(world)[0].time : daysAgo(goods.daysAgo, '16:00:00'),
    }
    /** The packages of a level in a carton; `inEach` of them in one of the level above. */
    function level(carton: number, Level: number, count: number): [string, LedgerEntry][] {
      if (Level === 0) return []
      const inEach = sizes[Level]?.ParentCount ?? 1
      const own = Array.from({ length: count }, (_, number): [string, LedgerEntry] => [
        openingCode(batch, carton, Level, number),
        {
          ...entry,
          BillNo: goods.isSold ? salesBefore(world)[carton].BillNo : '',
          Level,
          PCode: sizes[Level]
            ? openingCode(batch, carton, Level + 1, Math.floor(number / inEach))
            : '',
          Stack: goods.product === 1002 ? `PLT${batchNo(goods)}` : '',
        },
      ])
      return [...own, ...level(carton, Level - 1, count * sizes[Level - 1].ParentCount)]
    }
    return Array.from({ length: goods.cartons }, (_, carton) =>
      level(carton, sizes.length, 1),
    ).flat()
  })
