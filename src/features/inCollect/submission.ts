import { closeBooked } from '@/features/scanning/checkedSubmission'
import { tellFailure } from '@/features/scanning/refusals'
import { masked } from '@/screen'
import { Post, ServerFailure } from '@/utils/request'
import { SqlHelper, sql, table } from '@/utils/SqlHelper'
import { denyAttempt, hasOpenAttempt } from '@/utils/TaskManager/booking'
import {
  recordAttempt,
  SubmitLevelPreCodeTask,
  SubmitNomalCodeTask,
} from '@/utils/TaskManager/inCollection'
import { type InCollectTask, inCodeTable } from '@/utils/taskTables'
import { isOfLabelSets } from './tasks'

/** Submits a task with its codes. True once it is booked. */
export async function submitTask(task: InCollectTask): Promise<boolean> {
  const { TaskID } = task
  const isRepeated = await hasOpenAttempt(TaskID)
  try {
    const submit = isOfLabelSets(task) ? SubmitLevelPreCodeTask : SubmitNomalCodeTask
    return (await submit(task)) === true
  } catch (failure) {
    if (!(failure instanceof ServerFailure)) throw failure
    if (isRepeated && !failure.isExpiry) {
      const isBooked = await masked('提交中...', () => isInStock(task))
      const close = () => recordAttempt(TaskID)
      if (isBooked) return closeBooked({ TaskID, close }, failure.ResDesc)
      if (isBooked === false) await denyAttempt(TaskID)
    }
    await tellFailure(failure)
    return false
  }
}

/** Whether the servers know the task's codes by its batch; undefined when they don't answer. */
async function isInStock({ TaskID, BatchNo }: InCollectTask): Promise<boolean | undefined> {
  const codes = table(inCodeTable(TaskID))
  // One code may be known from elsewhere: that is then the reason of the refusal.
  const firstAndLast = await SqlHelper.QuerySql<{ Code: string }>(
    sql`SELECT Code FROM ${codes}
      WHERE rowid IN (SELECT min(rowid) FROM ${codes} UNION SELECT max(rowid) FROM ${codes})`,
  )
  const quiet = { custom: { hideToast: true } }
  try {
    const known = await Promise.all(
      firstAndLast.map(({ Code }) => Post('/api/TraceCode/QueryCodeInfo', { Code }, quiet)),
    )
    return known.every((info) => info?.Produce?.BatchNo === BatchNo)
  } catch (failure) {
    return failure instanceof ServerFailure && failure.isUnanswered ? undefined : false
  }
}
