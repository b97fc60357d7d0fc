import { events } from '@/screen'
import { alarm, ShowToast } from '@/utils/QLib/feedback'
import type { SentGoods } from '@/utils/TaskManager/requestNotes'
import { submitGoods } from '@/utils/TaskManager/submitGoods'
import { type TaskKind, wantedBy } from './taskKind'
import { type CustomerTask, isMixed } from './taskStore'

/** Returns why a task can't be submitted: its first line that holds more or less than it asks for. */
export function refuseCounts<Task extends CustomerTask>(
  kind: TaskKind<Task>,
  task: Task,
): string | undefined {
  if (isMixed(task) || !kind.isStrict()) return undefined
  const wanted = wantedBy(kind)
  const line = task.Products.find((line) => Number(line.CollectCount) !== wanted(line))
  return line && `产品[${line.ProductName}]采集不满足任务需求数量，无法提交任务`
}

/** Has the servers check a task, the user confirm it, and the goods booked. True once that is done. */
export function submitTask<Task extends CustomerTask, Result extends SentGoods>(
  kind: TaskKind<Task, Result>,
  task: Task,
  refusalTitle = '提交提示',
): Promise<boolean> {
  const { TaskID } = task
  return submitGoods(
    kind.booking,
    TaskID,
    async (book) => {
      // Only mixed scans are checked for a customer. For bills, the servers know where the goods go.
      const refusal = isMixed(task) ? kind.refuseHead(task) : refuseCounts(kind, task)
      if (refusal) return alarm(refusalTitle, refusal)
      try {
        // Store the counts now, as those of a submitted task aren't updated any more.
        await kind.tasks.storeCounts(TaskID)
      } catch {
        return ShowToast.bad('本机存储异常，未提交任务', 'tts')
      }
      const result = await kind.check(task)
      if (result) await kind.confirm(result, () => book(result), task)
    },
    {
      find: (code) => kind.tasks.findCode(TaskID, code),
      async remove(code) {
        await kind.tasks.dropCode(TaskID, code)
        ShowToast.good('删除成功,请重新提交', 'tts')
        events.emit(kind.changedEvent)
      },
    },
  )
}
