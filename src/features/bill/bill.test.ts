import { expect, test, vi } from 'vitest'
import { noTerms, settle } from '@/features/money/settlement'
import {
  amountOf,
  type BillLine,
  chosenBatches,
  countRefusal,
  recordLineOf,
  totalOf,
} from './lines'

vi.mock('@/utils/servers/request', () => ({}))

const line = (fields: Partial<BillLine>): BillLine => ({
  ID: '',
  row: {},
  name: '',
  packing: '',
  measure: { unit: '箱', size: 1 },
  remark: '',
  ...fields,
})

test('a price is paid for the exact quantity, and the sum is rounded once', () => {
  const syrup = line({ measure: { unit: '盒', size: 3 }, count: 100, price: 55.5 })
  expect(totalOf([line({ count: 2, price: 4600 }), syrup])).toBe(11050)
  const cheap = line({ count: 1, price: 0.335 })
  expect(amountOf(cheap)).toBe(0.34)
  expect(totalOf([cheap, cheap, cheap])).toBe(1.01)
  expect(totalOf([line({ price: 5 }), line({ count: 1.005, price: 1 })])).toBe(1.01)
})

test.each([
  // Columns: total, discount, credit; then the resulting discount, amount due, credit and payment.
  [100, 30, 20, 30, 70, 20, 50],
  [816, 900, 0, 816, 0, 0, 0],
  [100, 100, 10, 100, 0, 0, 0],
  [100, -5, 200, 0, 100, 100, 0],
  [57.5, Number.NaN, -1, 0, 57.5, 0, 57.5],
  [0.3, 0.1, 0.2, 0.1, 0.2, 0.2, 0],
  [0, 10, 10, 0, 0, 0, 0],
])('settles %d less %d with %d on credit', (total, discount, credit, ...expected) => {
  const terms = { ...noTerms, DiscountAmount: discount, DebtAmount: credit }
  const { DiscountAmount, ReceivableAmount, DebtAmount, PaymentAmount } = settle(total, terms)
  expect([DiscountAmount, ReceivableAmount, DebtAmount, PaymentAmount]).toEqual(expected)
})

test('a changed count needs new batches', () => {
  const shares = [{ ID: 1, units: 5, remark: '' }]
  const shared = line({ count: 5, batchChoice: { units: 5, shares } })
  expect(chosenBatches(shared)).toBe(shares)
  expect(chosenBatches({ ...shared, count: 4 })).toBeUndefined()
})

test('takes what is left, and no more', () => {
  const left = line({ limit: 10 / 3 })
  const counts = [0, -1, Number.NaN, 3.34, 10 / 3]
  expect(counts.map((count) => !!countRefusal(left, count))).toEqual([
    true,
    true,
    true,
    true,
    false,
  ])
  expect(amountOf({ ...left, count: 10 / 3, price: 3 })).toBe(10)
})

test('one bag more is a change, however many bags make a package', () => {
  const container = line({ name: '面粉', measure: { unit: '柜', size: 200 }, count: 200 })
  const [one, more] = [container, { ...container, count: 201 }].map(recordLineOf)
  expect(more.sent).not.toEqual(one.sent)
  expect([one.text, more.text]).toEqual(['1柜', '1.005柜'])
})
