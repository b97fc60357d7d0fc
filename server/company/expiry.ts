/*
 * Derives the lists of expiring and expired goods from the orders. Stock weights become small
 * package counts, and an item's position decides which list it enters, so the same orders give the
 * same selection.
 */
import dayjs from 'dayjs'
import { ProductPackageName } from '../../src/utils/QLib/packages'
import type { World } from '../world'
import { productPackages, products } from './products'
import { materialStock, type Order, productStock } from './trade'

const BAGS_A_TONNE = 40
/** How much of the stock is old. */
const OLD_SHARE = 0.02

const inDays = (days: number) => dayjs().add(days, 'day').format('YYYY-MM-DD 00:00:00')

/**
 * A stock weight of 10 gives 10 × 0.02 × 40 = 8 bags. Rounding up leaves at least one bag of
 * anything in stock.
 */
const oldMaterials = (all: Order[]) =>
  materialStock(all).map(([ItemName, weight]) => ({
    ItemName,
    SurplusCount: Math.ceil(weight * OLD_SHARE * BAGS_A_TONNE),
    Unit: '袋',
  }))

const oldProducts = (all: Order[], world: World) =>
  productStock(all).map(([Name, weight]) => {
    const { PackageUnit, ProductPackageName } = largestPackage(Name, world)
    return { Name, ProductPackageName, PackageUnit, SurplusCount: Math.ceil(weight * 3) }
  })

/** The package in which a product lies in stock. */
export function largestPackage(name: string, world: World) {
  const product = products(world).find(({ Name }) => Name === name)
  const sizes = productPackages(world).filter(({ ProductID }) => ProductID === product?.ProductID)
  // Relies on the sizes of a product being listed from smallest to largest. An unknown name finds
  // no sizes, and reading the unit then throws.
  const largest = sizes[sizes.length - 1]
  return { PackageUnit: largest.PackageUnit, ProductPackageName: ProductPackageName(largest) }
}

/**
 * The second index counts after filtering: materials 0, 3 and 6 expire in 3, 7 and 11 days.
 */
export const expiringMaterials = (all: Order[]) =>
  oldMaterials(all)
    .filter((_, index) => index % 3 === 0)
    .map((item, index) => ({ ...item, MinDate: inDays(3 + index * 4) }))

export const expiredMaterials = (all: Order[]) =>
  oldMaterials(all).filter((_, index) => index % 5 === 1)

export const expiringProducts = (all: Order[], world: World) =>
  oldProducts(all, world)
    .filter((_, index) => index % 3 === 2)
    .map((item, index) => ({ ...item, MinDate: inDays(4 + index * 5) }))

/**
 * Takes positions 0, 6, 12 and so on, which never overlap with the expiring products at 2, 5, 8.
 */
export const expiredProducts = (all: Order[], world: World) =>
  oldProducts(all, world).filter((_, index) => index % 6 === 0)
