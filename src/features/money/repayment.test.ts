import { expect, test } from 'vitest'
import { neverPaid, openDebt, paymentOf } from './repayment'

test('the open debt is exact, and no payment or allowance exceeds it', () => {
  const open = openDebt({ DebtAmount: 5800, DebtRefundAmount: 5000.3 })
  expect(open).toBe(799.7)
  const paid = (amount: number, allowance: number) =>
    Object.values(paymentOf(amount, allowance, open))
  expect(paid(799.7, 0.7)).toEqual([799.7, 0.7, 799])
  expect(paid(1000, 900)).toEqual([799.7, 799.7, 0])
  expect(paid(-5, 3)).toEqual([0, 0, 0])
})

test.each([
  // Columns: what the customer has paid and owes for the sale, and how much of ¥93.55 isn't due for a refund.
  [0, 71.22, 22.33],
  [71.22, 0, 22.33],
  [60, 40, 0],
  [-5, 0, 93.55],
])('goods that were never paid for get no refund: %d paid, %d owed', (paid, debt, undue) => {
  expect(neverPaid(93.55, { paid, debt })).toBe(undue)
})
