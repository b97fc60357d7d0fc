import { askText, deliverScan, masked, type usePage } from '@/screen'
import { ShowToast } from '@/utils/QLib/feedback'
import { unansweredTasks } from '@/utils/TaskManager/booking'

/** A typed code takes the road of every scan. */
export async function typeCode() {
  const answer = await askText({
    title: '手动录入追溯码',
    message: '请输入数码内容',
    placeholder: '在此输入追溯码数字或字符',
    buttons: ['确定', '取消'],
    enter: 0,
  })
  if (!answer || !('button' in answer) || answer.button !== 0) return
  if (answer.text) deliverScan(answer.text)
  else ShowToast('请输入有效的追溯码', 'tts')
}

/**
 * Submits what is collected, the last scan included. The page closes after a success, and when the
 * answer was lost: what may be booked is not changed any more.
 */
export async function submitAndClose(
  { betweenScans, close }: ReturnType<typeof usePage>,
  TaskID: string,
  submit: () => Promise<boolean>,
) {
  await masked('核验中...', () => betweenScans(async () => {}))
  // A scan that comes between its masks and dialogs waits, and is refused by the next of them.
  await betweenScans(async () => {
    if ((await submit()) || (await unansweredTasks()).has(TaskID)) close()
  })
}
