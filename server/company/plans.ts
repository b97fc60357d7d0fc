import dayjs from 'dayjs'
import { type PlanStep, PlanType, type ProducePlan, type StepName } from '../../src/records/produce'
import { $c } from '../../src/utils/exact'
import { ProductPackageName } from '../../src/utils/QLib/packages'
import { daysAgo } from '../clock'
import { type World, worldState } from '../world'
import { pipelineOf, pipelines, storeFor } from './places'
import { packagesOf, productOf } from './products'
import { staff } from './staff'

export interface Plan extends ProducePlan {
  /** What was recorded with each step that is done. */
  done: Partial<
    Record<StepName, Pick<PlanStep, 'Actioner' | 'ActionTime'> & { Remark: string; Json: string }>
  >
  /** The device that has taken it to collect its codes. */
  holder?: string
}

/** Planned packages by the number of their product; the first makes nine codes. */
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
/** Their output is counted by hand; the first runs on two lines. */
const toRegister: typeof toCollect = [
  [1001, 20],
  [1002, 10],
  [1007, 6],
  [1010, 8],
  [1003, 12],
]

/** A plan may leave the warehouse to whoever collects it. */
const WITHOUT_WAREHOUSE = 1002

/** When the plans of a day begin, the last first. */
const STARTS = ['16:10:00', '14:40:00', '13:20:00', '10:50:00', '09:30:00', '08:10:00']

/** Everything that is to be made, the newest first. */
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
  const store = isGiven ? storeFor(world, product) : undefined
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
