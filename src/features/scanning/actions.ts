import { askText, frontPage, isFailureShown, type usePage, watchRefusedScans } from '@/screen'
import { passOnScan, refuseScan, ShowToast } from '@/utils/QLib/feedback'
import { unanswered } from '@/utils/TaskManager/requestNotes'

/** The last typed code, until it is taken: it can be corrected or sent again. */
let untaken: { page: unknown; text: string } | undefined

/** Returns what a question for a code begins with. */
export const untakenCode = () => (untaken?.page === frontPage.value ? untaken?.text : undefined)

/** Lets the next question for a code begin empty, as it is about another one. */
export const forgetUntakenCode = () => {
  untaken = undefined
}

/** Handles a typed code like a scan. */
export async function passOnTyped(text: string, complete = (typed: string) => typed) {
  const typed = { page: frontPage.value, text }
  untaken = typed
  const wasRefused = watchRefusedScans()
  // Chinese keyboards type "。" for the dot of "SI.".
  const end = await passOnScan(complete(text.replace(/[。．]/g, '.')))
  // Unreadable codes don't count as refused scans, but leave a notice open.
  const isTaken = end === 'taken' && !wasRefused() && !isFailureShown()
  // The next code may have been typed while this one was checked.
  if (isTaken && untaken === typed) untaken = undefined
}

/** Returns an action that asks for a code, passes it through `complete`, and handles it like a scan. */
export const codePrompt =
  (title: string, message: string, placeholder: string, complete?: (text: string) => string) =>
  async () => {
    const start = untakenCode()
    const question = { title, message, placeholder, start, confirmText: '确定', enter: 0 }
    const text = await askText(question)
    if (text === undefined) return
    if (text) await passOnTyped(text, complete)
    else ShowToast.bad('请输入有效的追溯码', 'tts')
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
