import { submitChecked } from '@/features/scanning/checkedSubmission'
import { events } from '@/screen'
import { alarm, ShowToast } from '@/utils/QLib/feedback'
import { SqlHelper, sql, table } from '@/utils/SqlHelper'
import { outCodeTable } from '@/utils/taskTables'
import { type TaskKind, wantedBy } from './taskKind'
import { type CustomerTask, isMixed } from './taskStore'

/** Why a task can't be submitted yet: its first line that holds more or less than it asks for. */
export function refuseCounts<Task extends CustomerTask>(
  kind: TaskKind<Task>,
  task: Task,
): string | undefined {
  if (isMixed(task) || !kind.isStrict()) return undefined
  const wanted = wantedBy(kind)
  const line = task.Products.find((line) => Number(line.CollectCount) !== wanted(line))
  return line && `产品[${line.ProductName}]采集不满足任务需求数量，无法提交任务`
}

/** Has a task checked, confirmed and booked. True once that is done. */
export function submitTask<Task extends CustomerTask>(
  kind: TaskKind<Task>,
  task: Task,
  refusalTitle = '提交提示',
): Promise<boolean> {
  const { TaskID } = task
  return submitChecked({
    TaskID,
    async anyCode() {
      const held = (await kind.heldBack?.(TaskID)) ?? new Set()
      const codes = await SqlHelper.QuerySql<{ Code: string }>(
        sql`SELECT Code FROM ${table(outCodeTable(TaskID))} LIMIT ${held.size + 1}`,
      )
      return codes.find(({ Code }) => !held.has(Code))?.Code
    },
    async check() {
      // What a bill leaves open can't be chosen here: the servers know where its goods go.
      const refusal = isMixed(task) ? kind.refuseHead(task) : refuseCounts(kind, task)
      if (refusal) {
        await alarm(refusalTitle, refusal)
        return undefined
      }
      try {
        // The lines of a submitted task are no longer counted.
        await kind.tasks.storeCounts(TaskID)
      } catch {
        ShowToast('本机存储异常，未提交任务', 'tts')
        return undefined
      }
      return kind.check(task)
    },
    isBooked: (code) => kind.isBooked(task, code),
    confirm: (result) => kind.confirm(result, task),
    removal: {
      find: (code) => kind.tasks.findCode(TaskID, code),
      async remove(code) {
        await kind.tasks.dropCode(TaskID, code)
        ShowToast('删除成功,请重新提交', 'tts')
        events.emit(kind.changed)
      },
    },
    close: () => kind.recordAttempt(TaskID),
  })
}
