import { expect, test } from 'vitest'
import { costOf, goingBack, refundOf } from './refund'

test.each([
  [100, 30, 80, { offset: 30, discount: 70, payment: 0 }],
  [20, 30, 5, { offset: 20, discount: 0, payment: 0 }],
  [1736.67, 0, 0.67, { offset: 0, discount: 0.67, payment: 1736 }],
])('%d against a debt of %d, less %d', (total, debt, discount, refund) => {
  expect(refundOf(total, debt, discount)).toEqual({ total, ...refund })
})

test('what reads like all that is left of an opened box goes back whole', () => {
  const line = { left: 5 / 3, count: 1.67, price: 39 }
  expect(goingBack(line)).toBe(5 / 3)
  expect(costOf([line])).toBe(65)
})
