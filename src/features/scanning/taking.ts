import { agrees, pageBelow, replacePage, toast, type usePage } from '@/screen'
import { ServerFailure } from '@/utils/servers/request'

interface Takeover {
  /** Reserves the published task for this device. Refused if another one has it. */
  reserve: () => Promise<unknown>
  store: () => Promise<unknown>
  isOnDevice: () => Promise<boolean>
  release: () => Promise<unknown>
}

/** Takes over a published task. Returns true once it is reserved and stored on this device. */
export async function takeTask({
  reserve,
  store,
  isOnDevice,
  release,
}: Takeover): Promise<boolean> {
  try {
    await reserve()
  } catch (failure) {
    // The servers may have reserved the task even though their answer was lost.
    if (failure instanceof ServerFailure && failure.isUnanswered) await release()
    throw failure
  }
  try {
    await store()
    return true
  } catch {
    toast.bad('创建失败')
    if (!(await isOnDevice().catch(() => false))) await release()
    return false
  }
}

/** Asks whether to take more tasks; if not, opens the list of taken ones. Returns true if the user stays. */
export async function offerMoreTasks({ close }: ReturnType<typeof usePage>, taskList: string) {
  const isFromTaskList = pageBelow() === taskList
  const isDone = await agrees({
    title: '提示',
    tone: 'good',
    message: '任务同步成功，是否继续同步',
    cancelText: '继续选择同步',
    confirmText: isFromTaskList ? '返回' : '完成同步',
  })
  if (!isDone) return true
  if (isFromTaskList) close()
  else await replacePage(taskList)
  return false
}
