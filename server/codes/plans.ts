/*
 * Turns a batch of linked codes into a production plan that is already finished. The outermost
 * codes without a ledger entry set the limit for the output, and one printed code tells the
 * product and package size. After all checks, the goods are entered first and the plan is added
 * second, both under the same number.
 */
import { CodeKind } from '../../src/records/codeBatches'
import { ProductPackageName } from '../../src/utils/QLib/packages'
import { warehouses } from '../company/places'
import { productPackages } from '../company/products'
import { type Handlers, Refusal } from '../handlers'
import { addFinished, planNumber } from '../produce/plans'
import { enterGoods } from '../scans/enterGoods'
import { ledger } from '../scans/ledger'
import { packageInfo } from '../stock/items'
import { assertOwn } from '../storedRecords'
import type { World } from '../world'
import { finishedBatch } from './orders'
import type { CodeBatch } from './printed'

/** Returns the codes for outermost packages that aren't in use yet, as some may have replaced other labels. */
const outermost = (world: World, { codes }: CodeBatch) =>
  [...codes].flatMap(([code, { PCode }]) => (PCode || ledger(world)[code] ? [] : code))

/** Creates plans from codes printed in advance. Their goods enter stock immediately. */
export const codePlans: Handlers = {
  '/api/TraceCode/BatchMaxCodeCount': ({ BatchID }, { world }) =>
    outermost(world, finishedBatch(world, BatchID)).length,

  '/api/produce/CreateProducePlanFromCodeBatch': ({ BatchID, warehouseID, Plan }, context) => {
    const { world, member } = context
    const batch = finishedBatch(world, BatchID)
    assertOwn(batch.StoreID, context)
    const packages = outermost(world, batch)
    // One outermost code stands for the whole batch. It may be in use already, as only its product
    // and size matter here.
    const printed = [...batch.codes.values()].find(({ PCode }) => !PCode)
    const size = productPackages(world).find((other) => other.PackageNum === printed?.PackageNum)
    if (batch.Type !== CodeKind.packedProduct || !printed || !size)
      throw new Refusal(-1, '只有预先关联码可以直接创建生产任务')
    const Output = Number(Plan.PlanWeight)
    // Written as a negation so that NaN, from a missing or unreadable weight, is refused as well;
    // `Output <= 0` would let it through.
    if (!(Output > 0)) throw new Refusal(-1, '计划产出必须大于0')
    if (!Number.isInteger(Output)) throw new Refusal(-1, `计划产出须为整${size.PackageUnit}`)
    // Output counts outermost packages. If 20 cartons were printed and 5 are in the ledger, 15 is
    // accepted and 16 refused.
    if (Output > packages.length)
      throw new Refusal(-1, `码包中只有${packages.length}${size.PackageUnit}的追溯码`)
    const warehouse = warehouses(world).find(({ ID }) => ID === Number(warehouseID))
    // The last check before anything is stored, so a refused request adds neither goods nor a
    // plan.
    if (!warehouse) throw new Refusal(-1, '入库库房不存在')
    // `TaskID` becomes the plan's `ProducePlanID` below, which is what ties the goods to the plan.
    const made = {
      TaskID: planNumber(context),
      BatchNo: Plan.BatchNo,
      ProductNum: printed.ProductNum,
      ProductPackageID: size.ProductPackageID,
      PlanCreateTime: Plan.CreateTime,
      FactoryID: Number(Plan.FactoryID),
      PipelineID: Number(Plan.PipelineID),
      WarehouseID: warehouse.ID,
      Output,
      Codes: packages.map((Code) => ({ Code })),
    }
    enterGoods(world, made, member.StaffName)
    const { ProductID, ProductPackageID, PackageUnit, PackageWeight, Weight, WeightUnit } = size
    // Order matters: the values after `...Plan` replace what the app sent. Planned and real output
    // are equal, as the plan has nothing left to produce.
    addFinished(context, {
      ...Plan,
      // The app may not know the goods.
      ...{ ProductID, ProductPackageID, PackageUnit, PackageWeight, Weight, WeightUnit },
      ProductName: packageInfo(world, ProductPackageID).Name,
      ProductPackageName: ProductPackageName(size),
      SyncDeviceID: '',
      ProducePlanID: made.TaskID,
      PlanWeight: Output,
      PlanRealOutPut: Output,
      WarehouseID: warehouse.ID,
      Warehouse: warehouse.Name,
    })
    return null
  },
}
