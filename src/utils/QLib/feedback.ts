import { vibration } from '@/platform/vibration'
import { deliverScan, events, isFailureShown, type Outcome, tell, toast } from '@/screen'

/** `tts` interrupts what is being spoken, `appendtts` waits for its end. */
export type SpeechMode = 'tts' | 'appendtts'

/** Speaks a text, immediately or, with `append`, after the current one. */
export const say = (txt: string, append = false) => events.emit('tts', { txt, append })

function speak(txt: string, mode?: SpeechMode) {
  if (mode) say(txt, mode === 'appendtts')
}

const spoken = (show: (text: string) => void) => (message: string, mode?: SpeechMode) => {
  show(message)
  speak(message, mode)
}

/** A toast that is also spoken if a mode is given. */
export const ShowToast = Object.assign(spoken(toast), {
  good: spoken(toast.good),
  bad: spoken(toast.bad),
})

export function ShowModal(message: string, mode?: SpeechMode) {
  speak(message, mode)
  return tell({ title: '重要提示', message, confirmText: '确定', tone: 'bad' })
}

/** Tells the user why a scan was refused, without interrupting the work. */
export function refuseScan(message: string) {
  vibration.long()
  ShowToast.bad(message, 'tts')
}

/** Like `deliverScan`, but tells the user if the scan is refused. */
export async function passOnScan(text: string) {
  const end = await deliverScan(text)
  if (end === 'refused')
    refuseScan(`暂停识别，请${isFailureShown() ? '确认错误提示' : '先完成当前操作'}！`)
  return end
}

const notice =
  (tone: Outcome) =>
  (title: string, message: string, spoken = message) => {
    vibration.long()
    speak(spoken, 'tts')
    return tell({ title, message, tone })
  }

/** Interrupts the work until the user has read what went wrong. */
export const alarm = notice('bad')
/** Interrupts the work until the user has read what was done. */
export const announce = notice('good')
