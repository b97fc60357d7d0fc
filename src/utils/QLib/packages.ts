import type { ProductPackage } from '@/records/catalogue'
import type { StorageItemPackage } from '@/records/supply'
import { $c } from '../amounts/exact'
import type { Measure } from '../amounts/quantity'
import { FomatFloat, UnitTransform } from './numbers'

/** Older records only have `PackageID`. */
export const packageIdOf = ({
  ProductPackageID,
  PackageID,
}: Pick<ProductPackage, 'ProductPackageID' | 'PackageID'>) => ProductPackageID || PackageID

/** Formats a package size, such as "2级 1箱:10袋(500g) 计量:5kg". */
export function ProductPackageName({
  PackageLevel,
  PackageRatio,
  Weight,
  WeightUnit,
  PackageWeight,
}: Pick<
  ProductPackage,
  'PackageLevel' | 'PackageRatio' | 'Weight' | 'WeightUnit' | 'PackageWeight'
>): string {
  const name = `${PackageLevel} ${PackageRatio}(${Weight}${WeightUnit})`
  return PackageLevel === '1级' ? name : `${name} 计量:${UnitTransform(PackageWeight, WeightUnit)}`
}

/** Returns the levels of a package such as 1箱:10盒:20袋, largest first. */
export function levelsOf(ratio: string): Measure[] {
  const levels: Measure[] = []
  let size = $c(1)
  for (const part of ratio.split(':').reverse()) {
    levels.unshift({ unit: part.replace(/[\d.]/g, ''), size: size.value })
    size = size.multiply(Number.parseFloat(part) || 1)
  }
  return levels
}

/** Shortens the name of a package to a form such as "500g*10/箱". */
export function shortPackageName(name: string): string {
  const [, content = '', total] = name.split(' ')
  const [, ratio, weight] = /^(.*)\((.*)\)/.exec(content) ?? []
  if (!ratio) return name
  const [largest] = levelsOf(ratio)
  const [unit] = /[\u4e00-\u9fa5]/.exec(largest.unit) ?? []
  return weight + (total ? `*${largest.size}` : '') + (unit ? `/${unit}` : '')
}

/** Servers round: two of three bags are 0.6666 boxes, which weigh a little less than two bags. */
const LOST_BY_ROUNDING = 0.001

/** Splits an amount, in the package's weight unit, into whole packages of each level, largest first. */
export function ConvertWeightToLevelPackage(
  name: string | null | undefined,
  amount: number,
  fallback: string | number,
): string {
  let rest = $c(amount)
  const counts: string[] = []
  for (const { level, unit, weight, size } of readLevels(name)) {
    // A large package that lacks half of its smallest unit isn't complete.
    const tolerance = Math.min(LOST_BY_ROUNDING, 0.5 / size)
    const count = Math.floor(rest.divide(weight).value + tolerance)
    if (count <= 0) continue
    counts.push(`${level}级${count}${unit}`)
    rest = rest.subtract(weight.multiply(count))
  }
  return `[${counts.join(',') || fallback}]`
}

/**
 * Parses the levels in a package's name, top first. Empty if there is only one, or it can't be read. Units are
 * shortened to their Chinese characters: PET瓶 to 瓶.
 */
function readLevels(name?: string | null) {
  const [, content, total] = name?.split(' ') ?? []
  const [, ratio, weight] = /^(.*:.*)\(([\d.]+)/.exec(content) ?? []
  const isReadable = ratio?.split(':').every((part) => /^[\d.]*[1-9].*[\u4e00-\u9fa5]/.test(part))
  if (!total || !isReadable || !Number(weight)) return []
  return levelsOf(ratio).map(({ unit, size }, index, { length }) => ({
    level: length - index,
    unit: unit.replace(/[^\u4e00-\u9fa5]/g, ''),
    size,
    weight: $c(weight).multiply(size),
  }))
}

/** Returns how many smallest units a package contains, by its name; 1 if that can't be read. */
export const unitsByName = (name?: string) => readLevels(name)[0]?.size ?? 1

/**
 * Returns the largest package of a material, with its `size` in smallest units. Falls back to the smallest
 * unit if the size was never stored.
 */
export function largestPackage(item: StorageItemPackage) {
  const { StorageItemLevel: level, Level2To1Count, Level3To2Count } = item
  const smallest = { level: 1, unit: item.Unit, size: 1 }
  const larger = [
    smallest,
    smallest,
    { level, unit: item.Level2Unit, size: Level2To1Count },
    { level, unit: item.Level3Unit, size: $c(Level3To2Count).multiply(Level2To1Count).value },
  ][level]
  return larger && (larger.size > 0 ? larger : smallest)
}

export function StorageItemPackageName(item: StorageItemPackage): string {
  const { Weight, WeightUnit, Unit } = item
  const largest = largestPackage(item)
  if (!largest) return ''
  const { level } = largest
  // Cartons and labels are counted, not weighed.
  const isWeighed = Number(Weight) > 0
  if (level < 2) return isWeighed ? `${Weight}${WeightUnit}/${Unit}` : Unit
  const middle = level === 3 ? `${item.Level3To2Count}${item.Level2Unit}:` : ''
  const ratio = `1${largest.unit}:${middle}${item.Level2To1Count}${Unit}`
  if (!isWeighed) return `${level}级 ${ratio}`
  const total = UnitTransform(largest.size * Weight, WeightUnit)
  return `${level}级 ${ratio}(${Weight}${WeightUnit}) 计量\u00a0${total}`
}

/** Returns the unit of a material's largest package. */
export const StorageItemPackageUnit = (item: StorageItemPackage) => largestPackage(item)?.unit

type Count = number | string | null | undefined

/** Converts a count of smallest units to largest packages. */
export function StorageItemPackageCount(count: Count, item: StorageItemPackage) {
  const largest = largestPackage(item)
  return largest && FomatFloat($c(count).divide(largest.size).value)
}

/** Whether a count is less than 0.01 of its largest package: one of 200 bags would look like two. */
export function isTooSmallForPackages(count: Count, item: StorageItemPackage) {
  const units = Math.abs(Number(count))
  return units > 0 && units < (largestPackage(item)?.size ?? 0) / 100
}

/**
 * Like `StorageItemPackageCount`, with the unit. Materials without packages keep all their decimals, and
 * counts too small to show in largest packages are given in smallest units.
 */
export function StorageItemPackageCountUnit(count: Count, item: StorageItemPackage) {
  const largest = largestPackage(item)
  if (!largest) return
  return largest.level > 1 && !isTooSmallForPackages(count, item)
    ? `${StorageItemPackageCount(count, item)} ${largest.unit}`
    : `${$c(count)} ${item.Unit}`
}

/** Converts a count of largest packages to smallest units. */
export function StorageItemPackageMinCount(count: Count, item: StorageItemPackage) {
  const largest = largestPackage(item)
  if (!largest) return
  const smallest = $c(count).multiply(largest.size).value
  return largest.level < 2 ? smallest : FomatFloat(smallest)
}

/** Returns the price of `count` largest packages; `price` is that of one smallest unit. */
export function StorageItemPackageAmount(count: Count, price: Count, item: StorageItemPackage) {
  const largest = largestPackage(item)
  return largest && FomatFloat($c(count).multiply(largest.size).multiply(price).value)
}
