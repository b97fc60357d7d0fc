type Text = string | null | undefined

/** Whether a value is missing or empty; 0 is, the text "0" is not. */
export const IsNOE = (value: unknown): boolean => !value

export const IfNOE = <Value, Fallback>(value: Value, fallback: Fallback) => value || fallback

export const CutStr = (text: Text, length: number): string => (text ?? '').slice(0, length)

/** The date part of a date-time text. Servers write a missing date as the first day of all. */
export const ShowDate = (text: Text): string => CutStr(text, 10).replace('0001-01-01', '')

/** A moment as people read it: some servers write a "T" before its time. */
export const ShowTime = (text: Text): string => (text ?? '').replace('T', ' ')

/** What a record keeps as JSON text. `otherwise` where there is none or it can't be read. */
export function fromJson<Value>(text: Text, otherwise: Value): Value {
  try {
    return JSON.parse(text || 'null') ?? otherwise
  } catch {
    return otherwise
  }
}

/** Why a new password can't be taken: nobody sees a blank at either end when he types it again. */
export const refusePassword = (typed: string) => typed !== typed.trim() && '密码首尾不能有空格'

/** A product or material by its brand, if it has one: [禾溪谷]核桃桃酥. */
export const withBrand = (brand: Text, name: Text, marks = '[]') =>
  (brand && brand !== '-' ? marks[0] + brand + marks.slice(1) : '') + (name ?? '')
