const TIMEOUT = 60_000

/** Posts to a server and gives what its JSON says. Fails without a good answer within a minute. */
export async function postForJson(
  url: string,
  init: Omit<RequestInit, 'method'>,
): Promise<unknown> {
  let timer: ReturnType<typeof setTimeout> | undefined
  // The phones' own network layer does not listen to an abort signal.
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('No answer within a minute')), TIMEOUT)
  })
  const answer = fetch(url, { ...init, method: 'POST' }).then((response) => {
    if (!response.ok) throw new Error(`HTTP ${response.status}`)
    return response.json()
  })
  try {
    return await Promise.race([answer, timeout])
  } finally {
    clearTimeout(timer)
  }
}
