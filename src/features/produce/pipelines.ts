import type { ProducePlan } from '@/records/produce'

export interface PlanPipeline {
  /** Empty if the plan has none. */
  ID: string
  Name: string
}

/** Returns the production lines of a plan, which are joined by ",". */
export function pipelinesOf({ PipelineID, PipelineName }: ProducePlan): PlanPipeline[] {
  const names = PipelineName.split(',')
  return (Number(PipelineID) === 0 ? '' : String(PipelineID))
    .split(',')
    .map((ID, index, { length }) => ({ ID, Name: length > 1 ? names[index] : PipelineName }))
}
