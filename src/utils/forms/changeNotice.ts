import { tell } from '@/screen'

/** Tells the user what has just changed. Not by a toast, as the next tap would submit what they haven't read. */
export const tellChange = (title: string, message = '请核对后再提交') =>
  tell({ title, tone: 'bad', message })

/**
 * Returns a function that reads a record again before it is sent. That returns false if the record has changed,
 * after telling the user, or if reading fails. `shown` returns what the user sees of the record, and `changedBefore`
 * whether it had already changed without a notice.
 */
export function useChangeNotice(shown: () => unknown, changedBefore = () => false) {
  return async (read: () => Promise<boolean>): Promise<boolean> => {
    const before = JSON.stringify(shown())
    if (!(await read())) return false
    const wasChanged = changedBefore()
    if (JSON.stringify(shown()) === before && !wasChanged) return true
    await tellChange('数据刚刚更新')
    return false
  }
}
