const PAUSE = 300

/** Looks at what was typed once the user pauses, not at each digit on its way. */
export function whenTyped(check: () => void) {
  let timer: ReturnType<typeof setTimeout>
  return () => {
    clearTimeout(timer)
    timer = setTimeout(check, PAUSE)
  }
}
