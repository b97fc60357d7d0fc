import Big from 'big.js'

type Amount = number | string | Exact | null | undefined

/** A field that is empty, or holds no digit yet, counts as 0. */
function toBig(amount: Amount) {
  const text = String(amount ?? '').trim()
  return new Big(/\d/.test(text) ? text : 0)
}

/** An amount whose sums and products have no binary rounding: 0.1 and 0.2 are 0.3. */
class Exact {
  constructor(private readonly amount: Big) {}

  add = (other: Amount) => new Exact(this.amount.plus(toBig(other)))
  subtract = (other: Amount) => new Exact(this.amount.minus(toBig(other)))
  multiply = (other: Amount) => new Exact(this.amount.times(toBig(other)))
  /** Fails when the other amount is 0. */
  divide = (other: Amount) => new Exact(this.amount.div(toBig(other)))

  /** Half a cent is rounded up. */
  toCents = () => new Exact(this.amount.round(2))

  get value() {
    return this.amount.toNumber()
  }

  toString = () => this.amount.toFixed()
  /** Requests carry numbers. */
  toJSON = () => this.value
}

export const $c = (amount: Amount) => new Exact(toBig(amount))

export const sumOf = (amounts: Amount[]) =>
  amounts.reduce<Exact>((sum, amount) => sum.add(amount), $c(0))

/** A typed amount of money, no less than nothing and no more than there is. */
export const centsUpTo = (most: number, typed: number) =>
  Math.min(Math.max($c(typed).toCents().value, 0), most)
