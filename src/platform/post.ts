import { Capacitor, registerPlugin } from '@capacitor/core'

interface Message {
  headers?: Record<string, string>
  body: BodyInit
  /** Only for requests that may arrive twice. */
  signal?: AbortSignal | null
}

interface SingleRequests {
  post(request: {
    url: string
    headers: Record<string, string>
    body: string
  }): Promise<{ status: number; type?: string; text: string }>
}

const plugin = registerPlugin<SingleRequests>('SingleRequests')

const throughFetch = (url: string, message: Message) => fetch(url, { ...message, method: 'POST' })

/** On Android, `fetch` repeats a request if the connection breaks before the answer. A payment would be booked twice. */
async function once(url: string, message: Message) {
  const { headers = {}, body, signal } = message
  // Files and questions about a scan may arrive twice. In a cold store, a new connection for each takes seconds.
  if (typeof body !== 'string' || signal) return throughFetch(url, message)
  const { status, type = '', text } = await plugin.post({ url, headers, body })
  return new Response(text, { status, headers: { 'Content-Type': type } })
}

export const post = Capacitor.isPluginAvailable('SingleRequests') ? once : throughFetch
