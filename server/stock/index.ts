import dayjs from 'dayjs'
import type { Picking } from '../../src/records/stock'
import { $c, sumOf } from '../../src/utils/amounts/exact'
import { now } from '../clock'
import { DISINFECTANT } from '../company/cleaning'
import { factoryOrg } from '../company/organisations'
import { warehouses } from '../company/places'
import { Refusal } from '../handlers'
import { isWanted } from '../paging'
import { newNumber } from '../storedRecords'
import { type World, worldState } from '../world'
import { batchText, materialOf } from './items'
import type { StockLine } from './line'
import { openingStock } from './opening'
import { backIn, cleanedWith, movedWithin, soldFrom } from './openingSales'

export type { StockLine }

/** The reason for a stock change, and who recorded it. */
export interface Cause {
  /** Kind of change, such as 盘亏. */
  Desc: string
  BillNo: string
  Loger: string
  Remark?: string
}

interface StockLog extends Cause {
  ID: number
  StorageID: number
  CountChange: number
  LogTime: string
}

/** A part of a quantity, with the stock line that it is taken from or added to. */
export interface Share {
  line: StockLine
  count: number
  remark?: string
}

export const stock = worldState('stock', openingStock)

export const movedOpeningStock = worldState('movedOpeningStock', (world) =>
  movedWithin(stock(world)),
)

export const soldOpeningStock = worldState('soldOpeningStock', (world) =>
  soldFrom(world, stock(world), movedOpeningStock(world)),
)

export const returnedOpeningStock = worldState('returnedOpeningStock', (world) =>
  backIn(stock(world)),
)

const isDisinfectant = (world: World, { ItemSource, ItemID }: StockLine) =>
  ItemSource === 'StorageItem' && materialOf(world, ItemID).ItemName === DISINFECTANT

const nextMorning = (time: string) => dayjs(time).add(1, 'day').format('YYYY-MM-DD 07:10:00')

/** All stock changes, the last recorded first. */
export const stockLogs = worldState('stockLogs', (world) => {
  const Loger = '韩大海'
  const sold = soldOpeningStock(world).map(({ line, count, BillNo, time }, index): StockLog => {
    const log = { ID: 1 + index, StorageID: line.ID, Loger, LogTime: time }
    return { ...log, CountChange: -count, Desc: '销售出库', BillNo }
  })
  const back = returnedOpeningStock(world).map(({ line, count, BillNo, time }, index): StockLog => {
    const log = { ID: 1 + sold.length + index, StorageID: line.ID, Loger, LogTime: time }
    return { ...log, CountChange: count, Desc: '退货入库', BillNo }
  })
  const moved = movedOpeningStock(world).flatMap(({ from, to, BillNo, time }): StockLog[] => {
    const log = { BillNo, Loger, LogTime: `${time}:00` }
    const count = to.PurchaseCount
    return [
      { ...log, ID: 2 * to.ID, StorageID: to.ID, CountChange: count, Desc: '调拨入库' },
      { ...log, ID: 2 * to.ID + 1, StorageID: from.ID, CountChange: -count, Desc: '调拨出库' },
    ]
  })
  const others = stock(world).flatMap((line): StockLog[] => {
    const { ID, ItemSource, MadeOrBoughtCount, SurplusCount, BillNo, BillTime } = line
    if (!MadeOrBoughtCount) return []
    const log = { ID: 2 * ID, StorageID: ID, Loger, LogTime: BillTime }
    const isGoods = ItemSource === 'ProductItem'
    const used = isGoods ? 0 : MadeOrBoughtCount - SurplusCount
    const taken = { ...log, ID: log.ID + 1, CountChange: -used, Desc: '生产领料', BillNo: '' }
    return [
      ...(used && !isDisinfectant(world, line)
        ? [{ ...taken, LogTime: nextMorning(BillTime) }]
        : []),
      { ...log, CountChange: MadeOrBoughtCount, Desc: isGoods ? '生产入库' : '采购入库', BillNo },
    ]
  })
  const cleaned = cleanedWith(stock(world).filter((line) => isDisinfectant(world, line))).map(
    ({ line, count, time }, index): StockLog => {
      const log = { ID: 1 + sold.length + back.length + index, StorageID: line.ID, Loger }
      return { ...log, LogTime: time, CountChange: -count, Desc: '清洁消毒', BillNo: '' }
    },
  )
  return [...sold, ...back, ...moved, ...cleaned, ...others].sort((one, other) =>
    other.LogTime.localeCompare(one.LogTime),
  )
})

export const total = (counts: number[]) => sumOf(counts).value

export interface StockWhere {
  ItemSource?: Picking['ItemSource']
  ItemID?: string
  WarehouseID?: number | string | null
  StoreID?: number | string | null
}

/** Empty fields match everything. */
export const stockWhere = (world: World, place: StockWhere) =>
  stock(world).filter((line) =>
    (['ItemSource', 'ItemID', 'WarehouseID', 'StoreID'] as const).every((field) =>
      isWanted(line[field], place[field]),
    ),
  )

