import dayjs from 'dayjs'
import type { StorageItem } from '../../src/records/supply'
import { billNo, daysAgo } from '../clock'
import { DISINFECTANT } from '../company/cleaning'
import { lastPrices, materials, usualSupplier, usualWarehouse } from '../company/materials'
import { warehouses } from '../company/places'
import { packageWithProduct, unitsIn } from '../company/products'
import { materialsFor, type RequiredMaterial } from '../produce/requiredMaterials'
import type { World } from '../world'
import type { OpeningLine } from './line'

/** A delivery some days ago, with its quantity and what is left of it. */
type Delivery = [days: number, count: number, left: number]

/** The latest deliveries of most materials. Older ones are used up. */
const latest: [days: number, left: number][] = [
  [4, 120],
  [18, 64],
  [45, 12],
]
const DAYS_BETWEEN = 27
const DAYS_FROM_MAKER = 3

/** Deliveries of materials that no recipe uses. Most were delivered once. */
const unused: Delivery[] = [[4, 120, 120]]
const others: Record<string, Delivery[] | undefined> = {
  // The used quantities are those of the known cleanings.
  [DISINFECTANT]: [
    [4, 120, 120],
    [18, 70, 64],
    [45, 20, 12],
  ],
  // These bottles come in boxes of three, and neither 100 nor 200 of them fill whole boxes.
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

/** Returns how much of each material was used for goods, and how many days ago. */
function usesFor(world: World, goods: OpeningLine[]) {
  const uses = new Map<string, Use[]>()
  const needs = new Map<string, RequiredMaterial[]>()
  for (const { ItemID, MadeOrBoughtCount, BillTime } of goods) {
    const need = needs.get(ItemID) ?? materialsFor(world, packageWithProduct(world, ItemID).size, 1)
    needs.set(ItemID, need)
    const packages = MadeOrBoughtCount / unitsIn(world, ItemID)
    const days = dayjs().diff(BillTime.slice(0, 10), 'day')
    for (const one of need) {
      const known = uses.get(one.ItemID) ?? []
      uses.set(one.ItemID, known)
      known.push({ days, count: one.count * packages })
    }
  }
  return uses
}

/** Returns deliveries that each cover the production until the next one. The latest is still unused. */
function deliveriesFor(uses: Use[], price: number): Delivery[] {
  // Cheap materials, such as boxes and bags, come in larger lots.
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

/** Returns the stock of purchased materials, of which these goods have used a part. */
export function boughtMaterials(world: World, goods: OpeningLine[]): OpeningLine[] {
  const uses = usesFor(world, goods)
  const lineOf = (material: StorageItem, index: number, [days, count, left]: Delivery) => {
    const store = warehouses(world).find(({ Name }) => Name === usualWarehouse(material))
    return {
      ItemSource: 'StorageItem',
      ItemID: material.ItemID,
      BatchNo: `YL${dayjs().subtract(days, 'day').format('YYYYMMDD')}`,
      WarehouseID: store?.ID ?? 0,
      PurchaseCount: count,
      MadeOrBoughtCount: count,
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
  // Some flour is stored beside the production line that uses it.
  const beside = warehouses(world).find(({ Type }) => Type === '线边仓')
  const waiting = { PurchaseCount: 3, MadeOrBoughtCount: 3, SurplusCount: 3 }
  return [...inStock, { ...inStock[1], ...waiting, WarehouseID: beside?.ID ?? 0 }, ...usedUp]
}
