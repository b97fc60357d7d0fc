import type { Tone, Toned } from '@/components/Facts.vue'
import { PlanStatus, type ProducePlan } from '@/records/produce'
import { $c } from '@/utils/exact'
import { UnitTransform } from '@/utils/QLib/numbers'

const states: Record<ProducePlan['PlanStatus'], [text: string, tone: Tone]> = {
  [PlanStatus.created]: ['已创建', 'action'],
  [PlanStatus.picked]: ['已领料', 'warn'],
  [PlanStatus.producing]: ['生产中', 'good'],
  [PlanStatus.finished]: ['已完成', 'good'],
  [PlanStatus.abolished]: ['已作废', 'bad'],
  [PlanStatus.calledBack]: ['已召回', 'bad'],
}

/** Undefined for a state that only other screens know. */
export function stateOf({ PlanStatus }: ProducePlan): Toned | undefined {
  const [text, tone] = states[PlanStatus] ?? []
  return text === undefined ? undefined : { text, tone }
}

/** Packages of a plan with their weight, such as 20箱(60kg). */
export const packagesText = (
  count: number,
  {
    PackageUnit,
    PackageWeight,
    WeightUnit,
  }: Pick<ProducePlan, 'PackageUnit' | 'PackageWeight' | 'WeightUnit'>,
) => `${count}${PackageUnit}(${UnitTransform($c(count).multiply(PackageWeight).value, WeightUnit)})`

export const nameOf = ({ BatchNo, ProductName }: Pick<ProducePlan, 'BatchNo' | 'ProductName'>) =>
  `[${BatchNo}] ${ProductName}`
