import type { CataloguePackage, Product, ProductPackage } from '../../src/records/catalogue'
import { isSameId } from '../../src/records/ids'
import { plans } from '../company/plans'
import { packedFrom, productPackages, products } from '../company/products'
import { workmanships } from '../company/workmanships'
import { type Handlers, Refusal } from '../handlers'
import { page } from '../paging'
import { returnBills } from '../returns/returnBills'
import { returnRequests } from '../returns/returnRequests'
import { orders } from '../sales/orders'
import { saleBills } from '../sales/saleBills'
import { stockWhere } from '../stock'
import { usualPrice } from '../stock/items'
import { newNumber, recordHandlers } from '../storedRecords'
import type { World } from '../world'

const product = recordHandlers(products, 'ProductID', {
  ProductID: (context) => `P${newNumber(context)}`,
  // Printed codes contain this number, so it must never be reused.
  ProductNum: newNumber,
  WorkmanshipModelWeight: () => 0,
  IsDel: () => 0,
})

const specification = recordHandlers(productPackages, 'ProductPackageID', {
  ProductPackageID: (context) => `G${newNumber(context)}`,
  PackageNum: newNumber,
  PackageRatio: () => '',
  PackageWeight: () => 0,
})

const withWorkmanship = (world: World, row: Product): Product => ({
  ...row,
  WorkmanshipModelWeight:
    workmanships(world).find(({ WorkmanshipID }) => WorkmanshipID === row.WorkmanshipID)
      ?.ModelWeight ?? 0,
})

const levelOf = ({ PackageLevel }: ProductPackage) => Number.parseInt(PackageLevel, 10)

const packagesOf = (world: World, id: string) =>
  productPackages(world)
    .filter(({ ProductID }) => ProductID === id)
    .sort((one, other) => levelOf(one) - levelOf(other))

/** Returns the package that `size` is filled with; undefined at level 1. */
function innerOf(world: World, size: ProductPackage): ProductPackage | undefined {
  if (levelOf(size) === 1) return undefined
  const inner = packagesOf(world, size.ProductID).find(
    (other) =>
      other.ProductPackageID === size.ParentPackageID && levelOf(other) === levelOf(size) - 1,
  )
  if (!inner || !(size.ParentCount > 0)) throw new Refusal(-1, '上级规格或数量无效')
  return inner
}

/** Returns the packages of a product that bills can contain. */
const offered = (world: World, { ProductID, Name, Brand, Type }: Product): CataloguePackage[] =>
  packagesOf(world, ProductID).map((size) => ({
    ProductID,
    Name,
    Brand: Brand || '-',
    Type,
    ProductPackageID: size.ProductPackageID,
    PackageLevel: size.PackageLevel,
    PackageRatio: size.PackageRatio,
    Weight: size.Weight,
    WeightUnit: size.WeightUnit,
    PackageWeight: size.PackageWeight,
    PackageUnit: size.PackageUnit,
    Price: usualPrice(world, size.ProductPackageID),
    LiteWeight: size.Weight,
    LiteWeightUnit: size.WeightUnit,
  }))

/** Derives ratio and weight of a package from its contents, then updates all larger packages. */
function measure(world: World, size: ProductPackage) {
  Object.assign(size, packedFrom(size, innerOf(world, size)))
  for (const outer of productPackages(world))
    if (outer.ParentPackageID === size.ProductPackageID) measure(world, outer)
  return null
}

/** Whether packages of this size, or larger ones containing them, were ever in stock. */
const isStocked = (world: World, id: string): boolean =>
  stockWhere(world, { ItemID: id }).length > 0 ||
  productPackages(world).some(
    (outer) => outer.ParentPackageID === id && isStocked(world, outer.ProductPackageID),
  )

/** Whether a bill names this size. Lists of bills couldn't be shown without it. */
const isOnBill = (world: World, id: string) =>
  plans(world).some(({ ProductPackageID }) => ProductPackageID === id) ||
  [...orders(world), ...saleBills(world), ...returnRequests(world), ...returnBills(world)].some(
    ({ lines }) => lines.some(({ ProductPackageID }) => ProductPackageID === id),
  )

