import { expect, test } from 'vitest'
import { openDebt, paymentOf } from './repayment'

test('what is open is exact, and no payment or allowance exceeds it', () => {
  const open = openDebt({ DebtAmount: 5800, DebtRefundAmount: 5000.3 })
  expect(open).toBe(799.7)
  const paid = (amount: number, allowance: number) =>
    Object.values(paymentOf(amount, allowance, open))
  expect(paid(799.7, 0.7)).toEqual([799.7, 0.7, 799])
  expect(paid(1000, 900)).toEqual([799.7, 799.7, 0])
  expect(paid(-5, 3)).toEqual([0, 0, 0])
})
