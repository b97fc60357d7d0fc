import dayjs from 'dayjs'
import type { Product, ProductPackage } from '../../src/records/catalogue'
import { $c } from '../../src/utils/amounts/exact'
import type { Measure } from '../../src/utils/amounts/quantity'
import { Refusal } from '../handlers'
import { type World, worldState } from '../world'
import { materials } from './materials'
import { staff } from './staff'
import { workmanships } from './workmanships'

type Goods = [
  name: string,
  type: string,
  days: number,
  weight: number,
  unit: string,
  ratio: string,
  recipe: string,
  standard: string,
]

const goods: Goods[] = [
  ['核桃桃酥', '糕点', 180, 500, 'g', '1箱:2盒:3袋', '桃酥烘焙工艺', 'GB/T 20977'],
  ['红枣糕', '糕点', 90, 300, 'g', '1箱:10盒:5袋', '枣糕蒸制工艺', 'GB/T 20977'],
  ['绿豆饼', '糕点', 120, 250, 'g', '1箱:20袋', '绿豆饼压制工艺', 'GB/T 20977'],
  ['全麦吐司', '面包', 7, 400, 'g', '1袋', '吐司烘焙工艺', 'GB/T 20981'],
  ['原味酸奶', '乳制品', 21, 200, 'ml', '1托盘:40箱:4提:6杯', '酸奶发酵工艺', 'GB 19302'],
  ['黑豆豆浆', '饮料', 270, 250, 'ml', '1箱:24盒', '豆浆熬煮工艺', 'GB/T 30885'],
  ['山楂汁', '饮料', 365, 1, 'l', '1箱:12瓶', '果汁调配工艺', 'GB/T 31121'],
  ['酱香牛肉', '肉制品', 180, 200, 'g', '1箱:5盒:10袋', '牛肉卤制工艺', 'GB/T 23586'],
  ['五香卤蛋', '蛋制品', 150, 35, 'g', '1箱:8盒:30枚', '卤蛋卤制工艺', 'GB/T 23970'],
  ['即食燕麦片', '谷物', 540, 1, 'kg', '1箱:12袋', '燕麦分装工艺', 'GB 19640'],
  ['八宝杂粮米', '谷物', 365, 5, 'kg', '1袋', '杂粮分装工艺', 'GB 2715'],
  [
    '有机燕麦核桃蔓越莓低温慢烤无蔗糖高膳食纤维早餐代餐即食谷物脆片家庭分享装大礼包装',
    '休闲食品',
    270,
    50,
    'g',
    '1托盘:30箱:6盒:14袋',
    '谷物脆片烘烤工艺',
    'GB 19640',
  ],
]
const flavours: Record<string, string | undefined> = { 核桃桃酥: '核桃' }
// Lengths to which an old import has cut off tags. Lists must cope with such invalid JSON.
const cutOff: Record<string, number | undefined> = { 绿豆饼: 17 }

export const isChilled = ({ Type }: Pick<Product, 'Type'>) => Type === '乳制品'

function tagsOf([Name, Type, , , , , , 执行标准]: Goods) {
  const 储存条件 = isChilled({ Type }) ? '2℃～6℃冷藏' : '阴凉干燥处'
  return JSON.stringify({ 执行标准, 储存条件, 口味: flavours[Name] }).slice(0, cutOff[Name])
}

const brands = ['禾溪谷', '晨麦', '小满集']

export const products = worldState('products', (world) => {
  const { StaffName, StaffID } = staff(world)[0]
  const recipes = workmanships(world)
  return brands.flatMap((Brand, brand) =>
    goods.map((one, index): Product => {
      const [Name, Type, Expire, , , , recipe] = one
      const number = 1001 + brand * goods.length + index
      return {
        ProductID: `P${number}`,
        Name,
        Type,
        Brand,
        Expire,
        ExpireUnit: '天',
        Adminer: StaffName,
        AdminerID: String(StaffID),
        WorkmanshipID: recipes.find(({ Name }) => Name === recipe)?.WorkmanshipID ?? '',
        WorkmanshipName: recipe,
        WorkmanshipModelWeight: 0,
        BatchPrefix: '',
        H5Show: 1,
        DocUrls: '',
        CertificateID: 0,
        Remark: '',
        CustomTags: tagsOf(one),
        IsDel: 0,
        ProductNum: number,
      }
    }),
  )
})

export const productPackages = worldState('productPackages', (world) =>
  products(world).flatMap((product, index) =>
    packedIn(world, product, goods[index % goods.length]),
  ),
)