export const catalogue: Handlers = {
  '/api/Product/Products': (query, { world }) => {
    const found = product.list(world).filter(({ IsDel }) => IsDel === (query.IsDel ?? 0))
    const rows = found.map((row) => withWorkmanship(world, row))
    return page(rows, query, ['Name', 'Brand', 'Type'])
  },
  '/api/Product/QuerySigleProductInfo': (query, context) =>
    withWorkmanship(context.world, product.read(query, context)),
  '/api/Product/QuerySigleProductInfoByNum': ({ ProductNum }, { world }) => {
    const found = products(world).find((row) => row.ProductNum === Number(ProductNum))
    if (!found) throw new Refusal(-1, '产品不存在')
    return withWorkmanship(world, found)
  },
  '/api/product/CreateProduct': (sent, context) => {
    if (!sent.Name) throw new Refusal(-1, '产品名称不能为空')
    const { StaffName, StaffID } = context.member
    const creator = { Adminer: StaffName, AdminerID: String(StaffID) }
    return product.create({ BatchPrefix: '', ...sent, ...(sent.AdminerID ? {} : creator) }, context)
  },
  '/api/product/ModifyProduct': product.modify,
  // Only mark it as deleted, as goods and bills still refer to it.
  '/api/product/DelProduct': (query, context) => {
    product.read(query, context).IsDel = 1
    return null
  },
  '/api/Product/ProductPackages': ({ ProductID, Level, IsMax }, { world }) => {
    const all = packagesOf(world, ProductID)
    const held = new Set(all.map(({ ParentPackageID }) => ParentPackageID))
    return all.filter(
      ({ ProductPackageID, PackageLevel }) =>
        (!Level || PackageLevel === Level) && (!IsMax || !held.has(ProductPackageID)),
    )
  },
  '/api/Product/QueryStoreProductsGroupByPackage': (query, { world }) => {
    const found = products(world)
      .filter(({ IsDel, Type }) => !IsDel && (!query.ItemType || Type === query.ItemType))
      .flatMap((row) => offered(world, row))
    return page(found, { PageSize: 10, ...query }, ['Name', 'Brand', 'Type'])
  },
  '/api/Product/SingleProductPackageByID': (query, context) => {
    const size = specification.read(query, context)
    return { ...size, Price: usualPrice(context.world, size.ProductPackageID) }
  },
  '/api/Product/SingleProductPackageByNum': ({ PackageNum }, { world }) => {
    const found = productPackages(world).find((size) => size.PackageNum === Number(PackageNum))
    if (!found) throw new Refusal(-1, '产品规格不存在')
    return found
  },
  '/api/Product/CreateProductPackage': (sent, context) => {
    innerOf(context.world, sent as ProductPackage)
    const size = specification.create(sent, context)
    size.PackageID = size.ProductPackageID
    return measure(context.world, size)
  },
  '/api/Product/ModifyProductPackage': (sent, context) => {
    const stored = specification.read(sent, context)
    const fixed = { PackageLevel: stored.PackageLevel, ProductID: stored.ProductID }
    const size = { ...stored, ...sent, ...fixed }
    innerOf(context.world, size)
    const holdsTheSame =
      Number(size.ParentCount) === stored.ParentCount &&
      isSameId(size.ParentPackageID, stored.ParentPackageID)
    if (!holdsTheSame && isStocked(context.world, stored.ProductPackageID))
      throw new Refusal(-1, '该规格已有库存记录，不能变更所含的数量')
    return measure(context.world, specification.modify({ ...sent, ...fixed }, context))
  },
  '/api/product/DelProductPackage': (query, context) => {
    const { ProductPackageID } = query
    if (productPackages(context.world).some((size) => size.ParentPackageID === ProductPackageID))
      throw new Refusal(-1, '该规格已被更大的包装使用，请先删除更大的包装')
    if (isStocked(context.world, ProductPackageID))
      throw new Refusal(-1, '该规格已有库存记录，不能删除')
    if (isOnBill(context.world, ProductPackageID))
      throw new Refusal(-1, '该规格已有单据使用，不能删除')
    return specification.remove(query, context)
  },
}
