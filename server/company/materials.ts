/*
 * Turns a compact table of raw materials, packaging and disinfectants into `StorageItem` records,
 * and takes the last price and usual supplier of each material from the same table. These are
 * linked by an id made from the row's position, while the usual warehouse depends on the name and
 * type of the material.
 */
import type { StorageItem } from '../../src/records/supply'
import { type World, worldState } from '../world'
import { factoryOrg } from './organisations'
import { suppliers } from './suppliers'

/**
 * Weight and price are per smallest unit, and packing lists units from the largest down. Materials with price
 * 0 were never purchased. `supplier` is an index into `suppliers`.
 */
type Material = [
  name: string,
  type: string,
  brand: string,
  months: number,
  weight: number,
  weightUnit: string,
  packing: string,
  price: number,
  supplier: number,
]

/**
 * Ids and codes come from the position of a row, so inserting or moving one renumbers the rows
 * after it. Names must match those in `agreed` and `frozen` exactly.
 */
const assortment: Material[] = [
  ['低筋小麦粉', '原料', '麦香', 12, 25, 'kg', '1托:40袋', 115, 0],
  ['核桃仁', '原料', '山里人家', 8, 10, 'kg', '箱', 380, 7],
  ['去核红枣', '原料', '枣乡', 6, 10, 'kg', '箱', 150, 2],
  ['全麦粉', '原料', '麦香', 9, 25, 'kg', '1托:40袋', 130, 5],
  ['无盐黄油', '原料', '牧原红', 12, 5, 'kg', '1箱:4块', 230, 8],
  ['全脂灭菌乳', '原料', '牧原红', 6, 50, 'kg', '桶', 260, 13],
  ['白砂糖', '原料', '甜湾', 24, 50, 'kg', '1柜:10托:20袋', 340, 1],
  ['黑豆', '原料', '北泉', 12, 25, 'kg', '袋', 205, 6],
  ['山楂', '原料', '-', 12, 20, 'kg', '筐', 120, 12],
  ['牛腱子肉', '原料', '牧原红', 6, 10, 'kg', '箱', 560, 18],
  ['鲜鸡蛋', '原料', '-', 1, 15, 'kg', '箱', 138, 3],
  ['燕麦粒', '原料', '北泉', 12, 25, 'kg', '袋', 120, 11],
  ['八宝杂粮', '原料', '北泉', 12, 25, 'kg', '袋', 215, 16],
  ['糖桂花', '辅料', '桂雨', 18, 500, 'g', '1盒:3瓶', 18.5, 17],
  ['抹茶粉', '辅料', '青山', 12, 1, 'kg', '1箱:10袋', 0, 17],
  ['五层瓦楞纸箱', '包材', '-', 36, 600, 'g', '1捆:20只', 3.2, 4],
  ['食品级铝箔自立袋', '包材', '-', 36, 12, 'g', '1箱:20包:100只', 0.35, 9],
  ['食品级酒精', '消杀剂', '净安', 24, 5, 'l', '桶', 46, 19],
  [
    '有机认证低温冷榨初榨亚麻籽油烘焙专用大桶装（充氮保鲜）食品工业用原料油甲级',
    '原料',
    '山里人家',
    12,
    20,
    'l',
    '1托:24桶',
    420,
    21,
  ],
  ['玫瑰酱', '辅料', '桂雨', 18, 500, 'g', '1盒:3瓶', 22, 22],
  ['去皮绿豆', '原料', '北泉', 12, 25, 'kg', '袋', 235, 1],
  ['酸奶塑杯', '包材', '-', 36, 8, 'g', '1箱:20条:50只', 0.18, 14],
  ['PET饮料瓶', '包材', '-', 36, 32, 'g', '1箱:120只', 0.62, 9],
]

/** Suppliers with agreed prices, as indexes into `suppliers`, by material. */
const agreed: Record<string, number[] | undefined> = { 全麦粉: [5, 0], 黑豆: [6] }

/**
 * Index 0 gives `M2001`, the same number as in the `ItemCode` `WL2001`.
 */
const itemID = (index: number) => `M${2001 + index}`

/** Price of a smallest unit at the last purchase, in yuan, by material id. */
export const lastPrices = worldState<Record<string, number | undefined>>('lastPrices', () =>
  Object.fromEntries(assortment.map(([, , , , , , , price], index) => [itemID(index), price])),
)

/** Indexes into `suppliers`, by material id. */
const sources = new Map(assortment.map((material, index) => [itemID(index), material[8]]))

/**
 * A material whose id isn't in the table gets the first supplier.
 */
export const usualSupplier = (world: World, { ItemID }: StorageItem) =>
  suppliers(world)[sources.get(ItemID) ?? 0]

/**
 * Checked before the type, so these go to the cold store although their type is `原料` like that of
 * many others.
 */
const frozen = ['去核红枣', '无盐黄油', '山楂', '牛腱子肉']

/** Returns the name of the warehouse where a material is usually stored. */
export const usualWarehouse = ({ ItemName, ItemType }: StorageItem) =>
  frozen.includes(ItemName)
    ? '二号原料冷库'
    : ['包材', '消杀剂'].includes(ItemType)
      ? '包装耗材库'
      : '一号原料库'

export const materials = worldState('materials', (world) =>
  assortment.map((material, index): StorageItem => {
    const [ItemName, ItemType, ItemBrand, ItemExpireMon, Weight, WeightUnit, packing] = material
    // `1箱:20包:100只` is reversed, so `100只` is the smallest, `20包` the second and `1箱` the third. A
    // single unit such as `桶` leaves the other two undefined.
    const [smallest, second, third] = packing.split(':').reverse()
    // Makes two functions from two patterns: for `100只`, `word` returns `只` and `count` returns
    // `100`. Both return an empty text for a missing level. With `1箱:20包:100只`, `Level2To1Count`
    // is 100 and `Level3To2Count` is 20; the leading 1 isn't used.
    const [word, count] = [/\D+$/, /^\d+/].map(
      (part) => (text?: string) => part.exec(text ?? '')?.[0] ?? '',
    )
    return {
      ItemID: itemID(index),
      ItemName,
      ItemType,
      ItemBrand,
      ItemCode: `WL${2001 + index}`,
      ItemExpireMon,
      StorageItemLevel: third ? 3 : second ? 2 : 1,
      Unit: word(smallest),
      Weight,
      WeightUnit,
      Level2Unit: word(second),
      Level2To1Count: second ? Number(count(smallest)) : 0,
      Level3Unit: word(third),
      Level3To2Count: third ? Number(count(second)) : 0,
      Remark: '',
      DocUrls: '',
      Suppliers: agreed[ItemName]
        ? JSON.stringify(
            agreed[ItemName].map((place) => {
              // An index beyond the end of `suppliers` would make this destructuring throw.
              const { SupplierName, ID } = suppliers(world)[place]
              return { SupplierName, ID }
            }),
          )
        : '',
      CustomTags: '',
      Status: 0,
      AlarmCount: index % 4 === 1 ? 300 : 0,
      StoreID: factoryOrg,
    }
  }),
)
