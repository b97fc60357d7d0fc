import { type Ref, ref, watch } from 'vue'
import { submitTask } from '@/features/customerTasks/submission'
import type { TaskKind } from '@/features/customerTasks/taskKind'
import type { CustomerTask } from '@/features/customerTasks/taskStore'
import { refuseEarlyScans, submitAndClose } from '@/features/scanning/actions'
import type { Refusal, ScanWork } from '@/features/scanning/refusals'
import { vibration } from '@/platform/vibration'
import { agrees, events, leaveField, masked, toast, usePage } from '@/screen'
import { type OutCodeRow, outCodeTable } from '@/utils/device/taskTables'
import { useDefaults } from '@/utils/forms/defaults'
import { formatTime } from '@/utils/QLib/dates'
import { ShowToast } from '@/utils/QLib/feedback'
import { randomId } from '@/utils/QLib/randomId'
import { ShowDate } from '@/utils/QLib/text'
import { useReading } from '@/utils/servers/reading'
import { useMixedCodes } from './codes'

interface Options {
  /** Takes codes only once the customer is chosen, which stores the task. By default, a code stores it. */
  customerFirst?: boolean
  /** Called for a code that the task has already. */
  onRepeat: (known: OutCodeRow) => unknown
  /** Returns why a new code is refused. Its value is undefined while codes aren't checked. */
  check?: Readonly<Ref<((code: string) => Promise<Refusal | undefined>) | undefined>>
  /** Returns the pallet mark for new codes. */
  stack?: () => OutCodeRow['Stack']
}

/** Holds a task for any goods: a new one, or the one with the page's `TaskID`. */
export function useMixedTask<Task extends CustomerTask>(
  kind: TaskKind<Task>,
  initial: () => Omit<Task, 'TaskID' | 'Status' | 'Type' | 'Products'>,
  { customerFirst = false, onRepeat, check, stack = () => '0' }: Options,
) {
  const page = usePage<{ TaskID: string }>()
  refuseEarlyScans(page)
  const Products = [{ ProductID: 'Chaos', CollectCount: 0 }]
  const task = ref({ ...initial(), TaskID: '', Status: 0, Type: -1, Products }) as Ref<Task>
  useDefaults<object>(task, initial, () => !!task.value.TaskID)
  const codes = useMixedCodes<OutCodeRow>(
    () => task.value.TaskID && outCodeTable(task.value.TaskID),
  )

  const reading = useReading(async () => {
    const { TaskID } = page.params
    if (!TaskID) return true
    const stored = await kind.tasks.read(TaskID)
    if (!stored) throw new Error(`There is no task ${TaskID}`)
    task.value = { ...stored, CreateTime: ShowDate(stored.CreateTime) }
    await codes.load()
    return true
  })

  async function save() {
    const { TaskID, Products } = task.value
    Products[0].CollectCount = codes.count.value
    try {
      if (TaskID) await kind.tasks.edit(task.value)
      else {
        const added = { ...task.value, TaskID: randomId() }
        await kind.tasks.store(added)
        task.value.TaskID = added.TaskID
      }
    } catch (error) {
      vibration.long()
      toast.bad('保存失败')
      throw error
    }
    events.emit(kind.changedEvent)
  }

  function take(Code: string): ScanWork {
    if (customerFirst && !kind.customer(task.value)) return async () => '请选择客户信息'
    const row = { Code, Stack: stack(), CreateTime: formatTime(new Date()) } as OutCodeRow
    // Ask at once, so that all waiting codes are checked in parallel: servers are slower than scanners.
    const checking = check?.value?.(Code)

    return async () => {
      if (checking) {
        const known = await codes.find(Code)
        if (known) return void onRepeat(known)
        const problem = await checking
        if (problem) return problem
      }
      if (!task.value.TaskID) await save()
      const known = await codes.add(row)
      if (known) return void onRepeat(known)
      ShowToast.good('扫描成功', 'tts')
    }
  }

  /** Saves the task for later. */
  async function saveForLater() {
    const refusal = kind.headRefusal(task.value)
    return refusal ? toast.bad(refusal) : saveAndClose()
  }

  async function saveAndClose() {
    const isSaved = await page.afterAllScans(async () => {
      await masked('保存中...', save)
      return true
    })
    if (!isSaved) return
    toast.good('保存成功')
    page.close()
  }

  async function leave() {
    // Fields only tidy and complete their text when they are left.
    leaveField()
    if (!reading.value) return page.close()
    const { TaskID } = task.value
    const refusal = kind.headRefusal(task.value)
    if (codes.count.value === 0 && (!TaskID || refusal)) {
      if (TaskID) {
        await kind.tasks.remove([task.value])
        events.emit(kind.changedEvent)
      }
      return page.close()
    }
    if (!refusal || (await confirmIncomplete(refusal))) await saveAndClose()
  }

  /** Offers to leave an incomplete task, as nothing can be chosen without a connection. */
  function confirmIncomplete(refusal: string) {
    vibration.long()
    return agrees({
      message: kind.customer(task.value) ? refusal : '您已扫描过数码，请选择客户信息保存后再退出',
      confirmText: '稍后选择',
      cancelText: '继续填写',
      main: 'cancel',
    })
  }

  page.onBackPress(() => {
    leave()
    return true
  })

  // Store each change, as the app may end at any time. Otherwise, the customer's usual recipient would return. Scans
  // may be waiting for the servers, so don't queue this behind them.
  watch(task, () => task.value.TaskID && kind.tasks.edit(task.value), { deep: true })

  async function submit() {
    const refusal = kind.headRefusal(task.value)
    if (refusal) return toast.bad(refusal)
    await submitAndClose(page, task.value, async () => {
      if (codes.count.value === 0) {
        vibration.long()
        toast.bad('您没有扫码追溯码,无法提交')
        return false
      }
      await save()
      const isDone = await submitTask(kind, task.value)
      // The user may have deleted a code that the servers refused.
      if (!isDone) await codes.load()
      return isDone
    })
  }

  return {
    task,
    codes,
    reading,
    take,
    saveForLater,
    submit,
    /** Stores the task even before its first code. */
    storeHead: () => page.betweenScans(save),
    async remove({ Code }: OutCodeRow) {
      await page.betweenScans(() => codes.remove(Code))
      ShowToast.good('删除成功', 'tts')
    },
  }
}
