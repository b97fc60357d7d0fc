import { events, tell, toast } from '@/screen'

/** `tts` speaks the text in place of what is being spoken, `appendtts` behind it. */
export type SpeechMode = 'tts' | 'appendtts'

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
