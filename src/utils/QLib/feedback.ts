import { vibration } from '@/platform/vibration'
import { events, type Outcome, tell, toast } from '@/screen'

/** `tts` speaks the text in place of what is being spoken, `appendtts` after it. */
export type SpeechMode = 'tts' | 'appendtts'

export const say = (txt: string) => events.emit('tts', { txt })

function speak(txt: string, mode?: SpeechMode) {
  if (mode) events.emit('tts', { txt, append: mode === 'appendtts' })
}

const spoken = (show: (text: string) => void) => (message: string, mode?: SpeechMode) => {
  show(message)
  speak(message, mode)
}

/** A toast that can be spoken, too. */
export const ShowToast = Object.assign(spoken(toast), {
  good: spoken(toast.good),
  bad: spoken(toast.bad),
})

export function ShowModal(message: string, mode?: SpeechMode) {
  speak(message, mode)
  return tell({ title: '重要提示', message, confirmText: '确定', tone: 'bad' })
}

/** Says why a scan was not taken; the work goes on at once. */
export function refuseScan(message: string) {
  vibration.long()
  ShowToast.bad(message, 'tts')
}

const notice =
  (tone: Outcome) =>
  (title: string, message: string, spoken = message) => {
    vibration.long()
    speak(spoken, 'tts')
    return tell({ title, message, tone })
  }

/** Stops the work until the user has read what went wrong. */
export const alarm = notice('bad')
/** Stops the work until the user has read what is done. */
export const announce = notice('good')
