import { type FedItem, PlanStatus, type ProducePlanFormulas } from '../../src/records/produce'
import { $c } from '../../src/utils/amounts/exact'
import { now } from '../clock'
import type { Plan } from '../company/plans'
import { formulas, stepsOf } from '../company/workmanships'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { total } from '../stock'
import { pick, pickingsOf, unusedCount } from '../stock/pickings'
import { newNumber } from '../storedRecords'
import { worldState } from '../world'
import { finishStep, ownPlan } from './plans'
import { recipeOf } from './requiredMaterials'

interface Fed extends FedItem {
  ItemID: string
  ProducePlanID: string
  StepID: string
  PipelineName: string
  /** Name of the feeding that the item belongs to. */
  feeding: string
}

const feedings = worldState<Fed[]>('feedings', () => [])

/** Adds missing water to the picked materials, as tap water doesn't have to be picked. */
function drawWater(
  context: MemberContext,
  { ProducePlanID }: Plan,
  { ItemID, StepCount }: ProducePlanFormulas,
  times: number,
) {
  const held = pickingsOf(context.world, { ProducePlanID }).find((item) => item.ItemID === ItemID)
  const count = $c(StepCount)
    .multiply(times)
    .subtract(held && unusedCount(held)).value
  if (!(count > 0)) return
  if (held) held.PickingCount = total([held.PickingCount, count])
  else {
    const picked = { ItemSource: 'CustomItem', ItemID, PickingType: '生产领料' } as const
    pick(context, [{ ...picked, ProducePlanID, PickingTime: now(), count, shares: [] }])
  }
}

/** Feeds picked materials of a plan into production, `times` times. Throws if they don't suffice. */
function feed(context: MemberContext, items: ProducePlanFormulas[], times: number) {
  const { world, member } = context
  const fed = items.filter(({ StepCount }) => StepCount !== 0)
  if (!fed.length) throw new Refusal(-1, '没有投料项目')
  if (!Number.isInteger(times) || times < 1) throw new Refusal(-1, '投料次数无效')
  const plan = ownPlan(context, fed[0].ProducePlanID)
  if (!plan.done.领料 || plan.done.生产 || plan.done.核验入库)
    throw new Refusal(-1, '当前任务不能投料')
  for (const item of pickingsOf(world, plan)) {
    if (item.ItemSource === 'CustomItem') continue
    const counts = fed.filter(({ ItemID }) => ItemID === item.ItemID).map((one) => one.StepCount)
    if ($c(total(counts)).multiply(times).value > unusedCount(item))
      throw new Refusal(-1, `【${item.ItemName}】投料数量超过领料余量`)
  }
  const records = fed.map((sent) => {
    const formula = formulas(world).find(({ FormulaID }) => FormulaID === sent.FormulaID)
    if (!formula || !(sent.StepCount > 0)) throw new Refusal(-1, '投料项目或数量无效')
    return { sent, formula }
  })
  // Draw no water before everything else has been checked.
  for (const item of fed)
    if (item.ItemSource === 'CustomItem') drawWater(context, plan, item, times)
  const held = pickingsOf(world, plan)
  for (let time = 0; time < times; time++) {
    const feeding = `${now().slice(5, 16)} [${newNumber(context)}]`
    for (const { sent, formula } of records) {
      // Undefined if the material wasn't picked, as it is at the production line already.
      const item = held.find(({ ItemID }) => ItemID === sent.ItemID)
      if (item) item.PutCount = total([item.PutCount, sent.StepCount])
      feedings(world).push({
        ...formula,
        ProducePlanID: plan.ProducePlanID,
        PipelineName: sent.PipelineName,
        feeding,
        StepCount: sent.StepCount,
        Creater: member.StaffName,
        Remark: sent.FormulaRemark,
      })
    }
  }
  plan.PlanStatus = PlanStatus.producing
  return null
}

export const production: Handlers = {
  '/api/Produce/QueryProduceFormulaSteps': (query, { world }) =>
    stepsOf(world, recipeOf(world, query).recipe?.WorkmanshipID ?? ''),
  '/api/produce/QueryProduceStepFormula': ({ ProducePlanID, FormulaStepID }, { world }) => {
    const held = pickingsOf(world, { ProducePlanID })
    return formulas(world)
      .filter(({ StepID, ItemSource }) => StepID === FormulaStepID && ItemSource !== 'Control')
      .map(({ FormulaCount, ...item }) => {
        const picked = held.find(({ ItemID }) => ItemID === item.ItemID)
        const isSame = (one: Fed) =>
          one.ProducePlanID === ProducePlanID && one.ItemID === item.ItemID
        const fed = feedings(world).filter(isSame)
        const SumPutCount = picked?.PutCount ?? total(fed.map(({ StepCount }) => StepCount))
        const PickingCount = picked?.PickingCount ?? 0
        return { ...item, StepCount: FormulaCount, PickingCount, SumPutCount }
      })
  },
  '/api/produce/SaveProducePlanFormulas': (items, context) => feed(context, items, 1),
  '/api/produce/BatchSaveProducePlanFormulas': ({ Count, Items }, context) =>
    feed(context, Items, Count),
  '/api/Produce/QueryProducePlanFormulasGroupByPipelineTimes': (query, { world }) => {
    const lines: Record<string, Record<string, Fed[]>> = {}
    for (const fed of feedings(world)) {
      if (fed.ProducePlanID !== query.ProducePlanID || fed.StepID !== query.FormulaStepID) continue
      lines[fed.PipelineName] ??= {}
      lines[fed.PipelineName][fed.feeding] ??= []
      lines[fed.PipelineName][fed.feeding].push(fed)
    }
    return lines
  },
  '/api/Produce/SavePlanProduceOverStep': (sent, context) =>
    finishStep(context, ownPlan(context, sent.ProducePlanID), '生产', sent),
}
