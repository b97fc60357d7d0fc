import type { CodeBatchPlan } from '@/records/codeBatches'
import { toast } from '@/screen'
import { Post, ServerFailure } from '@/utils/servers/request'

/** Returns the plan that the codes of a batch belong to; "0" if there is none. */
async function planOfCodes(BatchID: number | string): Promise<string> {
  const first = { BatchID, PageSize: 1, PageNum: 1 }
  const { ArrayData } = await Post('/api/TraceCode/QueryTraceCodeItems', first)
  return String(ArrayData[0]?.PlanID ?? 0)
}

/**
 * Creates the finished plan that takes over the codes of a batch. As this can't be undone, looks at the codes
 * if an answer was lost, and never creates a plan twice.
 */
export function planMaker(BatchID: string) {
  let planBefore: string
  let mayBeMade = false
  const isMade = async () => (await planOfCodes(BatchID)) !== planBefore

  return {
    async load() {
      planBefore = await planOfCodes(BatchID)
    },
    async make(Plan: CodeBatchPlan, warehouseID: number | string, warehouseName: string) {
      if (mayBeMade && (await isMade())) return
      try {
        const request = { BatchID, warehouseID, warehouseName, Plan }
        await Post('/api/produce/CreateProducePlanFromCodeBatch', request)
      } catch (failure) {
        if (!(failure instanceof ServerFailure && failure.isUnanswered)) throw failure
        mayBeMade = true
        if (await isMade()) return
        const ResDesc = '网络错误，生产任务没有创建，请再次提交'
        toast.bad(ResDesc)
        throw new ServerFailure({ ResCode: -1, ResDesc, ResData: null })
      }
    },
  }
}
