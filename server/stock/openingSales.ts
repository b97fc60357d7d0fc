import dayjs from 'dayjs'
import { billNo, daysAgo, now } from '../clock'
import { cleanings, cleaningTime } from '../company/cleaning'
import { customers } from '../company/customers'
import { FIRST_LINE, opening, salesBefore } from '../company/goods'
import { chance } from '../company/trade'
import type { World } from '../world'
import type { StockLine } from './line'

/** What a sale of the past took from a line of the opening stock, in smallest units. */
interface Sold {
  line: StockLine
  count: number
  BillNo: string
  time: string
  SalerID: number
}

const LINES_A_BILL = 3
const FIRST_BILL = 21
/** Customers before this one wait for their first bill. */
const FIRST_BUYER = 5

/** After that all of a batch is sold, but what nobody wants. */
export const DAYS_IN_STOCK = 10

/** Everything that has left the opening stock, and by which bill. */
export function soldFrom(world: World, stock: StockLine[]): Sold[] {
  const gone = stock.filter(
    ({ ItemSource, PurchaseCount, SurplusCount }) =>
      ItemSource === 'ProductItem' && PurchaseCount > SurplusCount,
  )
  const isCoded = ({ ID }: StockLine) => opening[ID - FIRST_LINE]?.isSold
  const sales = salesBefore(world)
  // A carton to a dealer of each level.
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
      const age = dayjs().diff(lines[0].BillTime.slice(0, 10), 'day')
      return {
        days: Math.max(age - DAYS_IN_STOCK, index % Math.min(age, LINES_A_BILL)),
        lines: lines.slice(index * LINES_A_BILL, (index + 1) * LINES_A_BILL),
      }
    }),
  )
  const start = now()
  const toCustomers = parcels.flatMap(({ days, lines }, index) => {
    const BillNo = billNo('CPXS', FIRST_BILL + index, days)
    const time = [daysAgo(days, '08:40:00'), start].sort()[0]
    // The first buy most.
    const { ID: SalerID } = buyers[Math.floor(buyers.length * chance(index) ** 2)]
    return lines.map((line): Sold => {
      const count = line.PurchaseCount - line.SurplusCount
      return { line, count, BillNo, time, SalerID }
    })
  })
  return [...toDealers, ...toCustomers].sort((one, other) => other.time.localeCompare(one.time))
}

/** What has come back of these sales into the opening stock, and by which bill. */
export const backIn = (stock: StockLine[]): Omit<Sold, 'SalerID'>[] =>
  stock
    .filter(({ PurchaseCount, BroughtCount }) => PurchaseCount > BroughtCount)
    .map((line, index) => ({
      line,
      count: line.PurchaseCount - line.BroughtCount,
      BillNo: billNo('CPTH', 1, index + 2),
      time: daysAgo(index + 2, '10:15:00'),
    }))

/** What each cleaning has taken, from the oldest batch that had some. */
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
