/*
 * Builds the warehouses, factories and production lines of a world and finds the right one for a
 * product. Warehouses and factories take their managers from the staff by role, and lines are
 * built from the factories, whose managers they share. Several lookups depend on the order of the
 * tables here.
 */
import type { Product } from '../../src/records/catalogue'
import type { Factory, Pipeline, Warehouse, WarehouseType } from '../../src/records/company'
import { daysAgo } from '../clock'
import { type World, worldState } from '../world'
import { dateText } from './names'
import { factoryOrg, salesOrg } from './organisations'
import { isChilled } from './products'
import { staff } from './staff'
import { pipelineFor } from './workmanships'

/**
 * Ids count up from 401 by position, so a row inserted in between shifts the later ones. The first
 * two rows of type `成品库` must remain the normal and the chilled one, in this order, because
 * `warehouseFor` picks them by position.
 */
const stores: [name: string, type: WarehouseType, location: string, organisation?: number][] = [
  ['一号原料库', '原料库', '清河基地东区1栋'],
  ['二号原料冷库', '原料库', '清河基地东区2栋'],
  ['配料间', '配料库', '清河基地中区1栋'],
  ['半成品周转库', '半成品库', '清河基地中区2栋'],
  ['成品常温库', '成品库', '清河基地西区1栋'],
  ['成品冷藏库', '成品库', '清河基地西区2栋'],
  ['留样室', '留样库', '清河基地质检楼2层'],
  ['烘焙线边仓', '线边仓', '清河基地烘焙车间'],
  ['饮品线边仓', '线边仓', '清河基地饮品车间'],
  ['包装耗材库', '其它', '清河基地东区3栋'],
  ['南湖成品周转库', '成品库', '南湖配货中心A区', salesOrg],
  [
    '南湖配货中心第二期恒温恒湿高位立体货架成品及促销赠品综合周转仓库东侧二层甲号分区',
    '成品库',
    '南湖配货中心B区二层',
    salesOrg,
  ],
  // Both organisations have warehouses with these names.
  ['成品库', '成品库', '清河基地西区3栋'],
  ['原料库', '原料库', '清河基地东区4栋'],
  ['成品库', '成品库', '南湖配货中心C区', salesOrg],
  ['原料库', '原料库', '南湖配货中心D区', salesOrg],
]

export const warehouses = worldState('warehouses', (world) => {
  // A member with several roles counts too, as the text only has to contain `仓管`.
  const keepers = staff(world).filter(({ RoleNames }) => RoleNames?.includes('仓管'))
  return stores.map(([Name, Type, Location, StoreID = factoryOrg], index): Warehouse => {
    const own = keepers.filter(({ CurrentStoreID }) => CurrentStoreID === StoreID)
    // Keepers of the organisation take turns: with two of them, index 4 gets the first and index 5
    // the second. Each organisation in `stores` needs at least one, because otherwise the
    // remainder is `NaN` and the destructuring throws.
    const { StaffName, StaffID } = own[index % own.length]
    const ID = 401 + index
    return { ID, Name, Type, Location, Manager: StaffName, ManagerID: StaffID, Remark: '', StoreID }
  })
})

/** Returns the warehouses for finished goods. */
export const productWarehouses = (world: World) =>
  warehouses(world).filter(({ Type }) => Type === '成品库')

/** Returns the warehouse where newly produced goods are stored. */
export const warehouseFor = (world: World, product: Pick<Product, 'Type'>) =>
  productWarehouses(world)[isChilled(product) ? 1 : 0]

/** Returns an empty text if the warehouse doesn't exist or was deleted. */
export const warehouseName = (world: World, id: number | null) =>
  warehouses(world).find(({ ID }) => ID === id)?.Name ?? ''

/**
 * Line ids count up from 701 across all workshops, so `灌装一线` is 705. The first two lines are also
 * the ones used by the plan that runs on two.
 */
const workshops: Record<string, string[]> = {
  烘焙车间: ['桃酥一线', '桃酥二线', '面包线', '蒸制线'],
  饮品车间: ['灌装一线', '灌装二线'],
  熟食车间: ['卤制线', '真空包装线'],
  分装车间: ['谷物分装线', '谷物烘烤线'],
}

export const factories = worldState('factories', (world) => {
  // Leaders are taken by index without starting over, so there must be at least as many as
  // workshops.
  const leaders = staff(world).filter(({ RoleNames }) => RoleNames?.includes('生产'))
  return Object.keys(workshops).map(
    (FactoryName, index): Factory => ({
      FactoryID: 61 + index,
      FactoryName,
      FactoryLocation: `清河基地${index + 1}号楼`,
      FactoryTel: `0000-8800${index + 1}`,
      Manager: leaders[index].StaffName,
      ManagerID: leaders[index].StaffID,
      Remark: '',
      StoreID: factoryOrg,
    }),
  )
})

/**
 * The name of a factory is the key into `workshops`; a name that isn't there would make this fail.
 */
export const pipelines = worldState('pipelines', (world) =>
  factories(world)
    .flatMap((factory) => workshops[factory.FactoryName].map((name) => ({ factory, name })))
    .map(
      ({ factory, name }, index): Pipeline => ({
        PipelineID: 701 + index,
        PipelineName: name,
        FactoryID: factory.FactoryID,
        FactoryName: factory.FactoryName,
        Manager: factory.Manager,
        ManagerID: factory.ManagerID,
        EquipmentModel: `HX-${200 + index}`,
        Manufacturer: '清河食品机械厂',
        Remark: '',
        CreateTime: `${dateText(2023, index)} 08:00:00`,
        // The first one is new, and was never inspected.
        CheckTime: index ? daysAgo(20 + 9 * index, '08:00:00') : '',
        StoreID: factoryOrg,
      }),
    ),
)

/**
 * Compares names, so a product whose line isn't found, for example after a rename, gets the first
 * line.
 */
export function pipelineOf(world: World, { WorkmanshipName }: Pick<Product, 'WorkmanshipName'>) {
  const name = pipelineFor(WorkmanshipName)
  return pipelines(world).find(({ PipelineName }) => PipelineName === name) ?? pipelines(world)[0]
}
