import { post } from '@/platform/post'

const MINUTE = 60_000

/** Waits for `work`. Rejects after `time` ms (null for no limit), or when `givenUp` is aborted. */
export async function within<Result>(
  time: number | null,
  work: Promise<Result>,
  givenUp?: AbortSignal | null,
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined
  // The native network layer of the phones ignores abort signals.
  const end = new Promise<never>((_, reject) => {
    if (time !== null)
      timer = setTimeout(() => reject(new Error(`No answer within ${time / 1000} s`)), time)
    givenUp?.addEventListener('abort', () => reject(new Error('Given up')))
  })
  try {
    return await Promise.race([work, end])
  } finally {
    clearTimeout(timer)
  }
}

export const withinMinute = <Result>(work: Promise<Result>) => within(MINUTE, work)

/** Posts to a server and returns the parsed JSON. Rejects on HTTP errors, invalid JSON and timeouts. */
export const postForJson = (
  url: string,
  message: Parameters<typeof post>[1],
  time: number | null = MINUTE,
): Promise<unknown> =>
  within(
    time,
    post(url, message).then((response) => {
      if (!response.ok) throw new Error(`HTTP ${response.status}`)
      return parsed(response)
    }),
    message.signal,
  )

async function parsed(response: Response): Promise<unknown> {
  const text = await response.text()
  try {
    return JSON.parse(text)
  } catch {
    // The parser's own message would quote the text, which may be a secret.
    const type = response.headers.get('Content-Type')
    throw new Error(`No JSON, but ${text.length} characters of ${type}`)
  }
}
