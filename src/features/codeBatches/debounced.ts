const PAUSE = 300

export function debounced(check: () => void) {
  let timer: ReturnType<typeof setTimeout>
  return () => {
    clearTimeout(timer)
    timer = setTimeout(check, PAUSE)
  }
}
