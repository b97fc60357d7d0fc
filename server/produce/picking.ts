import type { PickingLine } from '../../src/records/produce'
import { $c } from '../../src/utils/amounts/exact'
import { now } from '../clock'
import { type Handlers, Refusal, type Signed } from '../handlers'
import { sums } from '../stock'
import { ownStock, pickedFromOwn, readLine } from '../stock/bills'
import { type Pickable, pick } from '../stock/pickings'
import { isUsable } from '../stock/usable'
import { asItem, waresOf } from '../stock/wares'
import { type Need, needsOf } from './needs'
import { finishStep, ownPlan } from './plans'

function lineOf(visit: Signed, { count, ...need }: Need): PickingLine {
  const { size, Specification, ...item } = asItem(visit.world, need)
  const there = sums(ownStock(visit, need.ItemID).filter(isUsable(visit.world))).SurplusCount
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
  '/api/produce/CheckPicking': ({ ProducePlanID }, visit) =>
    needsOf(visit.world, ownPlan(visit, ProducePlanID)).map((need) => lineOf(visit, need)),
  '/api/produce/ProducePlanPicking': (lines, visit) => {
    const { world } = visit
    if (!lines.length) throw new Refusal(-1, '没有领料项目')
    const plan = ownPlan(visit, lines[0].ProducePlanID)
    const actions = new Map(needsOf(world, plan).map(({ ItemID, Action }) => [ItemID, Action]))
    return finishStep(visit, plan, '领料', {}, () => {
      const items = lines.flatMap((line): Pickable[] => {
        const { ItemSource, ItemID, PickingCount, DeductionModel } = line
        const wares = waresOf(ItemSource)
        const read = readLine(world, wares, ItemID, PickingCount, line)
        if (read.count < 0) throw new Refusal(-1, `【${line.ItemName}】领料数量不能小于0`)
        if (read.count === 0) return []
        const [{ shares }] =
          ItemSource === 'CustomItem'
            ? [{ shares: [] }]
            : pickedFromOwn(visit, wares, [read], DeductionModel)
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
      if (items.length) pick(visit, items)
    })
  },
}
