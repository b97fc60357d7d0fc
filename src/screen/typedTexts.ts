type Field = HTMLInputElement | HTMLTextAreaElement

const isTyped = (target: EventTarget | null): target is Field =>
  (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) && !target.readOnly

/** Passwords must stay as they were typed, even while they are visible. */
const isSecret = ({ type, autocomplete }: Field) =>
  type === 'password' || autocomplete.endsWith('password')

/** Phones fill in phone numbers as "+86 138 0000 0000". Spaces between two numbers stay. */
function tidy({ type, value }: HTMLInputElement) {
  const mobile = value.replace(/\s/g, '').replace(/^\+86(?=1)/, '')
  return type === 'tel' && /^1\d{10}$/.test(mobile) ? mobile : value.trim()
}

/** Only fields for numbers and phone numbers have these. */
const isForNumber = (field: Field) => field.hasAttribute('inputmode') || field.type === 'tel'

/** Converts numbers from Chinese keyboards: "１２。５" becomes 12.5, and "——18" -18. */
const halfWidthNumber = (number: string) =>
  number
    .normalize('NFKC')
    .replaceAll('。', '.')
    .replace(/[‐-―−]+/g, '-')

/**
 * Converts letters and digits from Chinese keyboards, and dashes between them: "Ｂ１２－１" becomes B12-1. Leaves
 * other punctuation alone, as names contain it.
 */
const halfWidthText = (text: string) =>
  text
    .replace(/[０-９Ａ-Ｚａ-ｚ]+/g, (wide) => wide.normalize('NFKC'))
    .replace(/([\dA-Za-z])-?[‐-―−－]+(?=[\dA-Za-z])/g, '$1-')

/**
 * Phones of many regions have a comma in place of the decimal point. On a PC, it separates thousands, as it does in a
 * pasted 1,250.
 */
const withPoint = (number: string) =>
  matchMedia('(pointer: coarse)').matches ? number.replace(/,(?!\d{3})/g, '.') : number

/**
 * Converts what Chinese keyboards type into fields of one line to half width. Otherwise, searches and servers
 * wouldn't recognise it, and number fields would drop it: 12。5 would become 125.
 */
export function convertFullWidth() {
  // In the capture phase, to run before the field reads the text.
  addEventListener(
    'input',
    (event) => {
      const { target: field } = event
      // Text that is still being composed can't be changed. Another event follows when it is complete.
      if (!(field instanceof HTMLInputElement) || (event as InputEvent).isComposing) return
      if (isSecret(field) || field.type === 'file') return
      const { value, selectionEnd } = field
      let converted = isForNumber(field) ? halfWidthNumber(value) : halfWidthText(value)
      if (field.inputMode === 'decimal') converted = withPoint(converted)
      if (converted === value) return
      // Count from the end, as two dashes before the cursor may have become one.
      const caret = converted.length - (value.length - (selectionEnd ?? value.length))
      field.value = converted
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

/** The last text that a scan has put into a field. The next scan may correct it. */
let lastFill = ''

/**
 * Types a scanned text into an empty field or a search, or appends it in a field with the class `takes-scans`.
 * Returns false if no such field has the focus. A code in place of a typed batch number could go unnoticed,
 * and fields for numbers would take it for a count.
 */
export function fillFocusedField(scanned: string): boolean {
  const field = document.activeElement
  if (!isTyped(field) || isForNumber(field) || isSecret(field)) return false
  const { type, value } = field
  if (value && field.closest('.takes-scans')) {
    if (!value.split(/[\s,，、;；]+/).includes(scanned)) field.value = `${value},${scanned}`
  } else if (!value || value === lastFill || type === 'search') field.value = lastFill = scanned
  else return false
  field.dispatchEvent(new Event('input', { bubbles: true }))
  return true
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
