import { Capacitor } from '@capacitor/core'
import { QueueStrategy, TextToSpeech } from '@capacitor-community/text-to-speech'

/** Speaks a short text in Chinese, immediately or, with `append`, after the current one. Never throws. */
type Speak = (text: string, options?: { append?: boolean }) => void

const lang = 'zh-CN'
// On iOS, the plugin turns 1.5 into the system's rate of 0.55.
const rate = Capacitor.getPlatform() === 'ios' ? 1.5 : 1

const phone: Speak = (text, { append = false } = {}) => {
  const queueStrategy = append ? QueueStrategy.Add : QueueStrategy.Flush
  TextToSpeech.speak({ text, lang, rate, queueStrategy }).catch(console.warn)
}

const browser: Speak = (text, { append = false } = {}) => {
  if (!append) speechSynthesis.cancel()
  const utterance = new SpeechSynthesisUtterance(text)
  utterance.lang = lang
  speechSynthesis.speak(utterance)
}

const silent: Speak = () => {}

function choose() {
  if (Capacitor.isNativePlatform()) return phone
  if ('speechSynthesis' in window) return browser
  console.info('This browser cannot speak')
  return silent
}

export const speak = choose()
