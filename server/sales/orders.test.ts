import { expect, test } from 'vitest'
import type { Request } from '../../src/records'
import { packageOf } from '../company/products'
import { settings } from '../company/settings'
import { testServers } from '../testServers'

const SalerID = 8001

test('an order that was edited can only pass as it is now, and then is owed as a whole', () => {
  const { world, on } = testServers()
  Object.assign(settings(world), {
    ProductOrderAuditRule: '销售,财务',
    SaleSettlementOpportunity: '1',
  })
  const post = on('office')
  const { ProductPackageID } = packageOf(world, 1001, 2)
  const send = (DemandCount: number, BillNo?: string) => {
    const Items = [{ ProductPackageID, DemandCount, Price: 38.9, PackageRemark: '' }]
    const sent = { Bill: { SalerID, BillNo, CreateTime: '2026-01-01' }, Items }
    post(
      `/api/Product/${BillNo ? 'Modify' : 'Create'}ProductDemandBill`,
      sent as unknown as Request<'/api/Product/ModifyProductDemandBill'>,
    )
  }
  const newest = () => post('/api/product/QueryProductDemandBills', {}).ArrayData[0]
  const steps = () =>
    post('/api/bill/StoreBillAuditRecords', {
      BillNo: newest().BillNo,
      BillType: 'ProductDemandBill',
    })
  const pass = (AuditId = 0) =>
    post('/api/bill/SubmitStoreBillAuditInfo', { AuditId, AuditStatus: 2 })
  const debt = () =>
    post('/api/Bill/QuerySaleSettlementBills', {})
      .ArrayData.filter(({ DemandBillNo }) => DemandBillNo === newest().BillNo)
      .map(({ DebtAmount }) => DebtAmount)

  send(3)
  const [seen] = steps()
  send(4, newest().BillNo)
  expect(() => pass(seen.AuditId)).toThrow('审核记录不存在')
  pass(steps()[0].AuditId)
  expect(newest()).toMatchObject({ Status: -11, TotalAmount: 155.6 })
  expect(() => send(5, newest().BillNo)).toThrow('状态已变更')
  expect(debt()).toEqual([])
  pass(steps()[1].AuditId)
  expect(newest().Status).toBe(0)
  expect(debt()).toEqual([155.6])
})
