import type { ProduceFormula, ProduceFormulaStep } from '@/records/workmanship'
import { $c } from '@/utils/exact'
import { UnitTransform } from '@/utils/QLib/numbers'
import { Post } from '@/utils/request'

/** A step of a workmanship with what goes into it, and what is to be watched there. */
export interface Step extends ProduceFormulaStep {
  Actions: ProduceFormula[]
}

/** The servers name the entries of each step by the JSON text of the step. */
export async function readSteps(WorkmanshipID: string): Promise<Step[]> {
  const groups = await Post('/api/produce/QueryProduceFormulaGroupByWorkmanshipID', {
    WorkmanshipID,
  })
  return Object.entries(groups).map(([step, Actions]) => ({ ...JSON.parse(step), Actions }))
}

/** A count of an ingredient with its weight, such as 2袋(50kg). */
export const amountText = (
  count: number,
  { Unit, Weight, WeightUnit }: Pick<ProduceFormula, 'Unit' | 'Weight' | 'WeightUnit'>,
) => `${count}${Unit}(${UnitTransform($c(count).multiply(Weight).value, WeightUnit)})`
