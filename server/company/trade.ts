import dayjs from 'dayjs'
import type { Product } from '../../src/records/catalogue'
import { FomatFloat } from '../../src/utils/QLib/numbers'
import type { World } from '../world'
import { customers } from './customers'
import { products } from './products'
import { suppliers } from './suppliers'

/** What a tonne of goods of a type sells for, in yuan, and what it is made of. */
const types: Record<string, { price: number; materials: string[] }> = {
  糕点: {
    price: 26000,
    materials: ['低筋小麦粉', '核桃仁', '去核红枣'],
  },
  面包: {
    price: 19000,
    materials: ['全麦粉', '无盐黄油'],
  },
  乳制品: {
    price: 13000,
    materials: ['生牛乳', '白砂糖'],
  },
  饮料: {
    price: 8000,
    materials: ['黑豆', '山楂'],
  },
  熟食: {
    price: 58000,
    materials: ['牛腱子肉', '鲜鸡蛋'],
  },
  谷物: {
    price: 15000,
    materials: ['燕麦粒', '八宝杂粮'],
  },
}

/**
 * One order moves everything: its material is bought, its goods are made and sold. Amounts are in yuan,
 * weights in tonnes.
 */
export interface Order {
  date: string
  customer: string
  product: Product
  made: number
  sold: number
  amount: number
  received: number
  profit: number
  material: string
  supplier: string
  cost: number
  paid: number
}

const MATERIAL_SHARE = 0.45
const WORK_SHARE = 0.3
const TONNES: Record<string, number> = { g: 1e-6, ml: 1e-6, kg: 1e-3, l: 1e-3 }

/** What a type of goods sells for, and what it is made of; people add types of their own. */
const tradeOf = (type: string) => types[type] ?? types.谷物

export const inTonnes = (weight: number, unit: string) =>
  weight * (TONNES[unit.toLowerCase()] ?? TONNES.kg)

/** What goods of a weight sell for. */
export const saleValue = (type: string, weight: number, unit: string) =>
  FomatFloat(tradeOf(type).price * inTonnes(weight, unit))

/** What it costs to make them. */
export const makingCost = (type: string, weight: number, unit: string) =>
  FomatFloat(saleValue(type, weight, unit) * (MATERIAL_SHARE + WORK_SHARE))

const DAYS_OF_CREDIT = 60

/** Between 0 and 1, and always the same for the same numbers. */
export function chance(...numbers: number[]) {
  const wave = Math.sin(numbers.reduce((sum, number) => sum * 31.7 + number + 1, 7)) * 43758.5453
  return wave - Math.floor(wave)
}

/** The orders of this month and the five before it, up to today. */
export function orders(world: World): Order[] {
  const buyers = customers(world).filter(({ DealerLevel }) => DealerLevel === 1)
  const all: Order[] = []
  const today = dayjs().startOf('day')
  let day = today.startOf('month').subtract(5, 'month')
  for (; day <= today; day = day.add(1, 'day')) {
    const number = Math.round(day.valueOf() / 86_400_000)
    const isRecent = today.diff(day, 'day') < DAYS_OF_CREDIT
    const count = day.day() === 0 ? 3 : 5 + Math.round(4 * chance(day.month()))
    for (let index = 0; index < count; index++) {
      // The first of each list come up most.
      const pick = <Item>(items: Item[], kind: number) =>
        items[Math.floor(items.length * chance(number, index, kind) ** 2)]
      const product = pick(products(world), 1)
      const { price, materials } = tradeOf(product.Type)
      const material = pick(materials, 2)
      const sold = 0.2 + 0.8 * chance(number, index, 3)
      const amount = sold * price
      const cost = amount * MATERIAL_SHARE
      all.push({
        date: day.format('YYYY-MM-DD'),
        customer: pick(buyers, 4).SalerName,
        product,
        made: sold * (1 + chance(product.ProductNum) / 8),
        sold,
        amount,
        received: isRecent && chance(number, index, 5) < 0.2 ? 0 : amount,
        profit: amount * (1 - MATERIAL_SHARE - WORK_SHARE),
        material,
        supplier: pick(suppliers(world), 6).SupplierName,
        cost,
        paid: isRecent && chance(number, index, 7) < 0.15 ? 0 : cost,
      })
    }
  }
  return all
}

type Count = (order: Order) => number

export const total = (some: Order[], count: Count) =>
  FomatFloat(some.reduce((sum, order) => sum + count(order), 0))

/** Totals by name, in the order of the names' first orders. */
export function totals(some: Order[], name: (order: Order) => string, count: Count) {
  const sums = new Map<string, number>()
  for (const order of some) sums.set(name(order), (sums.get(name(order)) ?? 0) + count(order))
  return [...sums].map(([name, sum]): [name: string, total: number] => [name, FomatFloat(sum)])
}
