/** Formats an amount in ten thousands or thousands, short enough to read at a glance. */
export function AmountFormat(value: number): string {
  if (value > 10000) return `${Math.round(value / 100) / 100}w`
  if (value > 1000) return `${Math.round(value / 10) / 100}k`
  return String(value)
}
