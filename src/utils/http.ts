const TIMEOUT = 60_000

/** Fails when the work takes longer than a minute. */
export async function withinMinute<Result>(work: Promise<Result>): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined
  // The phones' own network layer does not listen to an abort signal.
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('No answer within a minute')), TIMEOUT)
  })
  try {
    return await Promise.race([work, timeout])
  } finally {
    clearTimeout(timer)
  }
}

/** Posts to a server and gives what its JSON says. Fails without a good answer within a minute. */
export const postForJson = (url: string, init: Omit<RequestInit, 'method'>): Promise<unknown> =>
  withinMinute(
    fetch(url, { ...init, method: 'POST' }).then((response) => {
      if (!response.ok) throw new Error(`HTTP ${response.status}`)
      return response.json()
    }),
  )
