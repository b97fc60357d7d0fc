const isTyped = (target: EventTarget | null) =>
  (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) && !target.readOnly

/** Passwords must stay as they were typed, even while they are visible. */
const isSecret = ({ type, autocomplete }: HTMLInputElement) =>
  type === 'password' || autocomplete.endsWith('password')

/** Phones fill in phone numbers as "+86 138 0000 0000". */
const tidy = ({ type, value }: HTMLInputElement) =>
  type === 'tel' ? value.replace(/\s/g, '').replace(/^\+86(?=1)/, '') : value.trim()

/** Converts numbers from Chinese keyboards: "１２。５" becomes 12.5, and "——18" -18. */
const halfWidth = (number: string) =>
  number
    .normalize('NFKC')
    .replaceAll('。', '.')
    .replace(/[‐-―−]+/g, '-')

/** Only fields for numbers have an `inputmode`. */
const isForNumber = (field: HTMLInputElement) => field.hasAttribute('inputmode')

/** Converts typed numbers to half width, as number fields drop other characters: 12。5 would become 125. */
export function convertTypedNumbers() {
  // In the capture phase, to run before the field reads the text.
  addEventListener(
    'input',
    (event) => {
      const { target } = event
      // Text that is still being composed can't be changed. Another event follows when it is complete.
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
 * Trims typed texts when their field loses the focus: a name with a space at its end is never found again,
 * and spaces alone would fill a required field.
 */
export function tidyTypedTexts() {
  // In the capture phase, to run before the field checks its rules.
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

/** Makes the clear icon of fields work with a mouse, as Vant only listens to touches. */
export function enableClearIconForMouse() {
  addEventListener('mousedown', (event) => {
    const mark = (event.target as Element).closest('.van-field__clear')
    if (!mark) return
    // Keeps the focus in the field, without which the icon disappears.
    event.preventDefault()
    mark.dispatchEvent(new Event('touchstart', { cancelable: true }))
  })
}
