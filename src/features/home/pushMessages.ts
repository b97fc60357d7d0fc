import { watch } from 'vue'
import { type PushMessage, push } from '@/platform/push'
import { frontPage, toast } from '@/screen'
import { ToUrl } from '@/utils/navigation'

export function receivePushMessages() {
  push.onMessage((message, isTapped) => {
    console.info('Push message', message)
    if (readPayload(message).Page !== 'Notics') return
    // Opening the notices without a tap would interrupt users who are typing or scanning.
    if (isTapped) setTimeout(openNotices, 500)
    else toast('您有新的通知')
  })
}

/** Opens the notices, after the login if the message has started the app. */
function openNotices() {
  const isPastLogin = () => (frontPage.value?.path ?? '/pages/Login') !== '/pages/Login'
  const open = () => ToUrl('/pages/Tabbar/StoreNotic')
  if (isPastLogin()) open()
  else watch(isPastLogin, open, { once: true })
}

/** Returns the fields of a push message; none if its format is unknown. */
export function readPayload({ payload, aps, type, content }: PushMessage): Record<string, unknown> {
  if (typeof payload !== 'string' || payload.length <= 2) return {}
  return !aps && type === 'receive' ? readObjectText(content ?? '') : readPairs(payload)
}

/** Parses an object as people write it: keys without quotes, texts in single ones. */
function readObjectText(text: string): Record<string, unknown> {
  const json = text
    .replace(/([{,]\s*)(\w+)(\s*:)/g, '$1"$2"$3')
    .replace(/:\s*'([^']*)'/g, (_, value) => `:${JSON.stringify(value)}`)
  try {
    return Object(JSON.parse(json))
  } catch {
    return {}
  }
}

/** Parses texts such as "Page:Notics;Id:5". */
function readPairs(text: string): Record<string, string> {
  const pairs = text.split(';').map((pair) => {
    const [key, value = ''] = pair.split(':')
    return [key.trim(), value.trim()]
  })
  return Object.fromEntries(pairs.filter(([key]) => key))
}
