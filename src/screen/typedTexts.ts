const isTyped = (target: EventTarget | null) =>
  (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) && !target.readOnly

/** Passwords stay as they are, also while they are shown. */
const isSecret = ({ type, autocomplete }: HTMLInputElement) =>
  type === 'password' || autocomplete.endsWith('password')

/** Phones hand over their numbers as "+86 138 0000 0000". */
const tidy = ({ type, value }: HTMLInputElement) =>
  type === 'tel' ? value.replace(/\s/g, '').replace(/^\+86(?=1)/, '') : value.trim()

/** As Chinese keyboards type it: "１２。５" is 12.5. */
const halfWidth = (number: string) => number.normalize('NFKC').replaceAll('。', '.')

/** Only fields for numbers name the keys that they need. */
const isForNumber = (field: HTMLInputElement) => field.hasAttribute('inputmode')

/** Fields for numbers drop all other characters: of 12。5 they would make 125. */
export function readTypedNumbers() {
  // The event is caught on its way down, before the field reads the text.
  addEventListener(
    'input',
    (event) => {
      const { target } = event
      // A text that is still being composed can't be changed; another event follows when it is complete.
      if (!isTyped(target) || (event as InputEvent).isComposing) return
      const field = target as HTMLInputElement
      const number = halfWidth(field.value)
      if (!isForNumber(field) || number === field.value) return
      const caret = field.selectionStart
      field.value = number
      field.setSelectionRange(caret, caret)
    },
    true,
  )
}

/**
 * A typed text loses the blanks around it as its field is left: a name that is stored with one at its
 * end is never found again, and blanks alone would fill a required field.
 */
export function tidyTypedTexts() {
  // The event is caught on its way down, before the field checks its rules.
  addEventListener(
    'blur',
    ({ target }) => {
      if (!isTyped(target)) return
      const field = target as HTMLInputElement
      if (isSecret(field) || tidy(field) === field.value) return
      field.value = tidy(field)
      field.dispatchEvent(new Event('input', { bubbles: true }))
    },
    true,
  )
}

/** The mark that empties a field hears fingers only. */
export function clearFieldsByMouse() {
  addEventListener('mousedown', (event) => {
    const mark = (event.target as Element).closest('.van-field__clear')
    if (!mark) return
    // The mark is there as long as its field is in focus.
    event.preventDefault()
    mark.dispatchEvent(new Event('touchstart', { cancelable: true }))
  })
}
