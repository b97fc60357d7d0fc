import dayjs from 'dayjs'
import type { Product, ProductPackage } from '../../src/records/catalogue'
import { daysAgo } from '../clock'
import { batches, FIRST_STOCK_ID, openingBatches } from '../company/goods'
import { salesOrg } from '../company/organisations'
import { productWarehouses, warehouseFor, warehouses } from '../company/places'
import {
  expiryOf,
  packagesOf,
  packageWithProduct,
  productOf,
  products,
  unitsIn,
} from '../company/products'
import { inTonnes, pseudoRandom } from '../company/trade'
import { makingCost } from '../produce/requiredMaterials'
import type { World } from '../world'
import type { OpeningLine, StockLine } from './line'
import { boughtMaterials } from './openingMaterials'
import { DAYS_IN_STOCK } from './openingSales'

/** Packages of a product that were produced together. */
interface Made {
  number: number
  plan: string
  batch: string
  time: string
  count: number
  left: number
  store: number
  /** Warehouse to which all of it was moved on the day of production. */
  movedTo?: number
  /** Number of sold packages that were returned. */
  back?: number
}

/** Every third product is sold by the distribution centre. */
const PRODUCTS_A_CENTRE = 3

function placesFor(world: World, product: Product, index: number) {
  const [centre] = productWarehouses(world).filter(({ StoreID }) => StoreID === salesOrg)
  const isMoved = index % PRODUCTS_A_CENTRE === PRODUCTS_A_CENTRE - 1
  return { store: warehouseFor(world, product).ID, movedTo: isMoved ? centre.ID : undefined }
}

const PRODUCTS_OF_A_BRAND = 12
const RUNS = ['08:30:00', '11:10:00', '14:20:00']

/** Returns the batches with known codes, and goods that were produced without codes. */
function madeGoods(world: World): OpeningLine[] {
  const coded = batches(world).map(
    (batch, index): Made => ({
      number: batch.ProductNum,
      plan: batch.PlanID,
      batch: batch.BatchNo,
      time: batch.StartTime,
      count: batch.Output,
      left: openingBatches[index].isSold ? 0 : batch.Output,
      store: batch.WarehouseID ?? 0,
    }),
  )
  const numbers = new Set(coded.map(({ number }) => number))
  const uncoded = products(world)
    .filter(({ ProductNum }) => !numbers.has(ProductNum))
    .flatMap((product, index) => {
      const { ProductNum: number, Expire } = product
      const places = placesFor(world, product, index)
      const [isExpiring, isExpired] = [index % 3 === 0, index % 6 === 1]
      // A production line makes the same product for all brands on one day, one after the other.
      const start = RUNS[Math.floor(number / PRODUCTS_OF_A_BRAND) % RUNS.length]
      const latest = 3 + (Number(product.WorkmanshipID) % 8)
      const ages = [latest, ...(isExpiring ? [Expire - 5] : []), ...(isExpired ? [Expire + 4] : [])]
      const [{ PackageUnit }] = packagesOf(world, number).slice(-1)
      const few = (count: number) => (PackageUnit === '托盘' ? Math.ceil(count / 10) : count)
      return ages.map((days, age): Made => {
        const batch = `${dayjs().subtract(days, 'day').format('YYYYMMDD')}${number}`
        return {
          number,
          batch,
          plan: `PP${batch}`,
          time: daysAgo(days, start),
          count: few(30 + index),
          left: age ? 2 + (index % 4) : few(24 + index),
          ...places,
          back: days > Expire ? 2 : 0,
        }
      })
    })
  const all = [...coded, ...uncoded]
  // Some are also stored in packages of the next smaller size.
  const smaller = all.filter((_, index) => index % 5 === 0)
  return [
    ...all.flatMap((made) => linesOf(world, made, packagesOf(world, made.number).slice(-1)[0])),
    ...smaller.flatMap((made) =>
      packagesOf(world, made.number)
        .slice(-2, -1)
        .flatMap((size) => linesOf(world, made, size)),
    ),
  ]
}

