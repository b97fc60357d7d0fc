import { askText, deliverScan, type usePage } from '@/screen'
import { refuseScan, ShowToast } from '@/utils/QLib/feedback'
import { unanswered } from '@/utils/TaskManager/goodsNotes'

/** A typed code, completed, takes the road of every scan. */
export const askForCode =
  (title: string, message: string, placeholder: string, complete = (text: string) => text) =>
  async () => {
    const text = await askText({ title, message, placeholder, confirmText: '确定', enter: 0 })
    if (text === undefined) return
    if (text) deliverScan(complete(text))
    else ShowToast.bad('请输入有效的追溯码', 'tts')
  }

/** For the menu. */
export const typeCode = askForCode('手动录入追溯码', '请输入数码内容', '在此输入追溯码数字或字符')
/** For a button of the screen. */
export const InputCode = askForCode('手动录入', '手动输入追溯码进行操作', '请输入追溯码')

/** Has a page refuse scans aloud until it has read its task, and shows the screen that takes them. */
export const refuseEarlyScans = ({ onScan }: ReturnType<typeof usePage>) =>
  onScan(() => void refuseScan('任务尚未载入，请稍后重新扫描'))

/**
 * Submits what is collected, the last scan included. The page closes after a success, and when the
 * answer was lost: what may be booked is not changed any more.
 */
export async function submitAndClose(
  { withoutScans, close }: ReturnType<typeof usePage>,
  task: { TaskID: string },
  submit: () => Promise<boolean>,
) {
  if (await withoutScans(async () => (await submit()) || unanswered.has(task.TaskID))) close()
}
