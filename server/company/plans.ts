import dayjs from 'dayjs'
import { type PlanStep, PlanType, type ProducePlan, type StepName } from '../../src/records/produce'
import { $c } from '../../src/utils/amounts/exact'
import { ProductPackageName } from '../../src/utils/QLib/packages'
import { daysAgo } from '../clock'
import { type World, worldState } from '../world'
import { pipelineOf, pipelines, warehouseFor } from './places'
import { packagesOf, productOf } from './products'
import { staff } from './staff'

export interface Plan extends ProducePlan {
  /** Records of the finished steps. */
  done: Partial<
    Record<StepName, Pick<PlanStep, 'Actioner' | 'ActionTime'> & { Remark: string; Json: string }>
  >
  /** The device that has taken the plan to collect its codes. */
  holder?: string
}

/** Plans whose codes are collected: product numbers and planned packages. The first needs nine codes. */
const toCollect: [ProductNum: number, count: number][] = [
  [1001, 1],
  [1002, 20],
  [1012, 2],
  [1003, 60],
  [1005, 1],
  [1006, 30],
  [1007, 40],
  [1004, 0],
  [1008, 12],
  [1009, 15],
  [1010, 80],
  [1013, 5],
]
/** Plans whose output is counted by hand. The first runs on two production lines. */
const toRegister: typeof toCollect = [
  [1001, 20],
  [1002, 10],
  [1007, 6],
  [1010, 8],
  [1003, 12],
]

/** Product whose plan has no warehouse, so that whoever collects it chooses one. */
const WITHOUT_WAREHOUSE = 1002

/** Start times of the plans of a day, latest first. */
const STARTS = ['16:10:00', '14:40:00', '13:20:00', '10:50:00', '09:30:00', '08:10:00']

/** All production plans, newest first. */
export const plans = worldState('producePlans', (world) => [
  ...toCollect.map(([number, count], index) => opening(world, number, count, index, true)),
  ...toRegister.map(([number, count], index) =>
    opening(world, number, count, toCollect.length + index, false),
  ),
])

function opening(
  world: World,
  number: number,
  count: number,
  index: number,
  isCollected: boolean,
): Plan {
  const product = productOf(world, number)
  const size = packagesOf(world, number).slice(-1)[0]
  const lines = pipelines(world).slice(0, 2)
  const pipeline = pipelineOf(world, product)
  const runs = index === toCollect.length ? lines : [pipeline]
  const isGiven = isCollected && number !== WITHOUT_WAREHOUSE
  const store = isGiven ? warehouseFor(world, product) : undefined
  const [maker] = staff(world).filter(({ RoleNames }) => RoleNames === '生产')
  const date = dayjs(daysAgo(1 + Math.floor(index / STARTS.length), STARTS[index % STARTS.length]))
  const CreateTime = date.format('YYYY-MM-DD HH:mm:ss')
  return {
    ProducePlanID: `PP${date.format('YYMMDD')}${1001 + index}`,
    BatchNo: `${date.format('YYYYMMDD')}${String(index + 1).padStart(2, '0')}`,
    CreateTime,
    TraceData: date.format('YYYY-MM-DD 00:00:00'),
    ProductID: product.ProductID,
    ProductName: product.Name,
    ProductType: product.Type,
    ProductBrand: product.Brand,
    ProductPackageID: size.ProductPackageID,
    ProductPackageName: ProductPackageName(size),
    PackageUnit: size.PackageUnit,
    PackageWeight: size.PackageWeight,
    Weight: size.Weight,
    WeightUnit: size.WeightUnit,
    FactoryID: runs[0].FactoryID ?? 0,
    FactoryName: runs[0].FactoryName,
    PipelineID: runs.map(({ PipelineID }) => PipelineID).join(','),
    PipelineName: runs.map(({ PipelineName }) => PipelineName).join(','),
    PlanWeight: count,
    PlanCountWeight: $c(size.PackageWeight).multiply(count).value,
    PlanType: isCollected ? PlanType.collected : PlanType.registered,
    SyncDeviceID: '',
    SyncDeviceName: '',
    PlanStatus: 0,
    PlanRealOutPut: 0,
    PlanRealOutPutRemark: '',
    WarehouseID: store?.ID ?? null,
    Warehouse: store?.Name ?? '',
    Creater: maker.StaffName,
    StoreID: pipeline.StoreID,
    Remark: '',
    done: {
      创建: { Actioner: maker.StaffName, ActionTime: CreateTime, Remark: '', Json: '' },
    },
  }
}
