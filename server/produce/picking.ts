import type { PickingLine } from '../../src/records/produce'
import { $c } from '../../src/utils/amounts/exact'
import { now } from '../clock'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { sums } from '../stock'
import { allocateUsableStock, ownStock, readLine } from '../stock/bills'
import { itemInfo, itemKindOf } from '../stock/items'
import { type Pickable, pick } from '../stock/pickings'
import { isUsable } from '../stock/usable'
import { finishStep, ownPlan } from './plans'
import { type RequiredMaterial, requiredMaterialsOf } from './requiredMaterials'

function lineOf(context: MemberContext, { count, ...need }: RequiredMaterial): PickingLine {
  const { size, Specification, ...item } = itemInfo(context.world, need)
  const there = sums(ownStock(context, need.ItemID).filter(isUsable(context.world))).SurplusCount
  return {
    ...item,
    ItemSource: need.ItemSource,
    ItemID: need.ItemID,
    SurplusCount: $c(there).divide(size).value,
    PickingCount: count,
    Remark: '',
  }
}

export const planPicking: Handlers = {
  '/api/produce/CheckPicking': ({ ProducePlanID }, context) =>
    requiredMaterialsOf(context.world, ownPlan(context, ProducePlanID)).map((need) =>
      lineOf(context, need),
    ),
  '/api/produce/ProducePlanPicking': (lines, context) => {
    const { world } = context
    if (!lines.length) throw new Refusal(-1, '没有领料项目')
    const plan = ownPlan(context, lines[0].ProducePlanID)
    const actions = new Map(
      requiredMaterialsOf(world, plan).map(({ ItemID, Action }) => [ItemID, Action]),
    )
    return finishStep(context, plan, '领料', {}, () => {
      const items = lines.flatMap((line): Pickable[] => {
        const { ItemSource, ItemID, PickingCount, DeductionModel } = line
        const itemKind = itemKindOf(ItemSource)
        const read = readLine(world, itemKind, ItemID, PickingCount, line)
        if (read.count < 0) throw new Refusal(-1, `【${line.ItemName}】领料数量不能小于0`)
        if (read.count === 0) return []
        const [{ shares }] =
          ItemSource === 'CustomItem'
            ? [{ shares: [] }]
            : allocateUsableStock(context, itemKind, [read], DeductionModel)
        return [
          {
            ItemSource,
            ItemID,
            shares,
            count: read.count,
            Remark: line.Remark,
            PickingType: '生产领料',
            PickingTime: now(),
            ProducePlanID: plan.ProducePlanID,
            Action: actions.get(ItemID),
          },
        ]
      })
      if (items.length) pick(context, items)
    })
  },
}
