let connections = 0
addEventListener('online', () => connections++)

/** Returns a function that tells whether the phone has been offline ever since, so that nothing was sent. */
export function watchForNetwork() {
  const before = navigator.onLine ? undefined : connections
  return () => !navigator.onLine && before === connections
}
