import { vibration } from '@/platform/vibration'
import { agrees } from '@/screen'

/** Whether the user agrees to lose the codes of what is deleted, be it booked already or not. */
export function mayDelete(question: string, isUnanswered = false): Promise<boolean> {
  const warning = isUnanswered ? '\n上次提交未收到答复，可能已经生效！' : ''
  return agrees({
    message: `${question}${warning}\n任务删除后相关采集数据将一起清除不可恢复！`,
    danger: 'confirm',
  })
}

/** Whether the user agrees to take a collected code out. */
export function mayDeleteCode(message = '您将删除此数码！！！'): Promise<boolean> {
  vibration.long()
  return agrees({
    title: '重要提示',
    message,
    confirmText: '确定删除',
    cancelText: '取消操作',
    danger: 'confirm',
  })
}
