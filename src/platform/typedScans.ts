/** Nobody types four keys and Enter at this pace; a scanner needs a few milliseconds a key. */
const SCANNER_PACE = 35
const SHORTEST_SCAN = 4
/** Where nothing can be typed, "B7" on a pack of bags is a scan as well. */
const SHORTEST_BESIDE_FIELDS = 2
/** A busy device lets a scanner wait. Nobody pulls its trigger so soon after a key, or presses Enter. */
const LONGEST_HITCH = 150
/** What a scanner has begun is no code without its end, however late that comes. */
const LONGEST_WAIT = 1000

/**
 * Tells a scanner that types, text and Enter, from a person. Keys act as usual until Enter shows
 * that a scanner typed them; then the field gets back what it held before.
 */
export function listenToTypedScans(onScan: (text: string) => void) {
  let text = ''
  /** Keys that came at the pace of a scanner. */
  let fast = 0
  let lastKey = 0
  let field: { element: HTMLInputElement; value: string } | undefined

  const isTypedByScanner = () => fast * 2 > text.length - 1

  /** Whether a key after such a pause goes on with what was typed before. */
  function goesOn(pause: number) {
    if (text.length === 1) return pause <= LONGEST_HITCH
    return pause <= (isTypedByScanner() ? LONGEST_WAIT : SCANNER_PACE)
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Shift') return
    const pause = event.timeStamp - lastKey
    lastKey = event.timeStamp
    const shortest = field ? SHORTEST_SCAN : SHORTEST_BESIDE_FIELDS
    const isScan = pause <= LONGEST_HITCH && text.length >= shortest && isTypedByScanner()
    if (event.key === 'Enter' && isScan) {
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
    if (!text || !goesOn(pause)) {
      text = ''
      fast = 0
      const element = event.target as HTMLInputElement
      const isField = 'value' in element && !element.matches('button')
      field = isField ? { element, value: element.value } : undefined
    } else if (pause <= SCANNER_PACE) fast++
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
