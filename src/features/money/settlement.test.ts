import { expect, test } from 'vitest'
import { type Balance, balanceOf } from './refund'
import { initialTerms, noTerms, renewedTerms, settle } from './settlement'

/** A sale of six boxes for ¥600, of which some was waived (`off`) or is still owed. */
const sale = ({ off = 0, owed = 0 } = {}) => ({
  TotalAmount: 600,
  DiscountAmount: off,
  DebtAmount: owed,
  PaymentAmount: 600 - off - owed,
  DebtRefundAmount: 0,
})

/** A return by request, as an entry of the sale's return history. */
const returned = (total: number, discount: number, payment: number) => ({
  BillTime: '',
  RepaymentAmount: total,
  DebtOffsetAmount: 0,
  RevokeDiscountAmount: discount,
  RevokeInComeAmount: payment,
})

/** A sale on credit whose ¥600 were forgiven. */
const forgiven = () =>
  balanceOf(
    { ...sale({ owed: 600 }), DebtRefundAmount: 600 },
    [{ DebtRefundDiscountAmount: 600, DebtRefundPaymentAmount: 0 }],
    [],
  )

const amounts = (total: number, terms = noTerms, balance?: Balance) => {
  const { DiscountAmount, DebtAmount, PaymentAmount } = settle(total, terms, balance)
  return [DiscountAmount, DebtAmount, PaymentAmount]
}

test.each<[string, Balance | undefined, number, number[], number[]]>([
  // Columns: balance, price returned; then discount, credit and payment, as preset and with zeros typed.
  ['paid', balanceOf(sale(), [], []), 300, [0, 0, 300], [0, 0, 300]],
  ['unpaid', balanceOf(sale({ owed: 600 }), [], []), 300, [0, 300, 0], [0, 300, 0]],
  ['half paid', balanceOf(sale({ owed: 300 }), [], []), 400, [0, 300, 100], [0, 300, 100]],
  ['with ¥60 off', balanceOf(sale({ off: 60 }), [], []), 300, [30, 0, 270], [0, 0, 300]],
  [
    'unpaid, with ¥60 off',
    balanceOf(sale({ off: 60, owed: 540 }), [], []),
    300,
    [0, 300, 0],
    [0, 300, 0],
  ],
  ['a gift', balanceOf(sale({ off: 600 }), [], []), 300, [300, 0, 0], [300, 0, 0]],
  ['forgiven', forgiven(), 300, [300, 0, 0], [300, 0, 0]],
  [
    'half paid, and half returned before for what was owed',
    balanceOf(sale({ owed: 300 }), [], [returned(300, 0, 0)]),
    300,
    [0, 0, 300],
    [0, 0, 300],
  ],
  [
    'with ¥60 off, and paid back for the first half without any discount',
    balanceOf(sale({ off: 60 }), [], [returned(300, 0, 300)]),
    300,
    [60, 0, 240],
    [60, 0, 240],
  ],
  ['of no sale', undefined, 300, [0, 0, 300], [0, 0, 300]],
])('goods that come back of a sale that was %s', (_, balance, total, usual, least) => {
  expect(amounts(total, initialTerms(total, balance), balance)).toEqual(usual)
  expect(amounts(total, noTerms, balance)).toEqual(least)
})

test.each<[string, number[], number, Balance | undefined, number, Balance | undefined, number[]]>([
  // Columns: typed discount and credit, total and balance before and now; then discount, credit and payment.
  ['a sale on credit', [0, 300], 300, undefined, 480, undefined, [0, 480, 0]],
  ['a sale on credit after a discount', [20, 280], 300, undefined, 480, undefined, [20, 460, 0]],
  ['a sale partly on credit', [20, 100], 300, undefined, 480, undefined, [20, 100, 360]],
  [
    'a return whose terms nobody has typed',
    [0, 300],
    400,
    balanceOf(sale({ owed: 300 }), [], []),
    400,
    balanceOf(sale(), [], []),
    [0, 0, 400],
  ],
])(
  '%s keeps what was agreed on when the total or balance changes',
  (_, typed, was, before, is, now, expected) => {
    const [DiscountAmount, DebtAmount] = typed
    const terms = renewedTerms(
      { ...noTerms, DiscountAmount, DebtAmount },
      { total: was, saleBalance: before },
      { total: is, saleBalance: now },
    )
    expect(amounts(is, terms, now)).toEqual(expected)
  },
)
