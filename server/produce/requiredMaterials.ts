import type { Product, ProductPackage } from '../../src/records/catalogue'
import type { Picking } from '../../src/records/stock'
import { $c, sumOf } from '../../src/utils/amounts/exact'
import { lastPrices } from '../company/materials'
import type { Plan } from '../company/plans'
import { productPackages, products, unitsIn } from '../company/products'
import { saleValue } from '../company/trade'
import { formulas, produceMaterials, workmanships } from '../company/workmanships'
import type { World } from '../world'

type Size = Pick<ProductPackage, 'ProductID' | 'ProductPackageID' | 'PackageWeight' | 'WeightUnit'>

export interface RequiredMaterial extends Pick<Picking, 'ItemSource' | 'ItemID' | 'Action'> {
  count: number
}

const kilograms: Record<string, number> = { g: 0.001, ml: 0.001, t: 1000 }

/** Returns the recipe of a plan's product, with the materials of its steps and its bill of materials. */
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

/** Returns the packing material of packages and of everything in them. */
function packaging(world: World, ProductPackageID: string, count: number): RequiredMaterial[] {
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

/** Returns the materials for packages: the bill of materials for their weight, and the packing material. */
export function materialsFor(world: World, size: Size, count: number): RequiredMaterial[] {
  const { recipe, fed, bill } = recipeOf(world, size)
  const weight = $c(count)
    .multiply(size.PackageWeight)
    .multiply(kilograms[size.WeightUnit.toLowerCase()] ?? 1)
  const billed = bill.map(({ ItemID, UseCount }): RequiredMaterial => {
    const item = fed.find((other) => other.ItemID === ItemID)
    const count = weight.multiply(UseCount).divide(recipe?.ModelWeight || 1).value
    return { ...sourceOf(item), ItemID, count }
  })
  return together([...billed, ...packaging(world, size.ProductPackageID, count)])
}

/** Like `materialsFor`, for a plan. Adds materials that the bill lacks, for one feeding. */
export function requiredMaterialsOf(world: World, plan: Plan): RequiredMaterial[] {
  const { fed, bill } = recipeOf(world, plan)
  const others = fed
    .filter(({ ItemID }) => !bill.some((line) => line.ItemID === ItemID))
    .map(
      (item): RequiredMaterial => ({
        ...sourceOf(item),
        ItemID: item.ItemID,
        count: item.FormulaCount,
      }),
    )
  return together([...materialsFor(world, plan, plan.PlanWeight), ...others])
}

function together(all: RequiredMaterial[]) {
  const needs = new Map<string, RequiredMaterial>()
  for (const need of all) {
    const count = $c(needs.get(need.ItemID)?.count).add(need.count).value
    needs.set(need.ItemID, { ...need, count })
  }
  return [...needs.values()]
}

/** Cost of work and energy, as a share of the selling price. */
const WORK_SHARE = 0.12

/** Returns the production cost of a smallest unit, based on the latest prices of its materials. */
export function makingCost(world: World, size: ProductPackage, { Type }: Pick<Product, 'Type'>) {
  const costs = materialsFor(world, size, 1).map(({ ItemID, count }) =>
    $c(lastPrices(world)[ItemID]).multiply(count),
  )
  const work = saleValue(Type, size.Weight, size.WeightUnit) * WORK_SHARE
  return sumOf(costs).divide(unitsIn(world, size.ProductPackageID)).add(work).toCents().value
}

const sourceOf = (item?: { ItemSource: string; Action: string }) => ({
  ItemSource: (item?.ItemSource ?? 'StorageItem') as Picking['ItemSource'],
  Action: item?.Action ?? '',
})
