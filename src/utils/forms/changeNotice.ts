import { toast } from '@/screen'

/** In ms. Nobody reads a message faster. */
export const READING_TIME = 1000

/**
 * Returns a function that reads a record again before it is sent. That returns false if the record has changed,
 * after telling the user, or if reading fails. `shown` returns what the user sees of the record, and `changedBefore`
 * whether it had already changed without a notice.
 */
export function useChangeNotice(shown: () => unknown, changedBefore = () => false) {
  let notice = { time: 0, shown: '' }
  return async (read: () => Promise<boolean>): Promise<boolean> => {
    const before = JSON.stringify(shown())
    // Another quick tap must not submit what the user hasn't read yet.
    if (before === notice.shown && performance.now() - notice.time < READING_TIME) return false
    if (!(await read())) return false
    const now = JSON.stringify(shown())
    const wasChanged = changedBefore()
    if (now === before && !wasChanged) return true
    notice = { time: performance.now(), shown: now }
    toast.bad('数据刚刚更新，请核对后再提交')
    return false
  }
}
