const MINUTE = 60_000

/** Waits for the work. Fails when that takes longer than so many milliseconds, or when it is given up. */
export async function within<Result>(
  time: number,
  work: Promise<Result>,
  givenUp?: AbortSignal | null,
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined
  // The phones' own network layer does not listen to an abort signal.
  const end = new Promise<never>((_, reject) => {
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

/** Posts to a server and gives what its JSON says. Fails without a good answer in time. */
export const postForJson = (
  url: string,
  init: Omit<RequestInit, 'method'>,
  time = MINUTE,
): Promise<unknown> =>
  within(
    time,
    fetch(url, { ...init, method: 'POST' }).then((response) => {
      if (!response.ok) throw new Error(`HTTP ${response.status}`)
      return parsed(response)
    }),
    init.signal,
  )

async function parsed(response: Response): Promise<unknown> {
  const text = await response.text()
  try {
    return JSON.parse(text)
  } catch {
    // The parser would quote what it can't read, and that may be a secret.
    const type = response.headers.get('Content-Type')
    throw new Error(`No JSON, but ${text.length} characters of ${type}`)
  }
}