function linesOf(world: World, made: Made, size: ProductPackage): OpeningLine[] {
  const units = unitsIn(world, size.ProductPackageID)
  const product = productOf(world, made.number)
  const MadeOrBoughtCount = made.count * units
  const line: OpeningLine = {
    ItemSource: 'ProductItem',
    ItemID: size.ProductPackageID,
    BatchNo: made.batch,
    WarehouseID: made.store,
    PurchaseCount: MadeOrBoughtCount + (made.back ?? 0) * units,
    MadeOrBoughtCount,
    SurplusCount: made.left * units,
    SingleAmount: 0,
    BillNo: made.plan,
    BillTime: made.time,
    ProductionDate: made.time,
    ExpireDate: expiryOf(product, made.time),
    SupplierID: null,
    Remark: '',
  }
  if (!made.movedTo) return [line]
  return [
    { ...line, SurplusCount: 0 },
    { ...line, MadeOrBoughtCount: 0, WarehouseID: made.movedTo },
  ]
}

const MONTHS = 5
const SHIFTS = ['07:30:00', '13:30:00']

/** Returns goods produced in this month and the `MONTHS` before it, all of which were sold soon after. */
function soldOutGoods(world: World): OpeningLine[] {
  const numbers = new Set(openingBatches.map(({ product }) => product))
  const assortment = products(world).filter(({ ProductNum }) => !numbers.has(ProductNum))
  const today = dayjs().startOf('day')
  const first = today.startOf('month').subtract(MONTHS, 'month')
  const age = today.diff(first, 'day') + DAYS_IN_STOCK
  const days = Array.from({ length: Math.max(0, age - DAYS_IN_STOCK) }, (_, index) => age - index)
  return days.flatMap((days) => {
    const day = today.subtract(days, 'day')
    const number = Math.round(day.valueOf() / 86_400_000)
    const made = new Set<number>()
    return (day.day() ? SHIFTS : []).flatMap((shift, index) =>
      Array.from({ length: 1 + Math.floor(3 * pseudoRandom(number, index)) }, (_, line) => {
        // Prefer the first products, and produce each only once a day.
        const place = Math.floor(assortment.length * pseudoRandom(number, index, line, 1) ** 2)
        const product = assortment[place]
        const { ProductNum } = product
        if (made.has(ProductNum)) return []
        made.add(ProductNum)
        const size = packagesOf(world, ProductNum).slice(-1)[0]
        const tonnes = 0.4 + pseudoRandom(number, index, line, 2)
        const batch = `${day.format('YYYYMMDD')}${ProductNum}`
        const all = {
          number: ProductNum,
          batch,
          plan: `PP${batch}`,
          time: daysAgo(days, shift),
          count: Math.ceil(tonnes / inTonnes(size.PackageWeight, size.WeightUnit)),
          left: 0,
          ...placesFor(world, product, place),
        }
        return linesOf(world, all, size)
      }).flat(),
    )
  })
}

/** The opening stock is the same for all companies, so it is calculated only once a day. */
let known: { day: string; lines: StockLine[] } | undefined

/** Returns the opening stock, including lines that are sold out. */
export function openingStock(world: World): StockLine[] {
  const day = dayjs().format('YYYY-MM-DD')
  if (known?.day !== day) known = { day, lines: pastOf(world) }
  return known.lines.map((line) => ({ ...line }))
}

/** Adds costs, which are the same for all batches of a package. */
function withCosts(world: World, goods: OpeningLine[]) {
  const costOf = (ItemID: string) => {
    const { size, product } = packageWithProduct(world, ItemID)
    return makingCost(world, size, product)
  }
  const costs = new Map(
    [...new Set(goods.map(({ ItemID }) => ItemID))].map((id) => [id, costOf(id)]),
  )
  return goods.map((line) => ({ ...line, SingleAmount: costs.get(line.ItemID) ?? 0 }))
}

function pastOf(world: World): StockLine[] {
  const made = madeGoods(world)
  // Each batch is produced only once.
  const plans = new Set(made.map(({ BillNo }) => BillNo))
  const soldOut = soldOutGoods(world).filter(({ BillNo }) => !plans.has(BillNo))
  const bought = boughtMaterials(world, [...made, ...soldOut])
  const lines = [...withCosts(world, made), ...bought, ...withCosts(world, soldOut)]
  return lines.map((line, index) => ({
    ...line,
    ID: FIRST_STOCK_ID + index,
    StoreID: warehouses(world).find(({ ID }) => ID === line.WarehouseID)?.StoreID ?? 0,
  }))
}
