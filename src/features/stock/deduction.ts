import type { DeductionModel } from '@/records/stock'
import { choose } from '@/screen'

const models: Record<string, DeductionModel> = {
  自动按照采购日期从旧到新依次出库: 'CreateTime',
  自动按照保质到期从旧到新依次出库: 'ExpireTime',
  手动从采购项目列表中选择如何出库: 'Config',
}

/** Asks how the batches are found that a bill moves; undefined when the user looks at it again. */
export async function askDeduction(question: { title: string; message: string }) {
  const way = await choose({ ...question, buttons: [...Object.keys(models), '再看看'] })
  return models[way ?? '']
}
