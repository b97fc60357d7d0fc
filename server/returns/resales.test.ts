import { expect, test } from 'vitest'
import type { Request } from '../../src/records'
import { demoCodes } from '../company/goods'
import { settings } from '../company/settings'
import { owed } from '../money/settlements'
import { saleBill } from '../sales/saleBills'
import { ledger } from '../scans/ledger'
import { stock } from '../stock'

import { anyTime, testServers } from '../testing/testServers'

const RESELL = '/api/bill/ProductStorageRevokeApplyBillToSale'
const ASK = '/api/bill/CreateProductStorageRevokeApplyBill'

test('goods go from one customer to another with their codes, and to a third, past all stock', () => {
  const { world, on } = testServers()
  const post = on('office')
  settings(world).ProductRevokeAudit = '0'
  const [Code] = demoCodes.withDealers
  const saleOf = () => saleBill(world, ledger(world)[Code].BillNo)
  const [{ ProductPackageID }] = saleOf().lines
  const requests = () =>
    post('/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems', {}).ArrayData
  /** Requests a return for 100 yuan, in the name of the current buyer. */
  function ask() {
    const { BillNo: SaleBillNo, SalerID: CustomerID } = saleOf()
    const Items = [{ ProductPackageID, RevokeCount: 1, RevokePrice: 100 }]
    const sent = { SaleBillNo, CustomerID, WarehouseID: 405, Items }
    post(ASK, sent as unknown as Request<typeof ASK>)
    expect(requests()[0].IsHaveCode).toBe(1)
    return requests()[0].BillNo
  }
  const resell = (RevokeApplyBillNo: string, SalerID: number, SaleCount = 1) =>
    post(RESELL, {
      ...{ RevokeApplyBillNo, SalerID, AccountID: 31, TotalAmount: 120, PaymentAmount: 120 },
      Items: [{ ProductPackageID, SaleCount, SingleAmount: 120 / SaleCount }],
    } as unknown as Request<typeof RESELL>)

  const first = saleOf()
  const before = JSON.stringify(stock(world))
  const request = ask()
  expect(() => resell(request, 8010, 2)).toThrow('与退货申请单不一致')
  expect(() => resell(request, 1)).toThrow('请选择客户')
  expect(saleOf()).toBe(first)
  resell(request, 8010)
  expect(() => resell(request, 8010)).toThrow('状态已变更')
  expect(requests()[0]).toMatchObject({ BillStatus: 3, ReSaleBillNo: saleOf().BillNo })
  expect(owed(world, 'return', first.SalerID)).toBe(100)
  expect(post('/api/Bill/SaleBillItems', { BillNo: first.BillNo }).ArrayData).toMatchObject([
    { SaleCount: 1, ReturnCount: 1 },
  ])

  resell(ask(), 8011)
  expect(saleOf().SalerID).toBe(8011)
  expect(JSON.stringify(stock(world))).toBe(before)

  const { BatchNo: Keyword } = ledger(world)[Code]
  const CallBackItems = post('/api/Product/QueryCanCallBackProducts', {
    ...anyTime,
    Keyword,
  }).ArrayData
  post('/api/Bill/CreateProductCallBackPlan', { CallBackItems, Resaon: '受潮' })
  expect(() => resell(ask(), 8010)).toThrow('已召回')
})
