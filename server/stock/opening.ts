import dayjs from 'dayjs'
import type { ProductPackage } from '../../src/records/catalogue'
import { billNo, daysAgo } from '../clock'
import { DISINFECTANT } from '../company/cleaning'
import { batches, FIRST_LINE, opening } from '../company/goods'
import { materials, usualPrices } from '../company/materials'
import { goodsStores, warehouses } from '../company/places'
import { expiryOf, packagesOf, productOf, products, unitsIn } from '../company/products'
import { suppliers } from '../company/suppliers'
import { chance, inTonnes, makingCost } from '../company/trade'
import type { World } from '../world'
import type { StockLine } from './line'
import { DAYS_IN_STOCK } from './openingSales'

type Opening = Omit<StockLine, 'ID' | 'StoreID' | 'BroughtCount'> & { back?: number }

/** Of most materials: when they were bought, how many, and what is left. */
const purchases = [
  [45, 200, 12],
  [18, 200, 64],
  [4, 120, 120],
]
const smallPurchases: Record<string, typeof purchases> = {
  // What is gone was used for the cleanings that are known.
  [DISINFECTANT]: [
    [45, 20, 12],
    [18, 70, 64],
    [4, 120, 120],
  ],
  // Three in a package: neither 100 nor 200 of them are a whole number of packages.
  糖桂花: [
    [18, 60, 60],
    [4, 40, 40],
  ],
  玫瑰酱: [[4, 200, 200]],
}
const DAYS_FROM_MAKER = 3

function boughtMaterials(world: World): Opening[] {
  const stores = warehouses(world).filter(({ Type }) => Type === '原料库')
  const beside = warehouses(world).find(({ Type }) => Type === '线边仓')
  const bought = materials(world).filter(({ ItemID }) => usualPrices.get(ItemID))
  const lines = bought.flatMap((material, index) => {
    const price = usualPrices.get(material.ItemID) ?? 0
    // Boxes and bags come by the thousand.
    const times = price < 5 ? 100 : 1
    return (smallPurchases[material.ItemName] ?? purchases).map(
      ([days, count, left]): Opening => ({
        ItemSource: 'StorageItem',
        ItemID: material.ItemID,
        BatchNo: `YL${dayjs().subtract(days, 'day').format('YYYYMMDD')}`,
        WarehouseID: stores[index % 3 === 2 ? 1 : 0].ID,
        PurchaseCount: count * times,
        SurplusCount: left * times,
        SingleAmount: price,
        BillNo: billNo('CG', index + 1, days),
        BillTime: daysAgo(days, '15:10:00'),
        ProductionDate: daysAgo(days + DAYS_FROM_MAKER),
        ExpireDate: dayjs()
          .subtract(days + DAYS_FROM_MAKER, 'day')
          .add(material.ItemExpireMon, 'month')
          .format('YYYY-MM-DD 00:00:00'),
        SupplierID: suppliers(world)[index].ID,
        Remark: '',
      }),
    )
  })
  // Some flour waits beside the line that uses it.
  const waiting = { WarehouseID: beside?.ID ?? 0, PurchaseCount: 3, SurplusCount: 3 }
  return [...lines, { ...lines[1], ...waiting }]
}

/** Packages of a product that were made together. */
interface Made {
  number: number
  plan: string
  batch: string
  time: string
  count: number
  left: number
  store: number
  /** How many of those that were sold have come back. */
  back?: number
}

