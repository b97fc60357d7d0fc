import { computed, reactive, ref } from 'vue'
import { submitAndClose } from '@/features/scanning/actions'
import { events, takeHandedOver, usePage } from '@/screen'
import { outCodeTable } from '@/utils/device/taskTables'
import { type LineScanning, useLineScanning } from './lineScanning'
import { submitTask } from './submission'
import { type TaskKind, wantedBy } from './taskKind'
import type { CustomerTask } from './taskStore'

/** Collects the codes of the task that a list has handed over to this page. */
export function useTaskScanning<Task extends CustomerTask>(
  kind: TaskKind<Task>,
  options: Pick<LineScanning<Task['Products'][number]>, 'marksPallets' | 'check' | 'onRepeat'> = {},
) {
  const page = usePage<{ pk: string }>()
  const task = reactive(takeHandedOver<Task>(page.params.pk ?? '') as Task) as Task
  const { TaskID, Products: lines } = task
  const codeTable = outCodeTable(TaskID)
  const wanted = wantedBy(kind)

  const scanning = useLineScanning<Task['Products'][number]>({
    lines,
    codeTable,
    wanted,
    purpose: kind.purpose,
    limitsCount: kind.isStrict(),
    ...options,
  })

  /** Updates the counts of the lines. Opens the line if it is the only one. */
  async function load() {
    if (lines.length === 1) scanning.openLine.value ??= lines[0]
    await scanning.load()
  }

  page.onLoad(() => page.betweenScans(load))
  page.onUnload(() =>
    page.betweenScans(async () => {
      await kind.tasks.storeCounts(TaskID)
      events.emit(kind.scanEndedEvent, [TaskID])
    }),
  )

  /** Some companies may submit incomplete tasks, which happens when the servers refuse a code. */
  const mayResubmit = ref(false)

  async function submit() {
    const wasComplete = scanning.isComplete.value
    const isDone = await submitTask(kind, task, '扫码提示')
    if (isDone) return true
    mayResubmit.value = !kind.isStrict()
    // The user may have deleted a code that the servers refused.
    await load()
    if (wasComplete) await scanning.openShortLine()
    return false
  }

  return {
    ...scanning,
    task,
    codeTable,
    customer: kind.customer(task),
    wanted,
    /** Whether the next step can be to submit. */
    isSubmittable: computed(() => scanning.isComplete.value || mayResubmit.value),
    submit: () => submitAndClose(page, task, submit),
  }
}
