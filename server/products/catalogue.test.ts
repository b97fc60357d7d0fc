import { expect, test } from 'vitest'
import type { Request } from '../../src/records'
import { ProductPackageName } from '../../src/utils/QLib/packages'
import { testServers } from '../testing/testServers'

const ORDER = '/api/Product/CreateProductDemandBill'
const post = testServers().on('phone')

function newProduct(Name: string) {
  post('/api/product/CreateProduct', { Name })
  return post('/api/Product/Products', {}).ArrayData[0]
}

test('a package is derived from its contents, and again when these change', () => {
  const { ProductID, Adminer, ProductNum } = newProduct('芝麻脆片')
  expect(Adminer).not.toBe('')
  const sizes = () => post('/api/Product/ProductPackages', { ProductID })
  const add = (PackageLevel: '1级' | '2级' | '3级', PackageUnit: string, ParentCount = 0) =>
    post('/api/Product/CreateProductPackage', {
      ProductID,
      PackageLevel,
      PackageUnit,
      ParentCount,
      ParentPackageID: sizes().pop()?.ProductPackageID ?? '',
      ...(ParentCount ? {} : { Weight: 250, WeightUnit: 'g' }),
    })
  add('1级', '袋')
  add('2级', '盒', 10)
  add('3级', '箱', 6)
  const name = () => ProductPackageName(sizes()[2])
  expect(name()).toBe('3级 1箱:6盒:10袋(250g) 计量:15kg')

  const [bag, box] = sizes()
  post('/api/Product/ModifyProductPackage', { ...bag, Weight: 300 })
  expect(name()).toBe('3级 1箱:6盒:10袋(300g) 计量:18kg')
  expect(() => post('/api/product/DelProductPackage', box)).toThrow('更大的包装')

  post('/api/product/DelProduct', { ProductID })
  expect(newProduct('芝麻薄片').ProductNum).toBeGreaterThan(ProductNum)
})

test('a package that has been in stock keeps its contents', () => {
  const [, box] = post('/api/Product/ProductPackages', { ProductID: 'P1001' })
  const modify = (sent: object) => post('/api/Product/ModifyProductPackage', { ...box, ...sent })
  expect(() => modify({ ParentCount: 4 })).toThrow('库存记录')
  modify({ Remark: '防潮' })
  // Empty fields come back as null, as they were sent.
  const [bag] = post('/api/Product/ProductPackages', { ProductID: 'P1001' })
  const sent = { ...bag, ParentPackageID: null as unknown as string, PackageSize: '12cm' }
  expect(post('/api/Product/ModifyProductPackage', sent)).toBeNull()
})

test('a package that was ordered stays in the catalogue', () => {
  const { ProductID } = newProduct('芝麻糕')
  const size = {
    ProductID,
    PackageLevel: '1级' as const,
    PackageUnit: '袋',
    Weight: 250,
    WeightUnit: 'g',
  }
  post('/api/Product/CreateProductPackage', { ...size, ParentCount: 0, ParentPackageID: '' })
  const [bag] = post('/api/Product/ProductPackages', { ProductID })
  const Items = [{ ProductPackageID: bag.ProductPackageID, DemandCount: 2, Price: 9 }]
  const order = { Bill: { SalerID: 8001, CreateTime: '2026-01-05' }, Items }
  post(ORDER, order as unknown as Request<typeof ORDER>)
  expect(() => post('/api/product/DelProductPackage', bag)).toThrow('单据')
})

test("a record that is sent back whole doesn't change the fields that the servers own", () => {
  const [material] = post('/api/Storage/StorageItems', {}).ArrayData
  post('/api/Storage/ChangeStorageItemStatus', { ItemID: material.ItemID, Status: -1 })
  post('/api/storage/ModifyStorageItem', { ...material, ItemBrand: '新麦', AlarmCount: 9 })
  expect(post('/api/Storage/StorageItems', { Status: -1 }).ArrayData).toEqual([
    { ...material, Status: -1, ItemBrand: '新麦' },
  ])
})

test('a supplier needs a name', () => {
  expect(() => post('/api/Storage/CreateSupplier', { SupplierName: ' ' })).toThrow('名称')
  const [{ ID, SupplierName }] = post('/api/Storage/SuppliersIncludeTotalPurchase', {}).ArrayData
  expect(() => post('/api/Storage/EditSupplier', { ID, SupplierName: '' })).toThrow('名称')
  post('/api/Storage/EditSupplier', { ID, Tel: '1' })
  const [changed] = post('/api/Storage/SuppliersIncludeTotalPurchase', {}).ArrayData
  expect(changed).toMatchObject({ SupplierName, Tel: '1' })
})
