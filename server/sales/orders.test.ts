import { expect, test } from 'vitest'
import type { Request } from '../../src/records'
import { packageOf } from '../company/products'
import { settings } from '../company/settings'
import { dividedCompany, testServers } from '../testing/testServers'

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

test('advance payments pay for an order once', () => {
  const { world, as } = dividedCompany()
  const post = as('xiaoshou')
  const { ProductPackageID } = packageOf(world, 1007, 2)
  const query = { ProductPackageID, HaveSurplus: 1, IsSale: 1 } as const
  const [{ StorageID }] = post('/api/product/QueryProductStorageByProduceID', query)
  const newest = () => post('/api/product/QueryProductDemandBills', {}).ArrayData[0]
  const balance = () =>
    post('/api/Customer/QueryCustomerAmounts', { CustomerID: SalerID }).AccountBalance
  const owed = () =>
    post('/api/Customer/QureyCustomers', {}).ArrayData.find(({ ID }) => ID === SalerID)?.DebtAmount

  /** Creates an order and lets every role pass it. */
  function order(DemandCount: number, Price = 100) {
    const Items = [{ ProductPackageID, DemandCount, Price, PackageRemark: '' }]
    const sent = { Bill: { SalerID, CreateTime: '2026-01-01' }, Items }
    const path = '/api/Product/CreateProductDemandBill'
    post(path, sent as unknown as Request<typeof path>)
    const { BillNo } = newest()
    for (const role of ['xiaoshou', 'caiwu', 'cangguan']) {
      const steps = post('/api/bill/StoreBillAuditRecords', {
        BillNo,
        BillType: 'ProductDemandBill',
      })
      const { AuditId = 0 } = steps.find(({ IsAudit }) => !IsAudit) ?? {}
      as(role)('/api/bill/SubmitStoreBillAuditInfo', { AuditId, AuditStatus: 2 })
    }
    return BillNo
  }
  function ship(DemandBillNo: string, SaleCount: number, SingleAmount = 100) {
    const OutItemJson = JSON.stringify([{ StorageID, OutCount: SaleCount }])
    const Items = [{ ProductPackageID, SaleCount, SingleAmount, OutItemJson }]
    const path = '/api/bill/CreateSaleBill'
    post(path, { SalerID, BillTime: '', DemandBillNo, Items } as unknown as Request<typeof path>)
    return post('/api/Bill/ProductStorageSaleBills', {}).ArrayData[0].BillNo
  }
  const takeBack = (SaleBillNo: string, RevokeCount: number) => {
    const { Items } = post('/api/bill/SaleBillAndOutItems', { BillNo: SaleBillNo })
    post('/api/bill/CreateSaleRevokeBill', {
      SaleBillNo,
      RepaymentAmount: RevokeCount * 100,
      DebtOffsetAmount: 0,
      RevokeDiscountAmount: 0,
      RevokeInComeAmount: RevokeCount * 100,
      StoreAccount: '',
      AccountID: 31,
      StoreRemark: '',
      Items: Items.map((item) => ({ ...item, RevokeCount, RevokeRemark: '' })),
    })
  }

  const before = owed() ?? 0
  expect(balance()).toBe(1000)
  expect(() => order(11)).toThrow('客户预存款余额低于订单金额')
  const BillNo = order(4)
  expect([balance(), owed()]).toEqual([600, before])
  expect(() => order(7)).toThrow('客户预存款余额低于订单金额')
  const first = ship(BillNo, 4)
  expect(owed()).toBe(before)
  takeBack(first, 4)
  ship(BillNo, 3)
  expect(owed()).toBe(before + 300)

  // Rounded separately, two halves cost a cent more than the whole that was paid.
  const cheap = order(3, 0.33)
  for (const half of [1.5, 1.5]) ship(cheap, half, 0.33)
  expect(owed()).toBe(before + 300)
})
