import type { UsedPackaging } from '../../src/records/produce'
import { type Handlers, Refusal } from '../handlers'
import { page } from '../paging'
import { pickingsOf } from '../stock/pickings'
import { newNumber, recordHandlers } from '../storedRecords'
import { detections } from './detections'
import { finishStep, listPlans, ownPlan, planOf, stepsOf } from './plans'

const report = recordHandlers(detections, 'ID', { ID: newNumber })

export const packingAndQuality: Handlers = {
  '/api/produce/QueryProducePlanStepByID': ({ StepID }, { world }) => {
    const plan = planOf(world, StepID.split('.')[0])
    const step = stepsOf(world, plan).find((other) => other.StepID === StepID)
    if (!step) throw new Refusal(-1, '生产步骤不存在')
    const { Remark = '', Json: JsonContent = '[]' } = plan.done[step.StepName] ?? {}
    return { ...step, Remark, JsonContent }
  },
  '/api/Produce/SavePlanPackage': (sent, context) => {
    const plan = ownPlan(context, sent.ProducePlanID)
    const used: UsedPackaging[] = JSON.parse(sent.JsonContent)
    return finishStep(context, plan, '包装', sent, () => {
      const items = pickingsOf(context.world, plan).map((item) => ({
        item,
        count: used.find(({ ItemID }) => ItemID === item.ItemID)?.UsedCount ?? 0,
      }))
      const wrong = items.find(({ item, count }) => !(count >= 0 && count <= item.PickingCount))
      if (wrong) throw new Refusal(-1, `【${wrong.item.ItemName}】使用数量无效`)
      // Materials already fed into production count as used.
      for (const { item, count } of items) item.PutCount = Math.max(item.PutCount, count)
    })
  },

  '/api/produce/QuerySingleProduceDetection': ({ ProducePlanID }, { world }) => {
    const found = report.list(world).find((one) => one.ProducePlanID === ProducePlanID)
    if (!found) throw new Refusal(-1, '该任务没有质检报告')
    return found
  },
  '/api/produce/SaveProduceDetection': ({ DetectionID, StepIndex, StepName, ...sent }, context) => {
    const plan = ownPlan(context, sent.ProducePlanID)
    if (DetectionID) return report.modify({ ...sent, ID: DetectionID }, context)
    return finishStep(context, plan, '质检', sent, () => void report.create(sent, context))
  },
  '/api/Produce/QueryProduceDetections': (query, { world }) => {
    const { ProductID } = query
    const type = query.Type ?? query.ExtType
    const reports = report.list(world)
    const found = listPlans(world).flatMap((plan) =>
      reports
        .filter(({ ProducePlanID }) => ProducePlanID === plan.ProducePlanID)
        .map((one) => ({
          ...plan,
          ...one,
          Type: plan.ProductType,
          Brand: plan.ProductBrand,
          ProductionDate: plan.CreateTime,
        })),
    )
    const wanted = found.filter(
      (one) => (!ProductID || one.ProductID === ProductID) && (!type || one.ProductType === type),
    )
    return page(wanted, query, ['ProductName', 'BatchNo', 'FactoryReportNo'], 'FactoryReportDate')
  },
}
