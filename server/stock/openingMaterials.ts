import dayjs from 'dayjs'
import type { StorageItem } from '../../src/records/supply'
import { billNo, daysAgo } from '../clock'
import { DISINFECTANT } from '../company/cleaning'
import { lastPrices, materials, usualStore, usualSupplier } from '../company/materials'
import { warehouses } from '../company/places'
import { sizeOf, unitsIn } from '../company/products'
import { materialsFor, type Need } from '../produce/needs'
import type { World } from '../world'
import type { OpeningLine } from './line'

/** What came so many days ago, and how many of it are left. */
type Delivery = [days: number, count: number, left: number]

/** How many days ago most materials came, and how many are left; older deliveries are used up. */
const latest: [days: number, left: number][] = [
  [4, 120],
  [18, 64],
  [45, 12],
]
const DAYS_BETWEEN = 27
const DAYS_FROM_MAKER = 3

/** Deliveries of what no recipe takes: most came once. */
const unused: Delivery[] = [[4, 120, 120]]
const others: Record<string, Delivery[] | undefined> = {
  // What is gone was used for the cleanings that are known.
  [DISINFECTANT]: [
    [4, 120, 120],
    [18, 70, 64],
    [45, 20, 12],
  ],
  // Bottles that come three in a box: neither 100 nor 200 of them are whole boxes.
  糖桂花: [
    [4, 40, 40],
    [18, 60, 60],
  ],
  玫瑰酱: [[4, 200, 200]],
}

interface Use {
  days: number
  count: number
}

/** How many of each material went into goods, and how many days ago. */
function usesFor(world: World, goods: OpeningLine[]) {
  const uses = new Map<string, Use[]>()
  const needs = new Map<string, Need[]>()
  for (const { ItemID, BroughtCount, BillTime } of goods) {
    const need = needs.get(ItemID) ?? materialsFor(world, sizeOf(world, ItemID).size, 1)
    needs.set(ItemID, need)
    const packages = BroughtCount / unitsIn(world, ItemID)
    const days = dayjs().diff(BillTime.slice(0, 10), 'day')
    for (const one of need) {
      const known = uses.get(one.ItemID) ?? []
      uses.set(one.ItemID, known)
      known.push({ days, count: one.count * packages })
    }
  }
  return uses
}

/** Each delivery was large enough for production until the next one, but the last is still untouched. */
function deliveriesFor(uses: Use[], price: number): Delivery[] {
  // Boxes and bags come by the thousand.
  const times = price < 5 ? 100 : 1
  const lot = 10 * times
  const first = Math.max(...uses.map(({ days }) => days))
  const deliveries = [...latest]
  for (let [[days]] = latest.slice(-1); days < first; ) {
    days += DAYS_BETWEEN
    deliveries.push([days, 0])
  }
  return deliveries.flatMap(([days, rest], index): Delivery[] => {
    const next = index > 1 ? deliveries[index - 1][0] : -1
    const used = uses.filter((use) => index && use.days <= days && use.days > next)
    const left = rest * times
    const count = used.reduce((sum, use) => sum + use.count, left)
    return count ? [[days, Math.ceil(count / lot) * lot, left]] : []
  })
}

/** What was bought for these goods, and what is left of it. */
export function boughtMaterials(world: World, goods: OpeningLine[]): OpeningLine[] {
  const uses = usesFor(world, goods)
  const lineOf = (material: StorageItem, index: number, [days, count, left]: Delivery) => {
    const store = warehouses(world).find(({ Name }) => Name === usualStore(material))
    return {
      ItemSource: 'StorageItem',
      ItemID: material.ItemID,
      BatchNo: `YL${dayjs().subtract(days, 'day').format('YYYYMMDD')}`,
      WarehouseID: store?.ID ?? 0,
      PurchaseCount: count,
      BroughtCount: count,
      SurplusCount: left,
      SingleAmount: lastPrices(world)[material.ItemID] ?? 0,
      BillNo: billNo('CG', index + 1, days),
      BillTime: daysAgo(days, '15:10:00'),
      ProductionDate: daysAgo(days + DAYS_FROM_MAKER),
      ExpireDate: dayjs()
        .subtract(days + DAYS_FROM_MAKER, 'day')
        .add(material.ItemExpireMon, 'month')
        .format('YYYY-MM-DD 00:00:00'),
      SupplierID: usualSupplier(world, material).ID,
      Remark: '',
    } satisfies OpeningLine
  }
  const bought = materials(world).filter(({ ItemID }) => lastPrices(world)[ItemID])
  const lines = bought.map((material, index) => {
    const own = uses.get(material.ItemID)
    const deliveries = own
      ? deliveriesFor(own, lastPrices(world)[material.ItemID] ?? 0)
      : (others[material.ItemName] ?? unused)
    return deliveries.map((delivery) => lineOf(material, index, delivery))
  })
  const inStock = lines.flatMap((own) => own.filter(({ SurplusCount }) => SurplusCount).reverse())
  const usedUp = lines.flatMap((own) => own.filter(({ SurplusCount }) => !SurplusCount))
  // Some flour waits beside the line that uses it.
  const beside = warehouses(world).find(({ Type }) => Type === '线边仓')
  const waiting = { PurchaseCount: 3, BroughtCount: 3, SurplusCount: 3 }
  return [...inStock, { ...inStock[1], ...waiting, WarehouseID: beside?.ID ?? 0 }, ...usedUp]
}
