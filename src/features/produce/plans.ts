import { statesOf } from '@/components/states'
import { PlanStatus, type ProducePlan } from '@/records/produce'
import { IsSelfOrg } from '@/utils/organisations'

export const planStates = statesOf({
  [PlanStatus.created]: ['已创建', 'action'],
  [PlanStatus.picked]: ['已领料', 'warn'],
  [PlanStatus.producing]: ['生产中', 'good'],
  [PlanStatus.finished]: ['已完成', 'good'],
  [PlanStatus.abolished]: ['已作废', 'bad'],
  [PlanStatus.calledBack]: ['已召回', 'bad'],
})

export const nameOf = ({ BatchNo, ProductName }: Pick<ProducePlan, 'BatchNo' | 'ProductName'>) =>
  `[${BatchNo}] ${ProductName}`

/** Returns a production date with the batch number that follows from it. */
export const batchOf = (CreateTime: string) => ({
  CreateTime,
  BatchNo: CreateTime.replace(/-/g, ''),
})

export type PlanAction =
  | '生产领料'
  | '编辑任务'
  | '删除任务'
  | '投料生产'
  | '查看详情'
  | '领料记录'
  | '任务作废'
  | '复制计划'

/** Returns what the user can do with a plan in its state. Other organisations can only view it. */
export function actionsForPlan({ PlanStatus: status, StoreID }: ProducePlan): PlanAction[] {
  if (!IsSelfOrg(StoreID)) {
    if (status < PlanStatus.picked) return []
    return status === PlanStatus.picked ? ['领料记录', '查看详情'] : ['领料记录']
  }
  if (status === PlanStatus.created) return ['生产领料', '编辑任务', '删除任务']
  if (status === PlanStatus.picked) return ['投料生产', '领料记录', '任务作废']
  return [status > PlanStatus.picked ? '查看详情' : '领料记录', '复制计划']
}
