import { vibration } from '@/platform/vibration'
import { events, tell, toast } from '@/screen'

/** `tts` speaks the text in place of what is being spoken, `appendtts` behind it. */
export type SpeechMode = 'tts' | 'appendtts'

export const say = (txt: string) => events.emit('tts', { txt })

function speak(txt: string, mode?: SpeechMode) {
  if (mode) events.emit('tts', { txt, append: mode === 'appendtts' })
}

export function ShowToast(message: string, mode?: SpeechMode) {
  toast(message)
  speak(message, mode)
}

export function ShowModal(message: string, mode?: SpeechMode) {
  speak(message, mode)
  return tell({ title: '重要提示', message, confirmText: '确定' })
}

/** Says why a scan was not taken; the work goes on at once. */
export function refuseScan(message: string) {
  vibration.long()
  ShowToast(message, 'tts')
}

/** Stops the work until the user has read the notice. */
export function alarm(title: string, message: string, spoken = message) {
  vibration.long()
  speak(spoken, 'tts')
  return tell({ title, message })
}
