import dayjs from 'dayjs'
import { CodeKind } from '../../src/records/codeBatches'
import { warehouses } from '../company/places'
import { productPackages } from '../company/products'
import { type Handlers, Refusal } from '../handlers'
import { assertOwn, newNumber } from '../kept'
import { planned } from '../produce/plans'
import { enterGoods } from '../scans/enterGoods'
import { finishedBatch } from './orders'
import type { CodeBatch } from './printed'

/** Returns the codes of the outermost packages. */
const outermost = ({ codes }: CodeBatch) => [...codes].filter(([, { PCode }]) => !PCode)

/** Creates plans from codes printed in advance. Their goods enter stock immediately. */
export const codePlans: Handlers = {
  '/api/TraceCode/BatchMaxCodeCount': ({ BatchID }, { world }) =>
    outermost(finishedBatch(world, BatchID)).length,

  '/api/produce/CreateProducePlanFromCodeBatch': ({ BatchID, warehouseID, Plan }, visit) => {
    const { world, member } = visit
    const batch = finishedBatch(world, BatchID)
    assertOwn(batch.StoreID, visit)
    const packages = outermost(batch)
    const [, { ProductNum, PackageNum }] = packages[0]
    const size = productPackages(world).find((other) => other.PackageNum === PackageNum)
    if (batch.Type !== CodeKind.packedProduct || !size)
      throw new Refusal(-1, '只有预先关联码可以直接创建生产任务')
    const Output = Number(Plan.PlanWeight)
    if (!(Output > 0)) throw new Refusal(-1, '计划产出必须大于0')
    if (!Number.isInteger(Output)) throw new Refusal(-1, `计划产出须为整${size.PackageUnit}`)
    if (Output > packages.length)
      throw new Refusal(-1, `码包中只有${packages.length}${size.PackageUnit}的追溯码`)
    const warehouse = warehouses(world).find(({ ID }) => ID === Number(warehouseID))
    if (!warehouse) throw new Refusal(-1, '入库库房不存在')
    const made = {
      TaskID: `PP${dayjs().format('YYMMDD')}${newNumber(visit)}`,
      BatchNo: planned(world, { ProductID: size.ProductID, BatchNo: Plan.BatchNo }).BatchNo,
      ProductNum,
      ProductPackageID: size.ProductPackageID,
      PlanCreateTime: Plan.CreateTime,
      FactoryID: Number(Plan.FactoryID),
      PipelineID: Number(Plan.PipelineID),
      WarehouseID: warehouse.ID,
      Output,
      Codes: packages.map(([Code]) => ({ Code })),
    }
    enterGoods(world, made, member.StaffName)
    return null
  },
}
