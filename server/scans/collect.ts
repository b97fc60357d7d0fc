import type { ProduceTask } from '../../src/records/collect'
import { PlanType } from '../../src/records/produce'
import { warehouseName } from '../company/places'
import type { Plan } from '../company/plans'
import { productPackages, products } from '../company/products'
import { type Handlers, Refusal } from '../handlers'
import { page } from '../paging'
import { outputOf } from '../produce/output'
import { finishStep, listPlans, planOf } from '../produce/plans'
import type { World } from '../world'
import { enterGoods } from './enterGoods'

/** Converts a plan to a task for the devices that collect codes. */
function taskOf(world: World, plan: Plan): ProduceTask {
  const size = productPackages(world).find(
    ({ ProductPackageID }) => ProductPackageID === plan.ProductPackageID,
  )
  const product = products(world).find(({ ProductID }) => ProductID === plan.ProductID)
  return {
    PlanID: plan.ProducePlanID,
    CreateTime: plan.CreateTime,
    BatchNo: plan.BatchNo,
    ProductNum: product?.ProductNum ?? 0,
    ProductName: plan.ProductName,
    ProductBrand: plan.ProductBrand,
    ProductID: plan.ProductID,
    ProductPackageNum: size?.PackageNum ?? 0,
    ProductPackage: plan.ProductPackageName,
    ProductPackageID: plan.ProductPackageID,
    ProductPackageRatio: size?.PackageRatio ?? null,
    PackageUnit: plan.PackageUnit,
    Factory: plan.FactoryName,
    FactoryID: Number(plan.FactoryID),
    Pipeline: plan.PipelineName,
    PipelineID: Number(plan.PipelineID),
    Warehouse: plan.Warehouse || null,
    WarehouseID: plan.WarehouseID,
    CollectCount: plan.PlanWeight || null,
    IsUseStack: 0,
  }
}

/** Whether devices may collect codes for a plan: until it is complete, or its output was verified. */
const isToCollect = ({ PlanType: type, PlanStatus, done, PlanRealOutPut, PlanWeight }: Plan) =>
  type === PlanType.collected &&
  PlanStatus >= 0 &&
  !done.核验入库 &&
  (!done.设备传码 || PlanRealOutPut < PlanWeight)

/** Whether another device has taken the plan, or was assigned to it. */
const isHeldByOther = ({ holder, SyncDeviceID }: Plan, device: string) =>
  ![device, '', undefined].includes(holder || SyncDeviceID)

export const collect: Handlers = {
  '/api/Collect/QueryProduceTasks': (query, { world, device }) => {
    const open = listPlans(world).filter(
      (plan) => isToCollect(plan) && !isHeldByOther(plan, query.DeviceID ?? device),
    )
    const tasks = open.map((plan) => taskOf(world, plan))
    return page(tasks, query, ['BatchNo', 'ProductName', 'ProductBrand', 'PlanID'])
  },
  '/api/collect/TaskMarkSync': ({ PlanID, DeviceID }, { world }) => {
    const plan = planOf(world, PlanID)
    if (!isToCollect(plan)) throw new Refusal(-1, '该计划已完成采集或已作废')
    if (isHeldByOther(plan, DeviceID)) throw new Refusal(-1, '该计划已被其他设备同步')
    plan.holder = DeviceID
    return null
  },
  '/api/collect/TaskCancleMarkSync': ({ PlanID, DeviceID }, { world, device }) => {
    const plan = planOf(world, PlanID)
    if (isHeldByOther(plan, DeviceID ?? device)) {
      throw new Refusal(-1, '该计划由其他设备采集，不能取消')
    }
    plan.holder = undefined
    return null
  },
  '/api/Collect/SubmitProductInCollectTaskInfo': (task, context) => {
    const { world, member } = context
    const plan = task.PlanID === undefined ? undefined : planOf(world, task.PlanID)
    if (plan && isHeldByOther(plan, task.SyncDeviceID)) {
      throw new Refusal(-1, '该计划由其他设备采集，不能提交')
    }
    const made = { ...task, collector: plan && `${task.SyncDeviceID} ${member.StaffID}` }
    const enter = () => enterGoods(world, made, member.StaffName)
    // The step may be done already, as a task is sent again if its answer was lost.
    if (!plan || plan.done.设备传码) enter()
    else finishStep(context, plan, '设备传码', {}, enter)
    if (plan) {
      const { WarehouseID } = task
      const Warehouse = warehouseName(world, WarehouseID)
      Object.assign(plan, {
        WarehouseID,
        Warehouse,
        PlanRealOutPut: outputOf(world, plan.ProducePlanID),
      })
      // Release the plan, so that another device can collect the rest.
      if (isToCollect(plan)) plan.holder = undefined
    }
    return null
  },
}
