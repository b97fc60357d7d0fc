import type { Card } from '@/components/card'
import type { ProduceFormula, ProduceFormulaStep, ProduceMaterial } from '@/records/workmanship'
import { toast } from '@/screen'
import { weighedItem } from '@/utils/amounts/goodsText'
import { Post } from '@/utils/servers/request'

/** A step of a workmanship, with what goes into it and its control points. */
export interface Step extends ProduceFormulaStep {
  Actions: ProduceFormula[]
}

/** The servers return the entries of each step under the JSON text of the step. */
export async function readSteps(WorkmanshipID: string): Promise<Step[]> {
  const groups = await Post('/api/produce/QueryProduceFormulaGroupByWorkmanshipID', {
    WorkmanshipID,
  })
  return Object.entries(groups).map(([step, Actions]) => ({ ...JSON.parse(step), Actions }))
}

/** Whether a workmanship is stored, as steps and materials need one. Tells the user if it isn't. */
export function requireStored(WorkmanshipID: string) {
  if (!WorkmanshipID) toast.bad('请先保存工艺基本信息')
  return !!WorkmanshipID
}

type Measured = Pick<ProduceFormula, 'Unit' | 'Weight' | 'WeightUnit'>

/** Formats a package of a material, such as 25kg/袋. */
export const packageText = ({ Weight, WeightUnit, Unit }: Measured) =>
  Number(Weight) > 0 ? `${Weight}${WeightUnit}/${Unit}` : Unit

/** At a control point, readers only see the remark, which tells what to do. */
export const entryFacts = (entry: ProduceFormula, isEdited: boolean) =>
  entry.ItemSource === 'Control'
    ? { 动作: isEdited && entry.Action, 备注: entry.Remark }
    : {
        类型: entry.ItemType,
        品牌: entry.ItemBrand,
        动作: entry.Action,
        备注: entry.Remark,
      }

export const materialCard = (line: ProduceMaterial): Card => ({
  title: line.ItemName,
  state: weighedItem(line.UseCount, line),
  facts: { 类型: line.ItemType, 品牌: line.ItemBrand, 备注: line.Remark },
})
