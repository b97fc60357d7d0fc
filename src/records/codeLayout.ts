const CODE_LENGTH = 16
export const PESTICIDE_CODE_LENGTH = 32
/** Codes of pesticides begin with their registration. */
const REGISTRATION_LENGTH = 11

/** What a trace code says about the package that carries it. Fields that it doesn't contain are 0. */
interface CodeContent {
  ProductNum: number
  Level: number
}

/**
 * Reads a trace code. The digit at position 1 is the number of characters before the length of the product
 * number. Then follow that length, the product number and the package level.
 */
export function readCode(code?: string | null): CodeContent {
  if (!code || code.length < CODE_LENGTH) return { ProductNum: 0, Level: 0 }
  const layout = code.length === PESTICIDE_CODE_LENGTH ? code.slice(REGISTRATION_LENGTH) : code
  const start = Number(layout[1]) + 3
  const length = Number(layout[start - 1])
  const digits = layout.slice(start, start + length + 1)
  const isLaidOut = digits.length > length && /^\d+$/.test(layout[1] + layout[start - 1] + digits)
  return isLaidOut
    ? { ProductNum: Number(digits.slice(0, length)), Level: Number(digits[length]) }
    : { ProductNum: 0, Level: 0 }
}

/** Makes a code for demonstration data. The serial distinguishes codes of the same package. */
export function makeCode(
  { ProductNum, Level, serial }: CodeContent & { serial: number },
  isOfPesticide = false,
): string {
  const registration = isOfPesticide ? '1'.repeat(REGISTRATION_LENGTH) : ''
  const length = isOfPesticide ? PESTICIDE_CODE_LENGTH : CODE_LENGTH
  const head = `${registration}K0${String(ProductNum).length}${ProductNum}${Level}`
  return (
    head +
    serial
      .toString(36)
      .toUpperCase()
      .padStart(length - head.length, '0')
  )
}
