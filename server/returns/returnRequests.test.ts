import { expect, test } from 'vitest'
import type { Reply, Request } from '../../src/records'
import { settings } from '../company/settings'
import { testServers } from '../testing/testServers'

type Sent = Request<'/api/bill/CreateProductStorageRevokeApplyBill'>

/** Returns a company with a sale whose goods can all be returned. */
function office() {
  const { world, on } = testServers()
  const post = on('office')
  const bills = post('/api/Bill/ProductStorageSaleBills', { Status: '1,2', PageSize: 100 })
  const sale = bills.ArrayData[0]
  const item = post('/api/Bill/SaleBillItems', { BillNo: sale.BillNo }).ArrayData[0]
  const request = (RevokeCount: number, RevokePrice = 10) =>
    ({
      SaleBillNo: sale.BillNo,
      CustomerID: sale.SalerID,
      WarehouseID: 405,
      Auditer: '陆文静',
      AuditerID: 1,
      Items: [{ ...item, RevokeCount, RevokePrice }],
    }) as unknown as Sent
  const ask = (sent: Sent) => post('/api/bill/CreateProductStorageRevokeApplyBill', sent)
  const list = () => post('/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems', {}).ArrayData
  /** Takes goods back without a request. */
  const takeBack = () => {
    const { BillNo: SaleBillNo } = sale
    const [out] = post('/api/bill/SaleBillStorageOutItems', { BillNo: SaleBillNo })
    const sent = { SaleBillNo, Items: [{ ...out, RevokeCount: 1 }] }
    post('/api/bill/CreateSaleRevokeBill', sent as Request<'/api/bill/CreateSaleRevokeBill'>)
  }
  const verdict = (BillNo: string) =>
    ({
      BillNo,
      AuditStatus: 1,
      AuditResult: '',
      StorageInStaff: '某',
      StorageInStaffID: 1,
    }) as const
  return { world, post, item, request, ask, list, takeBack, verdict }
}

type Listed = Reply<'/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems'>['ArrayData'][0]

test('goods of a return request are reserved until it is voided', () => {
  const { post, item, request, ask, list, takeBack } = office()
  ask(request(item.SaleCount))
  expect(() => ask(request(1))).toThrow('剩余可退 0')
  expect(takeBack).toThrow('剩余可退 0')
  const [{ BillNo }] = list()
  const edited = { ...request(item.SaleCount, 20), BillNo }
  post('/api/bill/EditProductStorageRevokeApplyBill', edited)
  expect(list()[0]).toMatchObject<Partial<Listed>>({ TotalAmount: item.SaleCount * 20 })
  post('/api/bill/ProductRevokeApplyBillStatus', { BillNo, Status: -3 })
  ask(request(1))
  expect(list().map(({ BillStatus }) => BillStatus)).toEqual([-1, -3])
})

test("an audit settles a request once, in its present state, if the company's settings say so", () => {
  const { world, post, request, ask, list, verdict } = office()
  settings(world).ProductRevokeSettlementOpportunity = '1'
  ask(request(1, 100))
  const [{ BillNo }] = list()
  const settle = (TotalAmount: number) =>
    post('/api/bill/ProductStorageRevokeApplyBillAuditAndSettlement', {
      ...verdict(BillNo),
      Order: {
        TotalAmount,
        DiscountAmount: 0,
        ReceivableAmount: TotalAmount,
        DebtAmount: TotalAmount,
        DebtRemark: '',
        PaymentAmount: 0,
        StoreAccount: '',
      },
    })
  const pass = () => post('/api/bill/ProductStorageRevokeApplyBillAudit', verdict(BillNo))
  expect(pass).toThrow('须结算')
  expect(() => settle(90)).toThrow('单据总额已变为 ¥100.00')
  settle(100)
  expect(list()[0].BillStatus).toBe(0)
  expect(() => settle(100)).toThrow('状态已变更')
})
