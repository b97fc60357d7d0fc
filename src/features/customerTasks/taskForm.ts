import { agrees, events, toast, usePage } from '@/screen'
import type { EntryOptions } from '@/utils/forms/entry'
import { useForm } from '@/utils/forms/form'
import { randomId } from '@/utils/QLib/randomId'
import { ShowDate } from '@/utils/QLib/text'
import type { TaskKind } from './taskKind'
import { type CustomerTask, collectedCount } from './taskStore'

/** The form for a new task, or for the one with the page's `TaskID`. */
export function useTaskForm<Task extends CustomerTask>(
  { tasks, changedEvent }: TaskKind<Task>,
  initial: () => Task,
  checks: EntryOptions<Task>['checks'],
) {
  const page = usePage<{ TaskID: string }>()
  const { TaskID } = page.params

  async function load(): Promise<Task> {
    page.setTitle('编辑任务')
    const task = await tasks.read(TaskID as string)
    if (!task) throw new Error(`There is no task ${TaskID}`)
    return { ...task, CreateTime: ShowDate(task.CreateTime) }
  }

  /** Asks before a task with scanned codes changes to batches, as the codes are kept but no longer used. */
  async function confirm(task: Task) {
    const stored = !tasks.hasCodes(task) && TaskID ? await tasks.read(TaskID) : undefined
    return (
      !stored ||
      collectedCount(stored) === 0 ||
      agrees({ message: '本机已扫描的数码不用于批次采集', confirmText: '改为批次采集' })
    )
  }

  async function save(task: Task) {
    const what = TaskID ? '编辑' : '创建'
    try {
      await (TaskID ? tasks.edit(task) : tasks.store({ ...task, TaskID: randomId() }))
    } catch (error) {
      toast.bad(`${what}失败`)
      throw error
    }
    events.emit(changedEvent)
    toast.good(`${what}成功`)
  }

  return useForm<Task>(initial, { load: !!TaskID && load, checks, confirm, save, closeAfter: 0 })
}
