import dayjs from 'dayjs'
import { factoryOrg } from '../company/organisations'
import { pastDeals } from '../company/trade'
import { purchases } from '../purchases/purchases'
import { refundFor, returnBills } from '../returns/returnBills'
import { priceOf, saleBills } from '../sales/saleBills'
import { costOf, stock } from '../stock'
import { worldState } from '../world'
import {
  cents,
  onCredit,
  type SettlementBill,
  settlementNo,
  settlements,
  type Terms,
} from './settlements'

/** Of so many bills, one is still owed. */
const ONE_OWED_IN = 6

const paid = (TotalAmount: number): Terms => ({
  ...onCredit(TotalAmount),
  DebtAmount: 0,
  PaymentAmount: TotalAmount,
})

/**
 * How the bills of the past were settled; their money is in the accounts already. Of the deals before
 * them, those that are still owed are known.
 */
export const openingSettlements = worldState('openingSettlements', (world) => {
  const settlement = (
    bill: Pick<SettlementBill, 'kind' | 'BillTime' | 'PartnerID'> & Partial<SettlementBill>,
    terms: Terms,
  ): SettlementBill => ({
    ...terms,
    BillNo: '',
    StoreID: factoryOrg,
    Creater: '',
    Recorder: '陆文静',
    DemandBillNo: '',
    ApplyBillNo: '',
    bills: [],
    refunds: [],
    ...bill,
  })
  const termsOf = (amount: number, index: number) =>
    (index % ONE_OWED_IN === 1 ? onCredit : paid)(amount)

  const sales = saleBills(world)
    .filter(({ isOpen }) => !isOpen)
    .map(({ BillNo, BillTime, StoreID, SalerID: PartnerID, Creater, lines }, index) =>
      settlement(
        { kind: 'sale', BillTime, StoreID, PartnerID, Creater, bills: [BillNo] },
        termsOf(priceOf(lines), index),
      ),
    )
  const bought = purchases(world).map(
    ({ BillNo, BillTime, StoreID, SupplierID: PartnerID, Buyer, lines }, index) => {
      const shares = lines.flatMap(({ StorageID, PurchaseCount: count }) => {
        const line = stock(world).find(({ ID }) => ID === StorageID)
        return line ? { line, count } : []
      })
      return settlement(
        { kind: 'purchase', BillTime, StoreID, PartnerID, Creater: Buyer, bills: [BillNo] },
        termsOf(cents(costOf(shares)), index),
      )
    },
  )
  const returned = returnBills(world)
    .filter(({ isOpen, isCancelled }) => !isOpen && !isCancelled)
    .map(({ BillNo, BillTime, StoreID, CustomerID: PartnerID, Creater, lines }, index) =>
      settlement(
        { kind: 'return', BillTime, StoreID, PartnerID, Creater, bills: [BillNo] },
        termsOf(refundFor(lines), index),
      ),
    )
  const owedBefore = pastDeals(world)
    .filter(({ received }) => !received)
    .map(({ date, CustomerID: PartnerID, amount }) =>
      settlement({ kind: 'sale', BillTime: `${date} 17:00:00`, PartnerID }, onCredit(amount)),
    )
  const all = [...sales, ...bought, ...returned, ...owedBefore].sort((one, other) =>
    other.BillTime.localeCompare(one.BillTime),
  )
  for (const [index, bill] of all.entries())
    bill.BillNo = settlementNo(
      bill.kind,
      index + 1,
      dayjs().diff(bill.BillTime.slice(0, 10), 'day'),
    )
  settlements(world).push(...all)
})
