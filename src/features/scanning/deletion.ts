import { vibration } from '@/platform/vibration'
import { agrees } from '@/screen'
import { unanswered } from '@/utils/TaskManager/requestNotes'
import { mustSwitchOrg } from '@/utils/TaskManager/taskOrgs'

/** Warns if the tasks may be booked already. */
export async function confirmTaskDeletion(
  question: string,
  tasks: { TaskID: string }[],
): Promise<boolean> {
  if (await mustSwitchOrg(tasks)) return false
  const isUnanswered = tasks.some(({ TaskID }) => unanswered.has(TaskID))
  const warning = isUnanswered ? '\n上次提交未收到答复，可能已经生效！' : ''
  return agrees({
    message: `${question}${warning}\n任务删除后相关采集数据将一起清除不可恢复！`,
    danger: 'confirm',
  })
}

export function confirmCodeDeletion(message = '您将删除此数码！！！'): Promise<boolean> {
  vibration.long()
  return agrees({
    title: '重要提示',
    message,
    confirmText: '确定删除',
    cancelText: '取消操作',
    danger: 'confirm',
  })
}

/** Asks twice before everything that was scanned is deleted. */
export async function confirmClearing(): Promise<boolean> {
  const question = {
    message: '此操作即将清除本次已扫码的数码信息。如果您不是想放弃这些已扫描的数码记录，请勿操作',
    confirmText: '确认清除',
    cancelText: '暂不清除',
    danger: 'confirm',
  } as const
  return (
    (await agrees({ title: '数码清空提醒', ...question })) &&
    (await agrees({ title: '再次确认是否清空', ...question }))
  )
}
