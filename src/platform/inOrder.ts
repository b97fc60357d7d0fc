/** Makes each call of a service wait until the previous one has ended. */
export function inOrder<Service extends object>(service: Service) {
  let last: Promise<unknown> = Promise.resolve()
  const calls = Object.entries(service).map(([method, call]) => [
    method,
    (...args: unknown[]) => {
      const result = last.then(() => call(...args))
      last = result.catch(() => {})
      return result
    },
  ])
  return Object.fromEntries(calls) as Service
}
