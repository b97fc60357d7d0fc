import dayjs from 'dayjs'
import { FomatFloat } from '../../src/utils/QLib/numbers'
import { type World, worldState } from '../world'
import { customers } from './customers'
import { products } from './products'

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
 * What a customer bought before the stand-in's records begin: its material was bought, its goods were
 * made and sold. Amounts are in yuan, weights in tonnes.
 */
export interface Deal {
  date: string
  CustomerID: number
  product: string
  made: number
  sold: number
  amount: number
  /** All of it, or nothing yet. */
  received: number
  profit: number
  material: string
  cost: number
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

/** Every company begins with the same past: it is worked out once a day. */
let known: { today: string; deals: Deal[] } | undefined

/** The deals of this month and the five before it, up to yesterday. */
export const pastDeals = worldState('pastDeals', (world): readonly Deal[] => {
  const today = dayjs().format('YYYY-MM-DD')
  if (known?.today !== today) known = { today, deals: dealsUntil(today, world) }
  return known.deals
})

function dealsUntil(today: string, world: World): Deal[] {
  const buyers = customers(world).filter(({ DealerLevel }) => DealerLevel === 1)
  const all: Deal[] = []
  const end = dayjs(today)
  let day = end.startOf('month').subtract(5, 'month')
  for (; day < end; day = day.add(1, 'day')) {
    const number = Math.round(day.valueOf() / 86_400_000)
    const isRecent = end.diff(day, 'day') < DAYS_OF_CREDIT
    const count = day.day() === 0 ? 3 : 5 + Math.round(4 * chance(day.month()))
    for (let index = 0; index < count; index++) {
      // The first of each list come up most.
      const pick = <Item>(items: Item[], kind: number) =>
        items[Math.floor(items.length * chance(number, index, kind) ** 2)]
      const product = pick(products(world), 1)
      const { price, materials } = tradeOf(product.Type)
      const sold = 0.2 + 0.8 * chance(number, index, 3)
      const amount = FomatFloat(sold * price)
      all.push({
        date: day.format('YYYY-MM-DD'),
        CustomerID: pick(buyers, 4).ID,
        product: product.Name,
        made: sold * (1 + chance(product.ProductNum) / 8),
        sold,
        amount,
        received: isRecent && chance(number, index, 5) < 0.2 ? 0 : amount,
        profit: amount * (1 - MATERIAL_SHARE - WORK_SHARE),
        material: pick(materials, 2),
        cost: amount * MATERIAL_SHARE,
      })
    }
  }
  return all
}
