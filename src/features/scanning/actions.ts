import { askText, frontPage, isFailureShown, type usePage, watchRefusedScans } from '@/screen'
import { passOnScan, refuseScan, ShowToast } from '@/utils/QLib/feedback'
import { unanswered } from '@/utils/TaskManager/requestNotes'

/** The last typed code, until it is taken: it can be corrected or sent again. */
let untaken: { page: unknown; text: string } | undefined

/** Returns an action that asks for a code, passes it through `complete`, and handles it like a scan. */
export const codePrompt =
  (title: string, message: string, placeholder: string, complete = (text: string) => text) =>
  async () => {
    const page = frontPage.value
    const start = untaken?.page === page ? untaken?.text : undefined
    const question = { title, message, placeholder, start, confirmText: '确定', enter: 0 }
    const text = await askText(question)
    if (text === undefined) return
    if (!text) return ShowToast.bad('请输入有效的追溯码', 'tts')
    untaken = { page, text }
    const wasRefused = watchRefusedScans()
    // Chinese keyboards type "。" for the dot of "SI.".
    const end = await passOnScan(complete(text.replace(/[。．]/g, '.')))
    // Unreadable codes don't count as refused scans, but leave a notice open.
    if (end === 'taken' && !wasRefused() && !isFailureShown()) untaken = undefined
  }

// The same question in two wordings. Which one is used depends on the screen.
export const typeCode = codePrompt('手动录入追溯码', '请输入数码内容', '在此输入追溯码数字或字符')
export const InputCode = codePrompt('手动录入', '手动输入追溯码进行操作', '请输入追溯码')

/** Refuses scans aloud until the page has loaded its task and shows the screen that takes them. */
export const refuseEarlyScans = ({ onScan }: ReturnType<typeof usePage>) =>
  onScan(() => void refuseScan('任务尚未载入，请稍后重新扫描'))

/**
 * Submits everything that was collected, including the last scan. Closes the page on success, and also if the
 * answer was lost: goods that may be booked must not be changed.
 */
export async function submitAndClose(
  { afterAllScans, close }: ReturnType<typeof usePage>,
  task: { TaskID: string },
  submit: () => Promise<boolean>,
) {
  if (await afterAllScans(async () => (await submit()) || unanswered.has(task.TaskID))) close()
}
