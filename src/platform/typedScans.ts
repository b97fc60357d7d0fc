/** In ms. Scanners may report a code several times, but users never scan it again this soon. */
export const LONGEST_ECHO = 250

/** In ms. Nobody types four keys and Enter at this pace, while scanners need a few milliseconds per key. */
const SCANNER_PACE = 35
const SHORTEST_SCAN = 4
/** Where nothing can be typed, "B7" on a pack of bags is also a scan. */
const SHORTEST_BESIDE_FIELDS = 2
/** With a Chinese input method. Users type Pinyin fast, and may also end it with Enter. */
const SHORTEST_COMPOSED = 8
/** In ms. Busy devices delay scanners. Nobody pulls the trigger, or presses Enter, so soon after a key. */
const LONGEST_HITCH = 150
/** In ms. How long a scanner may pause within a code. Its first part alone would be a wrong code. */
const LONGEST_WAIT = 1000

/** What the keys beside the letters type, without and with Shift. */
const SIGNS: Record<string, string | undefined> = {
  Digit0: '0)',
  Digit1: '1!',
  Digit2: '2@',
  Digit3: '3#',
  Digit4: '4$',
  Digit5: '5%',
  Digit6: '6^',
  Digit7: '7&',
  Digit8: '8*',
  Digit9: '9(',
  Comma: ',<',
  Equal: '=+',
  Minus: '-_',
  Period: '.>',
  Semicolon: ';:',
  Slash: '/?',
}

/** Whether an input method has taken the key. The event then only tells its place on the keyboard. */
const isComposed = ({ keyCode }: KeyboardEvent) => keyCode === 229

function keyOf(event: KeyboardEvent): string {
  if (!isComposed(event)) return event.key
  const { code, shiftKey } = event
  const letter = /^Key(.)$/.exec(code)?.[1]
  if (letter) return shiftKey ? letter : letter.toLowerCase()
  return SIGNS[code]?.[shiftKey ? 1 : 0] ?? code.replace(/^Shift.*/, 'Shift')
}

/**
 * Distinguishes a scanner, which types text and Enter, from a person. Keys work as usual until Enter shows
 * that a scanner typed them. The field then gets its previous value back.
 */
export function listenToTypedScans(onScan: (text: string) => void) {
  let text = ''
  /** Number of keys typed at the pace of a scanner. */
  let fast = 0
  let shortest = SHORTEST_BESIDE_FIELDS
  let lastKey = 0
  let lastScan = Number.NEGATIVE_INFINITY
  /** The values that fields had before the text. Some fields pass the focus on after each character. */
  let before = new Map<HTMLInputElement, string>()
  let composition: { field: EventTarget | null; value: string; start: number } | undefined

  /** Whether a scanner has typed the text. Where there is no field, people only use the space bar. */
  const isTypedByScanner = () =>
    (before.size === 0 && text.trim() !== '') || fast * 2 > text.length - 1

  /** Whether a key after this pause continues what was typed before. */
  function goesOn(pause: number) {
    if (text.length === 1) return pause <= LONGEST_HITCH
    return pause <= (isTypedByScanner() ? LONGEST_WAIT : SCANNER_PACE)
  }

  function onCompositionStart({ timeStamp, target }: CompositionEvent) {
    composition = { field: target, value: (target as HTMLInputElement).value, start: timeStamp }
  }

  function remember(field: HTMLInputElement, { timeStamp }: KeyboardEvent) {
    if (before.has(field) || !('value' in field) || field.matches('button, [readonly]')) return
    // Safari reports a composed key only after its letter is in the field.
    const early =
      composition?.field === field && composition.start >= timeStamp ? composition : field
    before.set(field, early.value)
    shortest = Math.max(shortest, SHORTEST_SCAN)
  }

  function onKeyDown(event: KeyboardEvent) {
    const key = keyOf(event)
    if (key === 'Shift') return
    const pause = event.timeStamp - lastKey
    lastKey = event.timeStamp
    const isScan = pause <= LONGEST_HITCH && text.length >= shortest && isTypedByScanner()
    if (key === 'Enter' && isScan) {
      // Don't submit a form or press the focused button.
      event.preventDefault()
      event.stopImmediatePropagation()
      const scan = text
      text = ''
      lastScan = event.timeStamp
      const fields = before
      let isFinished = false
      const finish = () => {
        if (isFinished) return
        isFinished = true
        restore(fields)
        onScan(scan)
      }
      if (!event.isComposing) return finish()
      // Enter first puts the composed letters into the field, unless the app has just changed or removed that.
      addEventListener('compositionend', finish, { capture: true, once: true })
      setTimeout(finish, LONGEST_HITCH)
      return
    }
    // Some scanners end a code with two line breaks. The second would press the button that was tapped last.
    if (key === 'Enter' && !text && event.timeStamp - lastScan <= LONGEST_HITCH) {
      event.preventDefault()
      event.stopImmediatePropagation()
      return
    }
    const isText = key.length === 1 && !event.repeat && !event.ctrlKey && !event.metaKey
    if (!isText) {
      // A slow scanner types into the field, and its second line break would press a button, too. People press
      // Enter twice for a blank line.
      const isMultiline = event.target instanceof HTMLTextAreaElement
      if (key === 'Enter' && text && !isComposed(event) && !isMultiline) lastScan = event.timeStamp
      text = ''
      return
    }
    if (!text || !goesOn(pause)) {
      text = ''
      fast = 0
      before = new Map()
      shortest = SHORTEST_BESIDE_FIELDS
    } else if (pause <= SCANNER_PACE) fast++
    remember(event.target as HTMLInputElement, event)
    if (isComposed(event)) shortest = SHORTEST_COMPOSED
    text += key
    // A space in a scan would press the focused button, too.
    if (key === ' ' && before.size === 0 && isTypedByScanner()) {
      event.preventDefault()
      event.stopImmediatePropagation()
    }
  }

  document.addEventListener('compositionstart', onCompositionStart, true)
  document.addEventListener('keydown', onKeyDown, true)
  return () => {
    document.removeEventListener('compositionstart', onCompositionStart, true)
    document.removeEventListener('keydown', onKeyDown, true)
  }
}

function restore(fields: Map<HTMLInputElement, string>) {
  for (const [field, value] of fields) {
    field.value = value
    // During a composition, fields wait for its end, which a new value may bring about without an event. Some
    // fields also wait for the end of typing.
    for (const type of ['compositionend', 'input', 'change'])
      field.dispatchEvent(new Event(type, { bubbles: true }))
  }
}
