type Service = Record<never, (...args: never[]) => Promise<unknown>>

/** Each call starts when the one before it has ended. */
export function inOrder<Calls extends Service>(service: Calls) {
  let last: Promise<unknown> = Promise.resolve()
  const calls = Object.entries<(...args: unknown[]) => Promise<unknown>>(service).map(
    ([method, call]) => [
      method,
      (...args: unknown[]) => {
        const result = last.then(() => call(...args))
        last = result.catch(() => {})
        return result
      },
    ],
  )
  return Object.fromEntries(calls) as Calls
}
