import { allocate, type Share } from '@/features/stock/allocation'
import { goodsBatches, goodsShares, pickedGoods } from '@/features/stock/goods'
import { materialBatches, materialShares, pickedMaterials } from '@/features/stock/materials'
import { packageText } from '@/features/workmanship/steps'
import type { Picking } from '@/records/stock'
import type { ItemSource } from '@/records/workmanship'
import { shownCount } from '@/utils/QLib/numbers'
import type { Measure } from '@/utils/quantity'

/** Goods or material that a plan uses. It is counted in `Unit`: materials in their smallest, goods in packages. */
type Item = Pick<
  Picking,
  'ItemSource' | 'ItemID' | 'ItemName' | 'ItemType' | 'ItemBrand' | 'Unit' | 'Weight' | 'WeightUnit'
>

export const measureOf = ({ Unit }: Pick<Item, 'Unit'>): Measure => ({ unit: Unit, size: 1 })

/** What there is of an item, with as many places as `weighedItem`: a recipe may take a hundredth of a bag. */
export const countText = (count: number, { Unit }: Pick<Item, 'Unit'>) =>
  `${shownCount(count, 4)}${Unit}`

/** What tells an item from others. */
export const itemFacts = (item: Omit<Item, 'ItemID' | 'ItemSource'>) => ({
  类型: item.ItemType,
  品牌: item.ItemBrand,
  规格: packageText(item),
})

/** Tells items apart: materials and packages of goods are numbered each by themselves. */
export const itemKey = ({ ItemSource, ItemID }: { ItemSource: ItemSource; ItemID: string }) =>
  `${ItemSource} ${ItemID}`

/** What is read now, each with its line from before. Several may be of one item: each line answers for one. */
export function matched<Now extends Item, Line extends Item>(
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

/** Water comes from the tap: no batch gives it, and none takes it back. */
export const hasBatches = ({ ItemSource }: { ItemSource: ItemSource }) =>
  ItemSource !== 'CustomItem'

/** Lets the user say which batches give a plan what it takes. */
export const takeFromBatches = (item: Item, wanted: number, preset?: Share[]) =>
  allocate({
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

/** Lets the user say which of the batches that gave something get it back. */
export const giveBackToBatches = (item: Item, plan: string, wanted: number, preset?: Share[]) =>
  allocate({
    name: item.ItemName,
    movement: '归还',
    measure: measureOf(item),
    wanted,
    preset,
    load: () =>
      isGoods(item) ? pickedGoods(item.ItemID, plan) : pickedMaterials(item.ItemID, plan),
  })

/** As a picking sends them; empty when the servers choose the batches. */
export const sharesText = (item: Item, shares?: Share[]) =>
  (isGoods(item) ? goodsShares(shares) : materialShares(shares)) ?? ''
