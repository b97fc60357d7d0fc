import { ask } from '@/screen'

/** Whether the user agrees to lose the codes of what is deleted. */
export async function mayDelete(question: string): Promise<boolean> {
  const answer = await ask({
    message: `${question}\n任务删除后相关采集数据将一起清除不可恢复！`,
    danger: 'confirm',
  })
  return answer === 'confirmed'
}
