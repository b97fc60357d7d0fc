import type { StoredMaterial } from '../../src/records/materialStock'
import type { StoredPackage } from '../../src/records/productStock'
import type { Picking } from '../../src/records/stock'
import type { StorageItem } from '../../src/records/supply'
import { $c } from '../../src/utils/amounts/exact'
import type { Measure } from '../../src/utils/amounts/quantity'
import { ProductPackageName } from '../../src/utils/QLib/packages'
import { materials } from '../company/materials'
import { measureIn, packageWithProduct, unitsIn } from '../company/products'
import { saleValue } from '../company/trade'
import { Refusal } from '../handlers'
import type { World } from '../world'

/** How screens show a kind of stock. */
export interface ItemKind<Shown> {
  ItemSource: Picking['ItemSource']
  show: (world: World, ItemID: string) => Shown
  /** Returns the unit that screens count in. */
  measure: (world: World, ItemID: string) => Pick<Measure, 'size' | 'smallUnit'>
}

/** Returns a package size as shown in stock lists. */
export function packageInfo(world: World, id: string): StoredPackage {
  const { size, product } = packageWithProduct(world, id)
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

export function usualPrice(world: World, ProductPackageID: string) {
  const { Type, PackageWeight, LiteWeightUnit } = packageInfo(world, ProductPackageID)
  return saleValue(Type, PackageWeight, LiteWeightUnit)
}

/** Converts smallest units to packages, in which goods are always shown. */
export const inPackages = (world: World, ProductPackageID: string, units: number) =>
  $c(units).divide(unitsIn(world, ProductPackageID)).value

export function materialOf(world: World, id: string): StorageItem {
  const material = materials(world).find(({ ItemID }) => ItemID === id)
  if (!material) throw new Refusal(-1, '物料不存在')
  return material
}

/** Returns a material as shown in lists, without its stock. */
export function materialInfo(world: World, id: string): StoredMaterial {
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

/** Goods, which screens count in packages. */
export const goods: ItemKind<StoredPackage> = {
  ItemSource: 'ProductItem',
  show: packageInfo,
  measure: measureIn,
}

/** Materials, which screens count in smallest units. */
export const material: ItemKind<StoredMaterial> = {
  ItemSource: 'StorageItem',
  show: materialInfo,
  measure: () => ({ size: 1 }),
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

export const itemKindOf = (ItemSource: Picking['ItemSource']): ItemKind<unknown> =>
  ItemSource === 'ProductItem' ? goods : material

/** Describes a batch in messages. Includes the item, as several may share a batch number. */
export const batchText = (
  world: World,
  line: Pick<Picking, 'ItemSource' | 'ItemID'> & { BatchNo: string },
) => `【${itemInfo(world, line).ItemName}】批次 ${line.BatchNo}`

/** Returns goods, a material or water with the same set of fields. */
export function itemInfo(
  world: World,
  { ItemSource, ItemID }: Pick<Picking, 'ItemSource' | 'ItemID'>,
) {
  if (ItemSource === 'CustomItem') return water
  if (ItemSource === 'StorageItem')
    return { ...materialInfo(world, ItemID), Specification: '', size: 1 }
  const item = packageInfo(world, ItemID)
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
