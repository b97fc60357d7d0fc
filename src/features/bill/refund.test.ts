import { expect, test } from 'vitest'
import { refundOf } from './refund'

test.each([
  [100, 30, 80, { offset: 30, discount: 70, payment: 0 }],
  [20, 30, 5, { offset: 20, discount: 0, payment: 0 }],
  [1736.67, 0, 0.67, { offset: 0, discount: 0.67, payment: 1736 }],
])('%d against a debt of %d, less %d', (total, debt, discount, refund) => {
  expect(refundOf(total, debt, discount)).toEqual({ total, ...refund })
})