/** The batches whose codes are known, and goods that were made without any. */
function madeGoods(world: World): Opening[] {
  const coded = batches(world).map(
    (batch, index): Made => ({
      number: batch.ProductNum,
      plan: batch.PlanID,
      batch: batch.BatchNo,
      time: batch.StartTime,
      count: batch.Output,
      left: opening[index].isSold ? 0 : batch.Output,
      store: batch.WarehouseID ?? 0,
    }),
  )
  const numbers = new Set(coded.map(({ number }) => number))
  const stores = goodsStores(world)
  const uncoded = products(world)
    .filter(({ ProductNum }) => !numbers.has(ProductNum))
    .flatMap(({ ProductNum: number, Expire }, index) => {
      const [isExpiring, isExpired] = [index % 3 === 0, index % 6 === 1]
      const ages = [3, ...(isExpiring ? [Expire - 5] : []), ...(isExpired ? [Expire + 4] : [])]
      return ages.map((days, age): Made => {
        const batch = `${dayjs().subtract(days, 'day').format('YYYYMMDD')}${number}`
        return {
          number,
          batch,
          plan: `PP${batch}`,
          time: daysAgo(days, '08:30:00'),
          count: 30 + index,
          left: age ? 2 + (index % 4) : 24 + index,
          store: stores[index % 3].ID,
          back: days > Expire ? 2 : 0,
        }
      })
    })
  const all = [...coded, ...uncoded]
  // Of some, packages of the next smaller size lie there too.
  const smaller = all.filter((_, index) => index % 5 === 0)
  return [
    ...all.map((made) => lineOf(world, made, packagesOf(world, made.number).slice(-1)[0])),
    ...smaller.flatMap((made) =>
      packagesOf(world, made.number)
        .slice(-2, -1)
        .map((size) => lineOf(world, made, size)),
    ),
  ]
}

function lineOf(world: World, made: Made, size: ProductPackage): Opening {
  const units = unitsIn(world, size.ProductPackageID)
  const product = productOf(world, made.number)
  const back = (made.back ?? 0) * units
  return {
    ItemSource: 'ProductItem',
    ItemID: size.ProductPackageID,
    BatchNo: made.batch,
    WarehouseID: made.store,
    PurchaseCount: made.count * units + back,
    SurplusCount: made.left * units,
    SingleAmount: makingCost(product.Type, size.Weight, size.WeightUnit),
    BillNo: made.plan,
    BillTime: made.time,
    ProductionDate: made.time,
    ExpireDate: expiryOf(product, made.time),
    SupplierID: null,
    Remark: '',
    back,
  }
}

const MONTHS = 5
const SHIFTS = ['07:30:00', '13:30:00']

/** Every company begins with the same past: it is worked out once a day. */
let known: { day: string; goods: Opening[] } | undefined

function soldOutGoods(world: World): Opening[] {
  const day = dayjs().format('YYYY-MM-DD')
  if (known?.day !== day) known = { day, goods: goodsUntilNow(world) }
  return known.goods
}

/** What was made in this month and those before it, and was sold as a whole soon after. */
function goodsUntilNow(world: World): Opening[] {
  const numbers = new Set(opening.map(({ product }) => product))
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
      Array.from({ length: 1 + Math.floor(3 * chance(number, index)) }, (_, line) => {
        // The first come up most, and each once a day.
        const place = Math.floor(assortment.length * chance(number, index, line, 1) ** 2)
        const { ProductNum } = assortment[place]
        if (made.has(ProductNum)) return []
        made.add(ProductNum)
        const size = packagesOf(world, ProductNum).slice(-1)[0]
        const tonnes = 0.4 + chance(number, index, line, 2)
        const batch = `${day.format('YYYYMMDD')}${ProductNum}`
        const all = {
          number: ProductNum,
          batch,
          plan: `PP${batch}`,
          time: daysAgo(days, shift),
          count: Math.ceil(tonnes / inTonnes(size.PackageWeight, size.WeightUnit)),
          left: 0,
          store: goodsStores(world)[place % 3].ID,
        }
        return lineOf(world, all, size)
      }).flat(),
    )
  })
}

/** What lies in stock before anything happens, and what has left it. */
export function openingStock(world: World): StockLine[] {
  const made = madeGoods(world)
  // Each batch is made once.
  const plans = new Set(made.map(({ BillNo }) => BillNo))
  const soldOut = soldOutGoods(world).filter(({ BillNo }) => !plans.has(BillNo))
  return [...made, ...boughtMaterials(world), ...soldOut].map(({ back = 0, ...line }, index) => ({
    ...line,
    ID: FIRST_LINE + index,
    BroughtCount: line.PurchaseCount - back,
    StoreID: warehouses(world).find(({ ID }) => ID === line.WarehouseID)?.StoreID ?? 0,
  }))
}
