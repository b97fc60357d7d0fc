import { computed, reactive } from 'vue'
import { confirmTaskDeletion } from '@/features/scanning/deletion'
import { useStoredTasks } from '@/features/scanning/storedTasks'
import { vibration } from '@/platform/vibration'
import { usePage } from '@/screen'
import { TaskStatus, TaskType } from '@/utils/device/taskTables'
import { action } from '@/utils/forms/action'
import { ServerFailure } from '@/utils/servers/request'
import { readUnanswered } from '@/utils/TaskManager/requestNotes'
import { traceInBackground } from '@/utils/TaskManager/unansweredGoods'
import { lostBillReason } from './bills'
import { submitTask } from './submission'
import type { TaskKind } from './taskKind'
import type { CustomerTask } from './taskStore'

/** The index of a tab is the status of its tasks. */
export const tabs = ['未完成任务', '已完成任务']

/** Up to this many bills are read one by one, which is faster than loading a list. */
const FEW = 3

/** The tasks of one kind on this device, for the page that lists them. */
export function useTaskList<Task extends CustomerTask>(
  kind: TaskKind<Task>,
  /** Finds out what became of unfinished tasks that were submitted. */
  lookAfterAll = (tasks: Task[]) => traceInBackground(kind.booking, tasks),
) {
  const page = usePage()
  const { tasks, ...stored } = useStoredTasks(kind.tasks.withStatus)
  /** Why this device has lost the bills of some tasks, by task id. */
  const lostBills = reactive(new Map<string, string>())

  async function load(status: Task['Status']) {
    kind.pendingReleases.send()
    await readUnanswered()
    const loaded = await stored.load(status)
    if (status !== TaskStatus.unfinished) return
    lookAfterAll(loaded)
    findLostBills(loaded)
  }

  /** Warns if another device has taken a bill, as its goods would be shipped twice. */
  async function findLostBills(unfinished: Task[]) {
    const published = unfinished.filter(({ Type }) => Type === TaskType.fromServer)
    // The list covers most of them. Users who may not see it read each bill.
    const known = published.length > FEW ? await kind.waitingBills().catch(() => []) : []
    for (const { TaskID } of published) {
      try {
        const loss = await lostBillReason(kind, TaskID, known)
        if (loss) lostBills.set(TaskID, loss)
        else lostBills.delete(TaskID)
      } catch (failure) {
        if (!(failure instanceof ServerFailure)) throw failure
        // Without an answer, nothing is known about the others either.
        return
      }
    }
  }

  const reload = () =>
    Promise.all([
      load(TaskStatus.unfinished),
      tasks.value[TaskStatus.submitted] && load(TaskStatus.submitted),
    ])

  page.on(kind.changedEvent, reload)
  page.on(kind.scanEndedEvent, async (ids) => {
    for (const TaskID of ids) {
      const task = tasks.value[TaskStatus.unfinished]?.find((other) => other.TaskID === TaskID)
      if (task) Object.assign(task, await kind.tasks.read(TaskID))
    }
    findLostBills(tasks.value[TaskStatus.unfinished] ?? [])
  })

  const deleteTasks = action('删除中...', kind.tasks.remove)

  /** Deletes tasks with all their codes. Bills that weren't finished are released for others. */
  async function remove(removed: Task[], question = '确定删除此采集任务?') {
    vibration.long()
    if (!(await confirmTaskDeletion(question, removed)) || !(await deleteTasks(removed))) return
    reload()
    const taken = removed.filter(
      ({ Type, Status }) => Type === TaskType.fromServer && Status === TaskStatus.unfinished,
    )
    if (taken.length) await kind.pendingReleases.add(...taken.map(({ TaskID }) => TaskID))
  }

  return {
    tasks,
    lostBills,
    /** The next step is to take a task. */
    isEmpty: computed(() => tasks.value[TaskStatus.unfinished]?.length === 0),
    load,
    loadMore: stored.loadMore,
    reload,
    remove,
    async submitTask(task: Task) {
      if (!(await submitTask(kind, task))) await load(TaskStatus.unfinished)
    },
  }
}
