import type { StoredMaterial } from '../../src/records/materialStock'
import type { StoredPackage } from '../../src/records/productStock'
import type { Picking } from '../../src/records/stock'
import type { StorageItem } from '../../src/records/supply'
import { $c } from '../../src/utils/exact'
import { ProductPackageName } from '../../src/utils/QLib/packages'
import { materials } from '../company/materials'
import { sizeOf, unitsIn } from '../company/products'
import { saleValue } from '../company/trade'
import { Refusal } from '../handlers'
import type { World } from '../world'

/** What lies in stock, as screens see it. */
export interface Wares<Shown> {
  ItemSource: Picking['ItemSource']
  show: (world: World, ItemID: string) => Shown
  /** How many smallest units are in what screens count. */
  size: (world: World, ItemID: string) => number
}

/** A package specification as stock lists show it. */
export function packed(world: World, id: string): StoredPackage {
  const { size, product } = sizeOf(world, id)
  return {
    ProductID: product.ProductID,
    ProductPackageID: id,
    Name: product.Name,
    Type: product.Type,
    Brand: product.Brand || '-',
    ProductPackageName: ProductPackageName(size),
    PackageUnit: size.PackageUnit,
    PackageWeight: size.PackageWeight,
    LiteWeightUnit: size.WeightUnit,
  }
}

/** What one package usually sells for. */
export function usualPrice(world: World, ProductPackageID: string) {
  const { Type, PackageWeight, LiteWeightUnit } = packed(world, ProductPackageID)
  return saleValue(Type, PackageWeight, LiteWeightUnit)
}

/** Counts of smallest units in packages: goods are counted so wherever they are shown. */
export const inPackages = (world: World, ProductPackageID: string, units: number) =>
  $c(units).divide(unitsIn(world, ProductPackageID)).value

export function materialOf(world: World, id: string): StorageItem {
  const material = materials(world).find(({ ItemID }) => ItemID === id)
  if (!material) throw new Refusal(-1, '物料不存在')
  return material
}

/** What lists show of a material itself. */
export function measured(world: World, id: string): StoredMaterial {
  const { ItemID, ItemName, ItemType, ItemBrand, StorageItemLevel, ...rest } = materialOf(world, id)
  const { Unit, Weight, WeightUnit, Level2Unit, Level2To1Count, Level3Unit, Level3To2Count } = rest
  return {
    ItemID,
    ItemName,
    ItemType,
    ItemBrand,
    StorageItemLevel,
    Unit,
    Weight,
    WeightUnit,
    Level2Unit,
    Level2To1Count,
    Level3Unit,
    Level3To2Count,
  }
}

/** Screens count them in packages. */
export const goods: Wares<StoredPackage> = {
  ItemSource: 'ProductItem',
  show: packed,
  size: unitsIn,
}

/** Screens count them in smallest units. */
export const material: Wares<StoredMaterial> = {
  ItemSource: 'StorageItem',
  show: measured,
  size: () => 1,
}

const water = {
  ItemName: '一级饮用水',
  ItemType: '水',
  ItemBrand: '水厂',
  Specification: '',
  Unit: '升',
  Weight: 1,
  WeightUnit: 'L',
  size: 1,
}

export const waresOf = (ItemSource: Picking['ItemSource']): Wares<unknown> =>
  ItemSource === 'ProductItem' ? goods : material

/** What a refusal calls a batch: several items may share its number. */
export const batchText = (
  world: World,
  line: Pick<Picking, 'ItemSource' | 'ItemID'> & { BatchNo: string },
) => `【${asItem(world, line).ItemName}】批次 ${line.BatchNo}`

/** What is used, in the words that goods and materials share. */
export function asItem(
  world: World,
  { ItemSource, ItemID }: Pick<Picking, 'ItemSource' | 'ItemID'>,
) {
  if (ItemSource === 'CustomItem') return water
  if (ItemSource === 'StorageItem')
    return { ...measured(world, ItemID), Specification: '', size: 1 }
  const item = packed(world, ItemID)
  return {
    ItemName: item.Name,
    ItemType: item.Type,
    ItemBrand: item.Brand,
    Specification: item.ProductPackageName,
    Unit: item.PackageUnit,
    Weight: item.PackageWeight,
    WeightUnit: item.LiteWeightUnit,
    size: unitsIn(world, ItemID),
  }
}
