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
