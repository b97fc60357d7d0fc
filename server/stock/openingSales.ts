import dayjs from 'dayjs'
import { billNo, daysAgo, now } from '../clock'
import { cleanings, cleaningTime } from '../company/cleaning'
import { customers } from '../company/customers'
import { FIRST_STOCK_ID, openingBatches, salesToDealers } from '../company/goods'
import { pseudoRandom } from '../company/trade'
import type { World } from '../world'
import type { StockLine } from './line'

/** The quantity that an earlier sale took from the opening stock, in smallest units. */
interface Sold {
  line: StockLine
  count: number
  BillNo: string
  time: string
  SalerID: number
}

const LINES_A_BILL = 3
const FIRST_BILL = 21
/** Index of the first regular buyer. Most customers before that still await their first delivery. */
const FIRST_BUYER = 5

const LOADING_TIMES = ['08:40:00', '10:15:00', '14:20:00', '16:05:00']

/** Days until a batch is sold, apart from leftovers. */
export const DAYS_IN_STOCK = 10

/** Returns for how many days goods can be sold, which is half of their shelf life. */
const daysFresh = ({ BillTime, ExpireDate }: StockLine) =>
  Math.floor(dayjs(ExpireDate).diff(BillTime.slice(0, 10), 'day') / 2)

/** Goods that were transferred to another warehouse on the day of production. */
export interface Moved {
  from: StockLine
  to: StockLine
  BillNo: string
  time: string
}

export function movedWithin(stock: StockLine[]): Moved[] {
  const batchOf = ({ BillNo, ItemID }: StockLine) => `${BillNo} ${ItemID}`
  const made = new Map(
    stock.flatMap((line) => (line.MadeOrBoughtCount ? [[batchOf(line), line] as const] : [])),
  )
  return stock.flatMap((to) => {
    const from = made.get(batchOf(to))
    if (to.MadeOrBoughtCount || !from) return []
    const day = to.BillTime.slice(0, 10)
    return {
      from,
      to,
      BillNo: billNo('CPDB', 1, dayjs().diff(day, 'day')),
      time: `${day} 18:30`,
    }
  })
}

/** Returns what earlier sales took from the opening stock, newest first. */
export function soldFrom(world: World, stock: StockLine[], moved: Moved[]): Sold[] {
  const elsewhere = new Set(moved.map(({ from }) => from))
  const gone = stock.filter(
    (line) =>
      line.ItemSource === 'ProductItem' &&
      line.PurchaseCount > line.SurplusCount &&
      !elsewhere.has(line),
  )
  const isCoded = ({ ID }: StockLine) => openingBatches[ID - FIRST_STOCK_ID]?.isSold
  const sales = salesToDealers(world)
  // One carton went to a dealer of each level.
  const toDealers = gone.filter(isCoded).flatMap((line) =>
    sales.map(({ BillNo, time }, index): Sold => {
      const dealer = customers(world).find(({ DealerLevel }) => DealerLevel === index + 1)
      const count = line.PurchaseCount / sales.length
      return { line, count, BillNo, time, SalerID: dealer?.ID ?? 0 }
    }),
  )
  const buyers = customers(world)
    .filter(({ DealerLevel }) => DealerLevel === 1)
    .slice(FIRST_BUYER)
  const batches = new Map<string, StockLine[]>()
  for (const line of gone.filter((other) => !isCoded(other))) {
    const key = `${line.BillTime} ${line.StoreID}`
    batches.set(key, [...(batches.get(key) ?? []), line])
  }
  const parcels = [...batches.values()].flatMap((lines) =>
    Array.from({ length: Math.ceil(lines.length / LINES_A_BILL) }, (_, index) => {
      const parcel = lines.slice(index * LINES_A_BILL, (index + 1) * LINES_A_BILL)
      const age = dayjs().diff(lines[0].BillTime.slice(0, 10), 'day')
      const kept = Math.min(DAYS_IN_STOCK, ...parcel.map(daysFresh))
      return { days: Math.max(age - kept, index % Math.min(age, LINES_A_BILL)), lines: parcel }
    }),
  )
  const start = now()
  const toCustomers = parcels.flatMap(({ days, lines }, index) => {
    const BillNo = billNo('CPXS', FIRST_BILL + index, days)
    const time = days
      ? daysAgo(days, LOADING_TIMES[index % LOADING_TIMES.length])
      : [daysAgo(0, '08:40:00'), start].sort()[0]
    // The first customers buy most.
    const { ID: SalerID } = buyers[Math.floor(buyers.length * pseudoRandom(index) ** 2)]
    return lines.map((line): Sold => {
      const count = line.PurchaseCount - line.SurplusCount
      return { line, count, BillNo, time, SalerID }
    })
  })
  return [...toDealers, ...toCustomers].sort((one, other) => other.time.localeCompare(one.time))
}

/** Returns what was returned to the opening stock from these sales. */
export const backIn = (stock: StockLine[]): Omit<Sold, 'SalerID'>[] =>
  stock
    .filter(
      ({ PurchaseCount, MadeOrBoughtCount }) =>
        MadeOrBoughtCount && PurchaseCount > MadeOrBoughtCount,
    )
    .map((line, index) => ({
      line,
      count: line.PurchaseCount - line.MadeOrBoughtCount,
      BillNo: billNo('CPTH', 1, index + 2),
      time: daysAgo(index + 2, '10:15:00'),
    }))

/** Returns the disinfectant that each cleaning took, from the oldest batch that had some left. */
export function cleanedWith(lines: StockLine[]): Pick<Sold, 'line' | 'count' | 'time'>[] {
  const left = new Map(lines.map((line) => [line, line.PurchaseCount - line.SurplusCount]))
  return cleanings.toReversed().flatMap(({ barrels, days }) => {
    let rest = barrels
    return lines.flatMap((line) => {
      const count = Math.min(rest, left.get(line) ?? 0)
      rest -= count
      left.set(line, (left.get(line) ?? 0) - count)
      return count ? { line, count, time: cleaningTime(days) } : []
    })
  })
}
