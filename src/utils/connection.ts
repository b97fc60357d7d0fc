let connections = 0
addEventListener('online', () => connections++)

/** Tells later whether the phone had no network all the time: then nothing that it sent has left it. */
export function watchForNetwork() {
  const before = navigator.onLine ? undefined : connections
  return () => !navigator.onLine && before === connections
}
