import { ask } from '@/screen'
import { sql, table } from '@/utils/SqlHelper'
import type { OutCodeRow } from '@/utils/taskTables'

export const isPallet = ({ Stack }: Pick<OutCodeRow, 'Stack'>) => Stack === '1'

/** Whether the user agrees that a collected code stands for its whole pallet, or no longer does. */
export async function mayMarkPallet(code: OutCodeRow): Promise<boolean> {
  const isMarked = isPallet(code)
  const answer = await ask({
    title: isMarked ? '取消托盘标记' : '托盘码标记',
    message: `${isMarked ? '您将取消托盘标记：' : '您将对此码标记为托盘码：'}${code.Code}`,
    cancelText: isMarked ? '确定取消此码的托盘标记' : '确定将此码标记为托盘出库',
    confirmText: '取消操作',
    main: 'cancel',
  })
  return answer === 'cancelled'
}

/** Sets the mark of a code, or takes it away. */
export const markPallet = (codeTable: string, code: OutCodeRow) =>
  sql`UPDATE ${table(codeTable)} SET Stack = ${isPallet(code) ? '0' : '1'} WHERE Code = ${code.Code}`
