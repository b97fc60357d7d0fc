import dayjs from 'dayjs'
import { makeCode } from '../../src/records/codeLayout'
import { CodeState } from '../../src/records/trace'
import { ProductPackageName } from '../../src/utils/QLib/packages'
import { billNo, daysAgo } from '../clock'
import { type World, worldState } from '../world'
import { pipelineOf, warehouseFor, warehouses } from './places'
import { packagesOf, productOf } from './products'

/** What is known of a collected code. */
export interface LedgerEntry {
  ProductNum: number
  Level: number
  /** Code of the enclosing package, or empty. */
  PCode: string
  /** Code of the pallet, or empty. */
  Stack: string
  BatchNo: string
  /** Id of the task that collected the code; empty for opening goods. */
  TaskID: string
  /** Id of the stock line for its batch and warehouse, even after the goods have left. */
  StorageID: number
  /** One of `CodeState`, or `PICKED`. */
  Status: number
  /** Number of the bill that last moved the code. */
  BillNo: string
  /** Time of the last change. */
  Time: string
  /** The bills by which the code was returned, with their times. */
  returns?: { BillNo: string; time: string }[]
}

/** A production batch of one product. */
interface Batch {
  PlanID: string
  BatchNo: string
  ProductNum: number
  /** Name of the largest package. */
  ProductPackageName: string
  PackageUnit: string
  Output: number
  StartTime: string
  Factory: string
  Pipeline: string
  /** The warehouse where the batch was first stored. */
  WarehouseID: number | null
  ExpireDate: string
}

interface Opening {
  product: number
  cartons: number
  daysAgo: number
  /** The batch failed its quality check. */
  isBad?: boolean
  /** The goods were already sold, one carton to a dealer of each level. */
  isSold?: boolean
  /** Location of the warehouse, if it isn't the usual one. */
  location?: string
}

/** The company supplies dealers of level 1, who supply those of level 2, and so on. */
const DEALER_LEVELS = 5

/** The opening goods, whose codes were collected before anybody uses the app. */
export const openingBatches: Opening[] = [
  { product: 1001, cartons: 4, daysAgo: 12 },
  { product: 1001, cartons: 1, daysAgo: 20, isBad: true, location: '清河基地质检楼2层' },
  { product: 1002, cartons: 2, daysAgo: 9 },
  { product: 1003, cartons: 3, daysAgo: 6 },
  { product: 1003, cartons: DEALER_LEVELS, daysAgo: 30, isSold: true },
  { product: 1001, cartons: 2, daysAgo: 3, location: '清河基地西区3栋' },
]

/** Sales of the goods with `isSold`, one to a dealer of each level. */
export const salesToDealers = worldState('salesToDealers', () =>
  Array.from({ length: DEALER_LEVELS }, (_, index) => ({
    BillNo: billNo('CPXS', index + 1, 25),
    time: daysAgo(25, '15:20:00'),
  })),
)

/** Numbers of earlier transfer applications, newest first. */
export const applicationNumbers = worldState('applicationNumbers', () =>
  [0, 1, 2].map((days) => billNo('CPDBSQ', 3 - days, days)),
)

/** Keeps clear of the serials of codes that aren't in use yet. */
const FIRST_SERIAL = 100_000
const SERIALS_A_CARTON = 100

/** Returns an opening code: the `number`th of its level in a carton of a batch, all counted from 0. */
export const openingCode = (batch: number, carton: number, Level: number, number = 0) =>
  makeCode({
    ProductNum: openingBatches[batch].product,
    Level,
    serial: FIRST_SERIAL + (batch * 10 + carton) * SERIALS_A_CARTON + number,
  })

/** Example codes: some that a sale bill asks for, and some that it refuses. */
export const demoCodes = {
  /** Two boxes of the first carton, as the smallest sale bill asks for. */
  boxes: [openingCode(0, 0, 2, 0), openingCode(0, 0, 2, 1)],
  bag: openingCode(0, 1, 1, 0),
  carton: openingCode(0, 2, 3),
  locked: openingCode(1, 0, 2, 0),
  otherProduct: openingCode(2, 0, 2, 0),
  sold: openingCode(4, 0, 2),
  /** Two bags of the carton `sold`, as the smallest return bill asks for. */
  soldBags: [openingCode(4, 0, 1, 0), openingCode(4, 0, 1, 1)],
  /** One carton at a dealer of each level. */
  withDealers: Array.from({ length: DEALER_LEVELS }, (_, carton) => openingCode(4, carton, 2)),
  /** Two boxes and a carton in a warehouse that shares its name with one of another organisation. */
  inNamesake: [openingCode(5, 0, 2, 0), openingCode(5, 0, 2, 1), openingCode(5, 1, 3)],
  /** A code of another company's product. */
  foreign: makeCode({ ProductNum: 9999, Level: 2, serial: 1 }),
  unknown: makeCode({ ProductNum: 1001, Level: 2, serial: 999_999 }),
}

const batchNo = (goods: Opening) =>
  `${dayjs().subtract(goods.daysAgo, 'day').format('YYYYMMDD')}${goods.product}`

/** All production batches, the latest submission last. */
export const batches = worldState<Batch[]>('batches', (world) =>
  openingBatches.map((goods) => {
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
        warehouseFor(world, product)
      ).ID,
      ExpireDate: daysAgo(goods.daysAgo - product.Expire),
    }
  }),
)

/** Id of the first stock line. The opening batches have the first lines. */
export const FIRST_STOCK_ID = 5001

/** Returns the codes of the opening cartons and of everything in them. */
export const openingGoods = (world: World): [code: string, entry: LedgerEntry][] =>
  openingBatches.flatMap((goods, batch) => {
    const sizes = packagesOf(world, goods.product)
    const entry = {
      ProductNum: goods.product,
      BatchNo: batchNo(goods),
      TaskID: '',
      StorageID: FIRST_STOCK_ID + batch,
      Status: goods.isSold ? CodeState.sold : CodeState.collected,
      Time: goods.isSold ? salesToDealers(world)[0].time : daysAgo(goods.daysAgo, '16:00:00'),
    }
    /** Returns the codes of `count` packages of a level in a carton, and of everything in them. */
    function level(carton: number, Level: number, count: number): [string, LedgerEntry][] {
      if (Level === 0) return []
      const inEach = sizes[Level]?.ParentCount ?? 1
      const own = Array.from({ length: count }, (_, number): [string, LedgerEntry] => [
        openingCode(batch, carton, Level, number),
        {
          ...entry,
          BillNo: goods.isSold ? salesToDealers(world)[carton].BillNo : '',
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
