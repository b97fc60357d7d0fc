import { vibration } from '@/platform/vibration'
import { ask } from '@/screen'

/** Whether the user agrees to lose the codes of what is deleted, be it booked already or not. */
export async function mayDelete(question: string, isUnanswered = false): Promise<boolean> {
  const warning = isUnanswered ? '\n上次提交未收到答复，可能已经生效！' : ''
  const answer = await ask({
    message: `${question}${warning}\n任务删除后相关采集数据将一起清除不可恢复！`,
    danger: 'confirm',
  })
  return answer === 'confirmed'
}

/** Whether the user agrees to take a collected code out. */
export async function mayDeleteCode(message = '您将删除此数码！！！'): Promise<boolean> {
  vibration.long()
  const answer = await ask({
    title: '重要提示',
    message,
    cancelText: '确定删除',
    confirmText: '取消操作',
    danger: 'cancel',
  })
  return answer === 'cancelled'
}
