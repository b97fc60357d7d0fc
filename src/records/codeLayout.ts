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
  if (!code || code.length < 16) return { ProductNum: 0, Level: 0 }
  const layout = code.length === 32 ? code.slice(11) : code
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
  length: 16 | 32 = 16,
): string {
  const head = `K0${String(ProductNum).length}${ProductNum}${Level}`
  const room = (length === 32 ? 21 : 16) - head.length
  // Codes of 32 characters begin with the registration of a pesticide.
  return (head + serial.toString(36).toUpperCase().padStart(room, '0')).padStart(length, '1')
}
