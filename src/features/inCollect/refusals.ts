import { vibration } from '@/platform/vibration'
import { events, tell } from '@/screen'
import type { InCollectTask } from '@/utils/taskTables'

/** A code that tells no product may belong to any. */
export const refuseProduct = (productNum: number, task: InCollectTask) =>
  productNum !== 0 && productNum !== Number(task.ProductNum)
    ? '此二维码非当前任务产品码,无法录入！\r\n请重新扫描'
    : undefined

/** Says that the task has what it asks for. More codes are taken all the same. */
export function tellComplete() {
  vibration.long()
  events.emit('tts', { txt: '采集目标已完成' })
  tell({ title: '扫码提示', message: '已达到任务需求数量，继续采集会超过任务实际产量' })
}
