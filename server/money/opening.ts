import dayjs from 'dayjs'
import { customerOf } from '../company/customers'
import { salesToDealers } from '../company/goods'
import { accounts, journal } from '../company/money'
import { staff } from '../company/staff'
import { suppliers } from '../company/suppliers'
import { purchases } from '../purchases/purchases'
import { refundFor, returnBills } from '../returns/returnBills'
import { priceOf, saleBills } from '../sales/saleBills'
import { costOf, stock } from '../stock'
import { type World, worldState } from '../world'
import {
  cents,
  entryOf,
  onCredit,
  type Partner,
  type SettlementBill,
  settlementNo,
  settlements,
} from './settlements'

/** One in this many bills is still owed, unless it is older than `DAYS_OF_CREDIT`. */
const ONE_OWED_IN = 6
const DAYS_OF_CREDIT = 60

type Settled = Pick<SettlementBill, 'kind' | 'BillTime' | 'StoreID' | 'PartnerID' | 'Creater'> & {
  BillNo: string
  amount: number
}

const sold = (world: World): Settled[] =>
  saleBills(world)
    .filter(({ isOpen }) => !isOpen)
    .map(({ SalerID: PartnerID, lines, ...bill }) => ({
      ...bill,
      kind: 'sale',
      PartnerID,
      amount: priceOf(lines),
    }))

function bought(world: World): Settled[] {
  const byID = new Map(stock(world).map((line) => [line.ID, line]))
  return purchases(world).map(({ SupplierID: PartnerID, Buyer: Creater, lines, ...bill }) => {
    const shares = lines.flatMap(({ StorageID, PurchaseCount: count }) => {
      const line = byID.get(StorageID)
      return line ? { line, count } : []
    })
    return { ...bill, kind: 'purchase', PartnerID, Creater, amount: cents(costOf(shares)) }
  })
}

const returned = (world: World): Settled[] =>
  returnBills(world)
    .filter(({ isOpen, isCancelled }) => !isOpen && !isCancelled)
    .map(({ CustomerID: PartnerID, lines, ...bill }) => ({
      ...bill,
      kind: 'return',
      PartnerID,
      amount: refundFor(lines),
    }))

function partnerOf(world: World, { kind, PartnerID: ID }: Settled): Partner {
  const supplier = suppliers(world).find((one) => one.ID === ID)
  return {
    ID,
    name: kind === 'purchase' ? (supplier?.SupplierName ?? '') : customerOf(world, ID).SalerName,
  }
}

/**
 * Settles the opening bills. Payments since last month are in the journal; earlier ones are part of the
 * opening balances.
 */
worldState('openingSettlements', (world) => {
  const journalStart = dayjs().subtract(1, 'month').format('YYYY-MM')
  const [clerk] = staff(world).filter(({ RoleNames }) => RoleNames === '财务')
  // Always paid, so that returning their goods works the same every day.
  const paid = new Set(salesToDealers(world).map(({ BillNo }) => BillNo))
  const all = [sold(world), bought(world), returned(world)].flatMap((bills) =>
    bills.map((bill, index) => ({
      bill,
      isOwed: index % ONE_OWED_IN === 1 && !paid.has(bill.BillNo),
    })),
  )
  all.sort((one, other) => other.bill.BillTime.localeCompare(one.bill.BillTime))
  for (const [index, { bill, isOwed }] of all.entries()) {
    const { kind, BillNo, BillTime, StoreID, PartnerID, Creater, amount } = bill
    const days = dayjs().diff(BillTime.slice(0, 10), 'day')
    const [account] = accounts(world).filter((one) => one.StoreID === StoreID)
    const debt = isOwed && days < DAYS_OF_CREDIT ? amount : 0
    const settlement: SettlementBill = {
      ...onCredit(amount),
      DebtAmount: debt,
      PaymentAmount: cents(amount - debt),
      AccountID: debt ? 0 : account.ID,
      kind,
      BillNo: settlementNo(kind, index + 1, days),
      BillTime,
      StoreID,
      PartnerID,
      Creater,
      Recorder: clerk.StaffName,
      DemandBillNo: '',
      ApplyBillNo: '',
      SaleBillNo: '',
      bills: [BillNo],
      refunds: [],
    }
    settlements(world).push(settlement)
    if (debt || BillTime < journalStart) continue
    const payment = { account, member: clerk, time: BillTime, Remark: '' }
    journal(world).push(entryOf(kind, BillNo, amount, partnerOf(world, bill), payment))
  }
  journal(world).sort((one, other) => other.OperatingTime.localeCompare(one.OperatingTime))
})