/** Returns the changes of stock lines, each with its line. */
export function logsOf(world: World, lines: StockLine[]) {
  const byID = new Map(lines.map((line) => [line.ID, line]))
  return stockLogs(world).flatMap((log) => {
    const line = byID.get(log.StorageID)
    return line ? { log, line } : []
  })
}

/** Groups rows by key, in order of first appearance. */
export function groupBy<Row>(rows: Row[], key: (row: Row) => unknown): Row[][] {
  const found = new Map<unknown, Row[]>()
  for (const row of rows) {
    const same = found.get(key(row))
    if (same) same.push(row)
    else found.set(key(row), [row])
  }
  return [...found.values()]
}

export const sums = (lines: StockLine[]) => ({
  PurchaseCount: total(lines.map(({ PurchaseCount }) => PurchaseCount)),
  SurplusCount: total(lines.map(({ SurplusCount }) => SurplusCount)),
  /** Earliest expiry date of what is left, or of all lines if nothing is. */
  MinExpireDate: (lines.some(isInStock) ? lines.filter(isInStock) : lines)
    .flatMap(({ ExpireDate }) => ExpireDate || [])
    .sort()[0],
})

export const newestFirst = (lines: StockLine[]) =>
  lines.toSorted((one, other) => other.BillTime.localeCompare(one.BillTime))

export const isInStock = ({ SurplusCount }: StockLine) => SurplusCount > 0

/** Returns how much was produced or purchased, no matter where it has gone since. */
export const madeOrBought = (lines: StockLine[]) =>
  total(lines.map(({ MadeOrBoughtCount }) => MadeOrBoughtCount))

export const costOf = (shares: Share[]) =>
  sumOf(shares.map(({ line, count }) => $c(line.SingleAmount).multiply(count))).value

/** Applies all changes to stock and logs them. Throws without any change if a line holds too little. */
export function changeStock(world: World, changes: Share[], cause: Cause) {
  const left = new Map<StockLine, number>()
  for (const { line, count } of changes)
    left.set(line, total([left.get(line) ?? line.SurplusCount, count]))
  const short = [...left].find(([, count]) => count < 0)
  if (short) throw new Refusal(-1, `${batchText(world, short[0])} 库存不足`)
  for (const [line, count] of left) line.SurplusCount = count
  for (const { line, count, remark } of changes)
    stockLogs(world).unshift({
      ...cause,
      ID: newNumber({ world }),
      StorageID: line.ID,
      CountChange: count,
      LogTime: now(),
      Remark: remark || cause.Remark,
    })
}

export const takeOut = (world: World, shares: Share[], cause: Cause) =>
  changeStock(
    world,
    shares.map((share) => ({ ...share, count: -share.count })),
    cause,
  )

/** Takes in goods from another warehouse, or returned by a customer. */
export function takeIn(world: World, shares: Share[], cause: Cause) {
  changeStock(world, shares, cause)
  for (const { line, count } of shares) line.PurchaseCount = total([line.PurchaseCount, count])
}

/** Takes in produced or purchased goods. */
export function takeInNew(world: World, shares: Share[], cause: Cause) {
  takeIn(world, shares, cause)
  for (const { line, count } of shares)
    line.MadeOrBoughtCount = total([line.MadeOrBoughtCount, count])
}

/** Creates an empty stock line for produced or purchased goods. */
export function addStockLine(
  world: World,
  goods: Omit<StockLine, 'ID' | 'StoreID' | `${string}Count`>,
): StockLine {
  const warehouse = warehouses(world).find(({ ID }) => ID === goods.WarehouseID)
  const line = {
    ...goods,
    ID: newNumber({ world }),
    StoreID: warehouse?.StoreID ?? factoryOrg,
    PurchaseCount: 0,
    MadeOrBoughtCount: 0,
    SurplusCount: 0,
  }
  stock(world).push(line)
  return line
}

/** Maps parts to the stock lines of their batches in a warehouse. Creates missing lines. */
export const inWarehouse = (world: World, shares: Share[], WarehouseID: number): Share[] =>
  shares.map((share) => {
    const { ItemID, BillNo } = share.line
    const lines = stockWhere(world, { ItemID, WarehouseID })
    const line =
      lines.find((other) => other.BillNo === BillNo) ??
      addStockLine(world, { ...share.line, WarehouseID })
    return { ...share, line }
  })

/** Moves stock to another warehouse, where it belongs to the same batch. */
export function moveStock(world: World, shares: Share[], WarehouseID: number, cause: Cause) {
  takeOut(world, shares, { ...cause, Desc: `${cause.Desc}出库` })
  const arriving = inWarehouse(world, shares, WarehouseID)
  takeIn(world, arriving, { ...cause, Desc: `${cause.Desc}入库` })
}
