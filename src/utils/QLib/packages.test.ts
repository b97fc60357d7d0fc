import { expect, test } from 'vitest'
import {
  ConvertWeightToLevelPackage,
  ProductPackageName,
  StorageItemPackageAmount,
  StorageItemPackageCount,
  StorageItemPackageCountUnit,
  StorageItemPackageMinCount,
  StorageItemPackageName,
  StorageItemPackageUnit,
  shortPackageName,
} from './packages'

const box = '3级 1箱:10盒:20袋(500g) 计量:100kg'

test('names a product package', () => {
  const bag = { Weight: 500, WeightUnit: 'g' }
  expect(
    ProductPackageName({
      ...bag,
      PackageLevel: '3级',
      PackageRatio: '1箱:10盒:20袋',
      PackageWeight: 100_000,
    }),
  ).toBe(box)
  expect(
    ProductPackageName({ ...bag, PackageLevel: '1级', PackageRatio: '1袋', PackageWeight: 500 }),
  ).toBe('1级 1袋(500g)')
})

test.each([
  ['2级 1箱:10袋(500g) 计量:5kg', '500g*10/箱'],
  ['3级 1件:4箱:6袋(250g) 计量:6kg', '250g*24/件'],
  ['2级 1KG:0.1袋:3袋(250g) 计量:75g', '250g*0.3'],
  ['1级 1袋(500g)', '500g/袋'],
  ['散装', '散装'],
  ['散装 10袋', '散装 10袋'],
])('shortens %s', (name, short) => expect(shortPackageName(name)).toBe(short))

test.each([
  [box, 250_000, '[3级2箱,2级5盒]'],
  [box, 12_000, '[2级1盒,1级4袋]'],
  [box, 499, '[无]'],
  [box, 0, '[无]'],
  ['2级 1箱:3袋(0.1kg) 计量:0.3kg', 0.5, '[2级1箱,1级2袋]'],
  ['2级 1箱:12PET瓶(500ml) 计量:6l', 15_000, '[2级2箱,1级6瓶]'],
  ['1级 1袋(500g)', 5000, '[无]'],
  ['2级 1box:3袋(1kg) 计量:3kg', 9, '[无]'],
  ['2级 1箱:0袋(1kg) 计量:0kg', 9, '[无]'],
  [box, 999.9, '[1级2袋]'],
  ['2级 1箱:2000袋(1g) 计量:2kg', 3999, '[2级1箱,1级1999袋]'],
  [null, 9, '[无]'],
])('spreads over %s an amount of %d', (name, amount, text) => {
  expect(ConvertWeightToLevelPackage(name, amount, '无')).toBe(text)
})

const flour = {
  StorageItemLevel: 1,
  Weight: 2.5,
  WeightUnit: 'kg',
  Unit: '袋',
  Level2Unit: '箱',
  Level2To1Count: 10,
  Level3Unit: '托',
  Level3To2Count: 50,
}

test.each([
  [0, '2.5kg/袋', '袋', 7.13, '7.125 袋', 7.125, 0.86],
  [1, '2.5kg/袋', '袋', 7.13, '7.125 袋', 7.125, 0.86],
  [2, '2级 1箱:10袋(2.5kg) 计量\u00a025kg', '箱', 0.71, '0.71 箱', 71.25, 8.55],
  [3, '3级 1托:50箱:10袋(2.5kg) 计量\u00a01.25t', '托', 0.01, '0.01 托', 3562.5, 427.5],
  [4, '', undefined, undefined, undefined, undefined, undefined],
])('counts a material of level %d', (StorageItemLevel, name, unit, count, text, min, price) => {
  const item = { ...flour, StorageItemLevel }
  expect(StorageItemPackageName(item)).toBe(name)
  expect(StorageItemPackageUnit(item)).toBe(unit)
  expect(StorageItemPackageCount(7.125, item)).toBe(count)
  expect(StorageItemPackageCountUnit('7.125', item)).toBe(text)
  expect(StorageItemPackageMinCount('7.125', item)).toBe(min)
  expect(StorageItemPackageAmount(7.125, 0.12, item)).toBe(price)
})

test('a small part of a large package is shown in small units, but 0 in large ones', () => {
  const item = { ...flour, StorageItemLevel: 3 }
  expect(StorageItemPackageCountUnit(0.24, item)).toBe('0.24 袋')
  expect(StorageItemPackageCountUnit(-3, item)).toBe('-3 袋')
  expect(StorageItemPackageCountUnit(0, item)).toBe('0 托')
})

test('a package size without contents is ignored', () => {
  const item = { ...flour, StorageItemLevel: 3, Level3To2Count: 0 }
  expect(StorageItemPackageName(item)).toBe('2.5kg/袋')
  expect(StorageItemPackageCountUnit(7.125, item)).toBe('7.125 袋')
  expect(StorageItemPackageMinCount(7.125, item)).toBe(7.125)
})

test('a missing count is 0', () => {
  expect(StorageItemPackageCountUnit(undefined, flour)).toBe('0 袋')
  expect(StorageItemPackageMinCount('', flour)).toBe(0)
})
