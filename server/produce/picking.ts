import type { PickingLine } from '../../src/records/produce'
import type { Picking } from '../../src/records/stock'
import { $c } from '../../src/utils/exact'
import { now } from '../clock'
import type { Plan } from '../company/plans'
import { productPackages, products } from '../company/products'
import { formulas, produceMaterials, workmanships } from '../company/workmanships'
import { type Handlers, Refusal, type Signed } from '../handlers'
import { sums } from '../stock'
import { ownStock, pickedFromOwn, readLine } from '../stock/bills'
import { type Pickable, pick } from '../stock/pickings'
import { isUsable } from '../stock/usable'
import { asItem, waresOf } from '../stock/wares'
import type { World } from '../world'
import { finishStep, ownPlan } from './plans'

interface Need extends Pick<Picking, 'ItemSource' | 'ItemID' | 'Action'> {
  count: number
}

const kilograms: Record<string, number> = { g: 0.001, ml: 0.001, t: 1000 }

/** The recipe of a plan's product: what its steps feed, and the bill of materials. */
export function recipeOf(world: World, { ProductID }: Pick<Plan, 'ProductID'>) {
  const product = products(world).find((other) => other.ProductID === ProductID)
  const recipe = workmanships(world).find((one) => one.WorkmanshipID === product?.WorkmanshipID)
  const isOwn = (one: { WorkmanshipID: string }) => one.WorkmanshipID === recipe?.WorkmanshipID
  return {
    recipe,
    fed: formulas(world).filter((item) => isOwn(item) && item.ItemSource !== 'Control'),
    bill: produceMaterials(world).filter(isOwn),
  }
}

/** Consumables of a package and of all that it holds. */
function packaging(world: World, ProductPackageID: string, count: number): Need[] {
  const size = productPackages(world).find((one) => one.ProductPackageID === ProductPackageID)
  if (!size) return []
  const own: { ItemID: string; Count: number }[] = JSON.parse(size.MaterialsJson || '[]')
  return [
    ...own.map(({ ItemID, Count }) => ({
      ItemSource: 'StorageItem' as const,
      ItemID,
      Action: '包装',
      count: count * Count,
    })),
    ...packaging(world, size.ParentPackageID, count * size.ParentCount),
  ]
}

/** The bill of materials for the planned weight, what the bill lacks for one feeding, and the packaging. */
function needsOf(world: World, plan: Plan): Need[] {
  const { recipe, fed, bill } = recipeOf(world, plan)
  const weight = $c(plan.PlanWeight)
    .multiply(plan.PackageWeight)
    .multiply(kilograms[plan.WeightUnit.toLowerCase()] ?? 1)
  const billed = bill.map(({ ItemID, UseCount }): Need => {
    const item = fed.find((other) => other.ItemID === ItemID)
    const count = weight.multiply(UseCount).divide(recipe?.ModelWeight || 1).value
    return { ...sourceOf(item), ItemID, count }
  })
  const others = fed
    .filter(({ ItemID }) => !bill.some((line) => line.ItemID === ItemID))
    .map((item): Need => ({ ...sourceOf(item), ItemID: item.ItemID, count: item.FormulaCount }))
  const needs = new Map<string, Need>()
  for (const need of [
    ...billed,
    ...others,
    ...packaging(world, plan.ProductPackageID, plan.PlanWeight),
  ]) {
    const count = $c(needs.get(need.ItemID)?.count).add(need.count).value
    needs.set(need.ItemID, { ...need, count })
  }
  return [...needs.values()]
}

const sourceOf = (item?: { ItemSource: string; Action: string }) => ({
  ItemSource: (item?.ItemSource ?? 'StorageItem') as Picking['ItemSource'],
  Action: item?.Action ?? '',
})

function lineOf(visit: Signed, { count, ...need }: Need): PickingLine {
  const { size, Specification, ...item } = asItem(visit.world, need)
  const there = sums(ownStock(visit, need.ItemID).filter(isUsable(visit.world))).SurplusCount
  return {
    ...item,
    ItemSource: need.ItemSource,
    ItemID: need.ItemID,
    SurplusCount: $c(there).divide(size).value,
    PickingCount: count,
    Remark: '',
  }
}

export const planPicking: Handlers = {
  '/api/produce/CheckPicking': ({ ProducePlanID }, visit) =>
    needsOf(visit.world, ownPlan(visit, ProducePlanID)).map((need) => lineOf(visit, need)),
  '/api/produce/ProducePlanPicking': (lines, visit) => {
    const { world } = visit
    if (!lines.length) throw new Refusal(-1, '没有领料项目')
    const plan = ownPlan(visit, lines[0].ProducePlanID)
    const actions = new Map(needsOf(world, plan).map(({ ItemID, Action }) => [ItemID, Action]))
    return finishStep(visit, plan, '领料', {}, () => {
      const items = lines.flatMap((line): Pickable[] => {
        const { ItemSource, ItemID, PickingCount, DeductionModel } = line
        const wares = waresOf(ItemSource)
        const read = readLine(world, wares, ItemID, PickingCount, line)
        if (read.count < 0) throw new Refusal(-1, `【${line.ItemName}】领料数量不能小于0`)
        if (read.count === 0) return []
        const [{ shares }] =
          ItemSource === 'CustomItem'
            ? [{ shares: [] }]
            : pickedFromOwn(visit, wares, [read], DeductionModel)
        return [
          {
            ItemSource,
            ItemID,
            shares,
            count: read.count,
            Remark: line.Remark,
            PickingType: '生产领料',
            PickingTime: now(),
            ProducePlanID: plan.ProducePlanID,
            Action: actions.get(ItemID),
          },
        ]
      })
      if (items.length) pick(visit, items)
    })
  },
}
