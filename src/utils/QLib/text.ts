type Text = string | null | undefined

/** Whether a value is null or empty. The number 0 counts as empty, the text "0" doesn't. */
export const IsNOE = (value: unknown): boolean => !value

export const IfNOE = <Value, Fallback>(value: Value, fallback: Fallback) => value || fallback

export const CutStr = (text: Text, length: number): string => (text ?? '').slice(0, length)

/** Returns the date of a date-time text. Servers write a missing date as 0001-01-01. */
export const ShowDate = (text: Text): string => CutStr(text, 10).replace('0001-01-01', '')

/** Replaces the "T" that some servers write before the time. */
export const ShowTime = (text: Text): string => (text ?? '').replace('T', ' ')

/** Parses JSON text. Returns `otherwise` if there is none or it is invalid. */
export function fromJson<Value>(text: Text, otherwise: Value): Value {
  try {
    return JSON.parse(text || 'null') ?? otherwise
  } catch {
    return otherwise
  }
}

/** Refuses spaces around a new password, which nobody would see when typing it again. */
export const passwordRefusal = (typed: string) => typed !== typed.trim() && '密码首尾不能有空格'

/** Puts the brand, if there is one, before the name of a product or material: [禾溪谷]核桃桃酥. */
export const withBrand = (brand: Text, name: Text, marks = '[]') =>
  (brand && brand !== '-' ? marks[0] + brand + marks.slice(1) : '') + (name ?? '')
