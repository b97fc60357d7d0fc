import { expect, test } from 'vitest'
import {
  type Balance,
  balanceOf,
  partialBalance,
  returnedPrice,
  returnedUnits,
  returnedValue,
  splitRefund,
} from './refund'

const settled = (DiscountAmount: number, DebtAmount: number, PaymentAmount: number) => ({
  TotalAmount: DiscountAmount + DebtAmount + PaymentAmount,
  DiscountAmount,
  DebtAmount,
  PaymentAmount,
  DebtRefundAmount: 0,
})
const bill = (...amounts: Parameters<typeof settled>) => balanceOf(settled(...amounts), [], [])

test.each<[string, Balance | undefined, number, number | undefined, number[]]>([
  // Columns: balance, price of the returned goods, typed discount; then deducted debt, discount and payment.
  ['a gift', bill(225, 0, 0), 225, undefined, [0, 225, 0]],
  ['a gift, whatever is typed', bill(225, 0, 0), 225, 0, [0, 225, 0]],
  ['with ¥100 off, all else owed', bill(100, 900, 0), 1000, undefined, [900, 100, 0]],
  ['half of what was sold for ¥100 off', bill(100, 0, 900), 500, undefined, [0, 50, 450]],
  ['the same without any discount', bill(100, 0, 900), 500, 0, [0, 0, 500]],
  ['less than what is owed', bill(0, 30, 70), 20, 5, [20, 0, 0]],
  ['more than what is owed', bill(0, 30, 70), 100, 80, [30, 70, 0]],
  ['prices that were rounded up', bill(0, 0, 100), 100.02, undefined, [0, 0.02, 100]],
  ['goods of no known bill', undefined, 1736.67, 0.67, [0, 0.67, 1736]],
  [
    'payments that are unknown, so none is presumed',
    partialBalance('服务繁忙'),
    212.8,
    undefined,
    [0, 212.8, 0],
  ],
  [
    'the same, but what was paid has been typed',
    partialBalance('服务繁忙'),
    212.8,
    12.8,
    [0, 12.8, 200],
  ],
])('%s', (_, balance, total, typed, expected) => {
  const { offset, discount, payment } = splitRefund(total, balance, typed)
  expect([offset, discount, payment]).toEqual(expected)
})

test('a count that looks like the rest of an opened box returns all of it', () => {
  const line = { left: 5 / 3, count: 1.67, price: 39 }
  expect(returnedUnits(line)).toBe(5 / 3)
  expect(returnedPrice([line])).toBe(65)
})

test.each([
  // Columns: price of the whole bill, refunds so far, what is left and its price, and the refund for that.
  ['by exact counts', 55, 36.66, 1 / 3, 55, 18.34],
  ['by counts to two places', 55, 36.3, 1 / 3, 55, 18.7],
  ['for less than they had cost', 55, 30, 1 / 3, 55, 18.33],
  ['bottle by bottle', 50, 33.34, 1, 50 / 3, 16.66],
  ['with ¥2.50 less for a damaged carton', 1740, 577.5, 2, 580, 1160],
])(
  'the last of several returns gets the rest of the price: %s',
  (_, total, before, left, price, rest) => {
    const value = total - before
    const balance = { ...bill(0, value, 0), returnCount: 2 }
    expect(returnedValue({ lines: [{ left, count: left, price }], balance })).toBeCloseTo(rest, 9)
  },
)

test('goods that stay are not paid back with an opened carton', () => {
  const lines = [
    { left: 1.5, count: 1.5, price: 240 },
    { left: 1, count: 0, price: 2 },
  ]
  expect(returnedValue({ lines, balance: { ...bill(0, 0, 362), returnCount: 1 } })).toBe(360)
})

test('damage is deducted once, whatever cleared a debt before and comes back later', () => {
  const sold = settled(100, 500, 400)
  const back = (
    RepaymentAmount: number,
    DebtOffsetAmount: number,
    RevokeDiscountAmount: number,
  ) => {
    const RevokeInComeAmount = RepaymentAmount - DebtOffsetAmount - RevokeDiscountAmount
    const money = { DebtOffsetAmount, RevokeDiscountAmount, RevokeInComeAmount }
    return { BillTime: '', RepaymentAmount, ...money }
  }
  const debtCleared = { ...sold, DebtRefundAmount: 500 }
  const first = back(500, 500, 0)
  const usual = splitRefund(250, balanceOf(debtCleared, [], [first]))
  expect(usual).toMatchObject({ offset: 0, discount: 50, payment: 200 })
  const returns = [back(250, 0, usual.discount + 40), first]
  expect(splitRefund(250, balanceOf(debtCleared, [], returns))).toMatchObject({ payment: 200 })
})

test('what was bought for half a cent more goes back for its whole price', () => {
  const lines = [
    { left: 60, count: 60, price: 115.03875 },
    { left: 30, count: 30, price: 55.55 / 3 },
  ]
  expect(returnedPrice(lines)).toBe(7457.82)
  expect(returnedValue({ lines, balance: bill(0, 0, 7457.83) })).toBe(7457.83)
})

test.each([
  // Columns: discount, debt and payment of a ¥480 order, price of what was shipped, and what is owed for that.
  ['unpaid, and none has left', [0, 480, 0], 0, 0],
  ['half paid, and 4 of 10 have left', [0, 240, 240], 192, 0],
  ['paid for a tenth, and half has left', [48, 384, 48], 240, 168],
] as const)('once an order is closed that was %s', (_, [off, owed, paid], shipped, expected) => {
  expect(balanceOf(settled(off, owed, paid), [], [], { shipped }).debt).toBe(expected)
})

test('discounts that were deducted once are not deducted again from goods that were shipped twice', () => {
  const back = (BillTime: string, RepaymentAmount: number, offset: number, waived: number) => ({
    BillTime,
    RepaymentAmount,
    DebtOffsetAmount: offset,
    RevokeDiscountAmount: waived,
    RevokeInComeAmount: RepaymentAmount - offset - waived,
  })
  // The second return includes goods of the first.
  const returns = [
    back('2026-12-30 09:00:00', 900, 500, 250),
    back('2026-12-30 08:00:00', 1000, 0, 500),
  ]
  const balance = balanceOf(settled(750, 500, 750), [], returns, { ordered: 1500 })
  expect(balance.discounts).toBe(0)
})
