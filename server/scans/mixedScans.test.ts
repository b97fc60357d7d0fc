/*
 * Sends sold packages through a check and then through a return or a transfer to another customer,
 * using the handlers as a client would. The result of a check is posted back with the submission,
 * because the handlers find the checked packages through it. The tests then read the ledger, the
 * stock lines and the sale bills to see where the codes ended up.
 */
import { expect, test } from 'vitest'
import type { ReturnStep } from '../../src/records/mixedScan'
import { CodeState } from '../../src/records/trace'
import { customers } from '../company/customers'
import { demoCodes } from '../company/goods'
import { salesOrg } from '../company/organisations'
import { productWarehouses } from '../company/places'
import { dividedCompany, testServers } from '../testing/testServers'
import { contentsOf, ledger, stockLineOf } from './ledger'

const CHECK = '/api/Collect/CheckReturnInScanMixCodes'
const TRANSFER = '/api/Collect/SubmitScanMixCodes2Transfer'
const [first, second, third] = demoCodes.withDealers.map((Code) => ({ Code }))

test('goods are returned through all dealers to the company, and sold to the new customer once', () => {
  const { world, on } = testServers()
  const post = on('A')
  const result = post(CHECK, { Codes: [third, first] })
  const counts = (step: ReturnStep = {}) =>
    Object.values(step).flatMap((lines) => lines.map(({ Count }) => Count))
  const { L4To3, L3To2, L2To1, L1To0 } = result
  // One package comes from a dealer at level 3 and passes through three steps, the other only
  // through the last. They meet there in a single line with a count of 2. The absent L4To3 step
  // becomes an empty list.
  expect([L4To3, L3To2, L2To1, L1To0].map(counts)).toEqual([[], [1], [1], [2]])

  const { ID: CustomerID, SalerName: CustomerName } = customers(world)[5]
  post(TRANSFER, { ...result, CustomerID, CustomerName })
  const info = post('/api/TraceCode/QueryCodeInfo', third)
  const bill = { BillNo: info?.Code?.RelatedBillNo ?? '' }
  expect(post('/api/bill/ProductSaleBillAndItems', bill)?.BillInfo?.Saler).toBe(CustomerName)
  const again = (sent: typeof result) => post(TRANSFER, { ...sent, CustomerID, CustomerName })
  // The old result still refers to the bills from before the transfer, so it no longer matches the
  // ledger. A new check does match, but finds that the customer already has the goods.
  expect(() => again(result)).toThrow('不能重复提交')
  const later = post(CHECK, { Codes: [third, first] })
  expect(() => again(later)).toThrow(`已在${CustomerName}处`)
})

test('goods that pass to another customer stay with the organisation that moves them', () => {
  const { world, as } = dividedCompany()
  const post = as('liangdi')
  const move = (CustomerID: number) =>
    post(TRANSFER, { ...post(CHECK, { Codes: [first] }), CustomerID, CustomerName: '' })
  move(customers(world)[5].ID)
  expect(stockLineOf(world, ledger(world)[first.Code]).StoreID).toBe(salesOrg)

  // The next move names a different customer, as the present holder would be refused before a
  // warehouse is looked for.
  for (const store of productWarehouses(world)) store.Type = '原料库'
  expect(() => move(customers(world)[6].ID)).toThrow('成品库')
})

test("every return has its own number, and a refused check doesn't affect the previous one", () => {
  const { world, on } = testServers()
  const post = on('A')
  const RETURN = '/api/Collect/SubmitScanMixCodesReturnIn'
  const warehouse = { WarehouseID: 405, WarehouseName: '' }
  const numbers = [first, third].map((sold) => {
    const result = post(CHECK, { Codes: [sold] })
    // While the servers are slow, the phone may already check other codes.
    post(CHECK, { Codes: [second] })
    const [inner] = contentsOf(world, sold.Code)
    // A check stores its packages last, so this refusal leaves the first result usable.
    expect(() => post(CHECK, { Codes: [sold, { Code: inner }] })).toThrow(inner)
    post(RETURN, { ...result, ...warehouse })
    return ledger(world)[sold.Code].BillNo
  })
  expect(new Set(numbers).size).toBe(2)
  expect(numbers).not.toContain(ledger(world)[second.Code].BillNo)
  expect(ledger(world)[second.Code].Status).toBe(CodeState.sold)
})
