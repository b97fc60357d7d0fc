import type { Picking } from '../../src/records/stock'
import { $c } from '../../src/utils/exact'
import type { Plan } from '../company/plans'
import { productPackages, products } from '../company/products'
import { formulas, produceMaterials, workmanships } from '../company/workmanships'
import type { World } from '../world'

export interface Need extends Pick<Picking, 'ItemSource' | 'ItemID' | 'Action'> {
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
export function needsOf(world: World, plan: Plan): Need[] {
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
