const PAUSE = 300

/** Runs a check once the user pauses, rather than after each key. */
export function whenTyped(check: () => void) {
  let timer: ReturnType<typeof setTimeout>
  return () => {
    clearTimeout(timer)
    timer = setTimeout(check, PAUSE)
  }
}
