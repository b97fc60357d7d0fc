import { askShares, type Share } from '@/features/stock/allocation'
import { goodsBatches, goodsShares, pickedGoods } from '@/features/stock/goods'
import { materialBatches, materialShares, pickedMaterials } from '@/features/stock/materials'
import { packageText } from '@/features/workmanship/steps'
import type { Picking } from '@/records/stock'
import type { ItemSource } from '@/records/workmanship'
import { type Measure, quantityText } from '@/utils/amounts/quantity'

/** Goods or material that a plan uses. `Unit` is the smallest unit of materials, but the package of goods. */
type Item = Pick<
  Picking,
  'ItemSource' | 'ItemID' | 'ItemName' | 'ItemType' | 'ItemBrand' | 'Unit' | 'Weight' | 'WeightUnit'
>

/** Shows as many decimals as `weighedItem`, as recipes may take a hundredth of a bag. */
export const measureOf = ({ Unit }: Pick<Item, 'Unit'>): Measure => ({
  unit: Unit,
  size: 1,
  places: 4,
})

export const countText = (count: number, item: Pick<Item, 'Unit'>) =>
  quantityText(count, measureOf(item))

export const itemFacts = (item: Omit<Item, 'ItemID' | 'ItemSource'>) => ({
  类型: item.ItemType,
  品牌: item.ItemBrand,
  规格: packageText(item),
})

/** Identifies an item. The ids of materials and goods may be the same. */
export const itemKey = ({ ItemSource, ItemID }: { ItemSource: ItemSource; ItemID: string }) =>
  `${ItemSource} ${ItemID}`

/** Pairs newly read items with their previous lines. Several lines may have the same item. */
export function pairWithPrevious<Now extends Item, Line extends Item>(
  now: Now[],
  before: Line[],
): [Now, Line | undefined][] {
  const left = [...before]
  return now.map((item) => {
    const position = left.findIndex((line) => itemKey(line) === itemKey(item))
    return [item, position < 0 ? undefined : left.splice(position, 1)[0]]
  })
}

const isGoods = ({ ItemSource }: Item) => ItemSource === 'ProductItem'

/** Water comes from the tap, so that no batch gives it or takes it back. */
export const hasBatches = ({ ItemSource }: { ItemSource: ItemSource }) =>
  ItemSource !== 'CustomItem'

/** Asks from which batches a plan takes an item. */
export const askSourceBatches = (item: Item, wanted: number, preset?: Share[]) =>
  askShares({
    name: item.ItemName,
    movement: '领料',
    measure: measureOf(item),
    wanted,
    preset,
    load: () =>
      isGoods(item)
        ? goodsBatches({ ProductPackageID: item.ItemID }, '领料')
        : materialBatches(item, '领料', { measureOf }),
  })

/** Asks which of the batches that gave an item get it back. */
export const askReturnBatches = (item: Item, plan: string, wanted: number, preset?: Share[]) =>
  askShares({
    name: item.ItemName,
    movement: '归还',
    measure: measureOf(item),
    wanted,
    preset,
    load: () =>
      isGoods(item) ? pickedGoods(item.ItemID, plan) : pickedMaterials(item.ItemID, plan),
  })

/** Converts batches to the form in which pickings send them. Empty if the servers choose the batches. */
export const sharesText = (item: Item, shares?: Share[]) =>
  (isGoods(item) ? goodsShares(shares) : materialShares(shares)) ?? ''
