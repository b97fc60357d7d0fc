import type { ProducePlan } from '@/records/produce'

export interface PlanPipeline {
  /** Empty when the plan has none. */
  ID: string
  Name: string
}

/** The production lines of a plan: several are joined by ",". */
export function pipelinesOf({ PipelineID, PipelineName }: ProducePlan): PlanPipeline[] {
  const names = PipelineName.split(',')
  return (Number(PipelineID) === 0 ? '' : String(PipelineID))
    .split(',')
    .map((ID, index, { length }) => ({ ID, Name: length > 1 ? names[index] : PipelineName }))
}
