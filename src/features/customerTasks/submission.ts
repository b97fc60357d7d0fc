import { events } from '@/screen'
import { alarm, ShowToast } from '@/utils/QLib/feedback'
import type { SentGoods } from '@/utils/TaskManager/requestNotes'
import { submitGoods } from '@/utils/TaskManager/submitGoods'
import { shortageText } from './lineCounts'
import { type TaskKind, wantedBy } from './taskKind'
import { type CustomerTask, collectedCount, isMixed } from './taskStore'

/** Returns why a task can't be submitted: its first line that holds more or less than it asks for. */
export function countsRefusal<Task extends CustomerTask>(
  kind: TaskKind<Task>,
  task: Task,
): string | undefined {
  if (isMixed(task) || !kind.isStrict()) return undefined
  const wanted = wantedBy(kind)
  const line = task.Products.find((line) => Number(line.CollectCount) !== wanted(line))
  return line && `产品[${line.ProductName}]采集不满足任务需求数量，无法提交任务`
}

/** Tells the user how to go on after a refused code was deleted. */
async function tellDeletion<Task extends CustomerTask>(kind: TaskKind<Task>, TaskID: string) {
  const task = await kind.tasks.read(TaskID)
  const wanted = wantedBy(kind)
  const lines = task && !isMixed(task) ? task.Products : []
  const missing = lines.map((line) => shortageText(line, wanted(line))).filter(Boolean)
  const nextStep = kind.isStrict() ? '请继续采集' : '请继续采集或重新提交'
  const text = missing.length
    ? `删除成功，${missing.join('、')}，${nextStep}`
    : task && collectedCount(task) === 0
      ? '删除成功'
      : '删除成功,请重新提交'
  ShowToast.good(text, 'tts')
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
      const refusal = isMixed(task) ? kind.headRefusal(task) : countsRefusal(kind, task)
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
        await tellDeletion(kind, TaskID)
        events.emit(kind.changedEvent)
      },
    },
  )
}