/** Returns a package size and its product. Throws if it doesn't exist. */
export function packageWithProduct(world: World, ProductPackageID: string) {
  const size = productPackages(world).find((one) => one.ProductPackageID === ProductPackageID)
  const product = products(world).find(({ ProductID }) => ProductID === size?.ProductID)
  if (!size || !product) throw new Refusal(-1, '产品规格不存在')
  return { size, product }
}

export const productOf = (world: World, number: number) => {
  const product = products(world).find(({ ProductNum }) => ProductNum === number)
  if (!product) throw new Error(`There is no product ${number}`)
  return product
}

/** Returns an empty text for products without a shelf life. */
export const expiryOf = ({ Expire, ExpireUnit }: Product, made: string) =>
  Expire
    ? dayjs(made)
        .add(Expire, ExpireUnit === '月' ? 'month' : 'day')
        .format('YYYY-MM-DD 00:00:00')
    : ''

/** Returns the package sizes of a product, smallest first. */
export const packagesOf = (world: World, number: number) => {
  const { ProductID } = productOf(world, number)
  return productPackages(world).filter((size) => size.ProductID === ProductID)
}

/** Returns the number of smallest units in a package, and their name, as only some can be divided. */
export function measureIn(
  world: World,
  ProductPackageID: string,
): Pick<Measure, 'size' | 'smallUnit'> {
  const size = productPackages(world).find((other) => other.ProductPackageID === ProductPackageID)
  if (!size?.ParentPackageID) return { size: 1, smallUnit: size?.PackageUnit }
  const inner = measureIn(world, size.ParentPackageID)
  return { ...inner, size: $c(size.ParentCount).multiply(inner.size).value }
}

export const unitsIn = (world: World, ProductPackageID: string) =>
  measureIn(world, ProductPackageID).size

/** Returns the first size of a product at a level. */
export const packageOf = (world: World, number: number, level: number) =>
  packagesOf(world, number).filter(({ PackageLevel }) => PackageLevel === `${level}级`)[0]

/** Returns a package with the weights and the ratio that follow from its contents. */
export function packedFrom(size: ProductPackage, inner?: ProductPackage): ProductPackage {
  const { PackageUnit, ParentCount, Weight } = size
  if (!inner) return { ...size, PackageRatio: `1${PackageUnit}`, PackageWeight: Weight }
  return {
    ...size,
    Weight: inner.Weight,
    WeightUnit: inner.WeightUnit,
    PackageRatio: `1${PackageUnit}:${ParentCount}${inner.PackageRatio.slice(1)}`,
    PackageWeight: $c(inner.PackageWeight).multiply(ParentCount).value,
  }
}

const consumables: Record<string, string> = {
  箱: '五层瓦楞纸箱',
  袋: '食品级铝箔自立袋',
  瓶: 'PET饮料瓶',
  杯: '酸奶塑杯',
}

/** Returns the packing material of a package as JSON text. */
const consumablesOf = (world: World, unit: string) =>
  JSON.stringify(
    materials(world)
      .filter(({ ItemName }) => ItemName === consumables[unit])
      .map(({ ItemID }) => ({ ItemID, Count: 1 })),
  )

/** Returns the package sizes of a product, smallest first. Each contains the one before it. */
function packedIn(
  world: World,
  { ProductID, ProductNum }: Product,
  [, , , Weight, WeightUnit, ratio]: Goods,
) {
  const parts = ratio.split(':').reverse()
  const packages: ProductPackage[] = []
  for (const [index, part] of parts.entries()) {
    const inner = packages[index - 1]
    const PackageNum = ProductNum * 10 + index + 1
    const unit = part.replace(/\d+/, '')
    const size: ProductPackage = {
      ProductPackageID: `G${PackageNum}`,
      PackageID: `G${PackageNum}`,
      ProductID,
      PackageLevel: `${index + 1}级` as ProductPackage['PackageLevel'],
      ParentPackageID: inner?.ProductPackageID ?? '',
      ParentLevelID: inner?.ProductPackageID ?? '',
      ParentCount: inner ? Number.parseInt(parts[index - 1], 10) : 0,
      Weight,
      WeightUnit,
      PackageUnit: unit,
      PackageRatio: '',
      PackageWeight: 0,
      PackageNum,
      BarCode: index ? '' : `690000${ProductNum}000`,
      BatchSuffix: '',
      StandardName: '',
      PackageSize: '',
      PackageGrossWeight: 0,
      PackageMaterial: '',
      MaterialsJson: consumablesOf(world, unit),
      Remark: '',
    }
    packages.push(packedFrom(size, inner))
  }
  return packages
}
