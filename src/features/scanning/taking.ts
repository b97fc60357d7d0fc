import { agrees, pageBelow, replacePage, toast, type usePage } from '@/screen'
import { ServerFailure } from '@/utils/request'

interface Taking {
  /** Keeps the published task for this device; refused when another one has it. */
  mark: () => Promise<unknown>
  store: () => Promise<unknown>
  isOnDevice: () => Promise<boolean>
  release: () => Promise<unknown>
}

/** Makes a published task one of this device; true when it is marked and stored. */
export async function takeTask({ mark, store, isOnDevice, release }: Taking): Promise<boolean> {
  try {
    await mark()
  } catch (failure) {
    // Without an answer, the servers may keep the task for this device all the same.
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

/** Stays to take more tasks, or goes on to the list of those taken. True when it stays. */
export async function goOnAfterTaking({ close }: ReturnType<typeof usePage>, taskList: string) {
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
