import { choose } from '@/screen'
import { denyAttempt } from '@/utils/TaskManager/booking'
import { recordBatchAttempt } from '@/utils/TaskManager/saleOut'

/**
 * Asks what became of a shipment by batches whose answer was lost: it has no codes that the servers
 * could tell. True when it is to be made again.
 */
export async function isToRepeat(TaskID: string): Promise<boolean> {
  const way = await choose({
    title: '上次提交未收到答复',
    message:
      '此任务已提交过一次，但没有收到服务器的答复，可能已经生效。请先核对库存或销售单，避免重复提交。',
    buttons: ['未生效，重新配置', '已生效，标记为已提交', '取消'],
  })
  if (way === '已生效，标记为已提交') await recordBatchAttempt(TaskID)
  if (way !== '未生效，重新配置') return false
  await denyAttempt(TaskID)
  return true
}
