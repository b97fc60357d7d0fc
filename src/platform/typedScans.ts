/** Nobody types four keys and Enter at this pace; a scanner needs a few milliseconds a key. */
const LONGEST_PAUSE = 35
const SHORTEST_SCAN = 4

/**
 * Tells a scanner that types, text and Enter, from a person. Keys act as usual until Enter shows
 * that a scanner typed them; then the field gets back what it held before.
 */
export function listenToTypedScans(onScan: (text: string) => void) {
  let text = ''
  let lastKey = 0
  let field: { element: HTMLInputElement; value: string } | undefined

  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Shift') return
    const isFast = event.timeStamp - lastKey <= LONGEST_PAUSE
    lastKey = event.timeStamp
    if (event.key === 'Enter' && isFast && text.length >= SHORTEST_SCAN) {
      // Neither submits a form nor presses the button in focus.
      event.preventDefault()
      event.stopImmediatePropagation()
      restoreField()
      const scan = text
      text = ''
      onScan(scan)
      return
    }
    const isText = event.key.length === 1 && !event.repeat && !event.ctrlKey && !event.metaKey
    if (!isText) {
      text = ''
      return
    }
    if (!isFast || !text) {
      text = ''
      const element = event.target as HTMLInputElement
      field = 'value' in element ? { element, value: element.value } : undefined
    }
    text += event.key
  }

  function restoreField() {
    if (!field) return
    field.element.value = field.value
    field.element.dispatchEvent(new Event('input', { bubbles: true }))
  }

  document.addEventListener('keydown', onKeyDown, true)
  return () => document.removeEventListener('keydown', onKeyDown, true)
}
