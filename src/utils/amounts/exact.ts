import Big from 'big.js'

type Amount = number | string | Exact | null | undefined

/** Text without a digit, as in an empty field, counts as 0. */
function toBig(amount: Amount) {
  const text = String(amount ?? '').trim()
  return new Big(/\d/.test(text) ? text : 0)
}

/** A decimal amount without binary rounding errors: 0.1 + 0.2 is 0.3. */
class Exact {
  constructor(private readonly amount: Big) {}

  add = (other: Amount) => new Exact(this.amount.plus(toBig(other)))
  subtract = (other: Amount) => new Exact(this.amount.minus(toBig(other)))
  multiply = (other: Amount) => new Exact(this.amount.times(toBig(other)))
  /** Throws if `other` is 0. */
  divide = (other: Amount) => new Exact(this.amount.div(toBig(other)))

  /** Rounds to whole cents, half a cent upwards. */
  toCents = () => new Exact(this.amount.round(2))

  get value() {
    return this.amount.toNumber()
  }

  toString = () => this.amount.toFixed()
  /** Requests carry amounts as numbers. */
  toJSON = () => this.value
}

export const $c = (amount: Amount) => new Exact(toBig(amount))

/** Writes a number without an exponent, as number fields read 8e-7 as 8. Keeps typed text as it is. */
export const plainText = (value: number | string) =>
  typeof value === 'number' ? $c(value).toString() : value

/**
 * Returns a quantity minus another. Tiny differences count as 0, as thirds of a box don't add up exactly, and servers
 * may send 0.30000000000000004.
 */
export function difference(quantity: Amount, other: Amount): number {
  const { value } = $c(quantity).subtract(other)
  return Math.abs(value) < 1e-8 ? 0 : value
}

export const sumOf = (amounts: Amount[]) =>
  amounts.reduce<Exact>((sum, amount) => sum.add(amount), $c(0))

/** Rounds a typed amount of money to cents, and limits it to between 0 and `most`. */
export const centsUpTo = (most: number, typed: number) =>
  Math.min(Math.max($c(typed).toCents().value, 0), most)
