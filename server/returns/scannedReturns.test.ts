import { expect, test } from 'vitest'
import type { Request } from '../../src/records'
import type { SettlementOrder } from '../../src/records/settlements'
import { openingCode } from '../company/goods'
import { packageOf } from '../company/products'
import { owed } from '../money/settlements'
import { testServers } from '../testing/testServers'

const SalerID = 8010
const SELL = '/api/bill/CreateSaleCollectTask'
const boxes = [0, 1].map((number) => openingCode(0, 0, 2, number))
/** The bags in the boxes, three in each. */
const bags = Array.from({ length: 6 }, (_, number) => openingCode(0, 0, 1, number))

/** Sells two boxes of cookies by their codes. `giveBack` takes back codes that a driver has scanned. */
function sold(price: number, terms: Partial<SettlementOrder>) {
  const { world, on } = testServers()
  const post = on('A')
  const money = () => [owed(world, 'sale', SalerID), owed(world, 'return', SalerID)]
  const [owing] = money()
  /** Returns the balances of the accounts, and today's figures on Home. */
  const company = () => {
    const accounts = post('/api/Store/QueryStoreAccounts', {}).ArrayData
    const { AssetInfo } = post('/api/report/AppHomeStatistics', { Modules: ['AssetInfo'] })
    return {
      balances: accounts.map(({ AccountBalance }) => AccountBalance),
      debt: AssetInfo?.CustomerDebt,
      proceeds: post('/api/report/DateSaleAmounts', { Type: '今日' }).ProceedsAmount,
    }
  }
  const before = company()
  const Codes = boxes.map((Code) => ({ Code }))
  const { ProductPackageID } = packageOf(world, 1001, 2)
  const TotalAmount = price * 2
  const Items = [{ ProductPackageID, SaleCount: 2, SingleAmount: price }]
  const bill = { SalerID, TotalAmount, AccountID: 31, ...terms, Items }
  post(SELL, bill as unknown as Request<typeof SELL>)
  const [{ BillNo }] = post('/api/Collect/QueryProductSaleTasks', {}).ArrayData
  const task = { TaskID: BillNo, SalerID, Products: [{ Codes }] }
  const checked = post(
    '/api/Collect/CheckProductSaleOutCollectTaskInfo',
    task as unknown as Request<'/api/Collect/CheckProductSaleOutCollectTaskInfo'>,
  )
  const from = { IsFromCode: 1, IsSyncDevice: 1, SyncDeviceID: 'A' } as const
  post('/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver', { ...checked, ...from })

  function giveBack(...codes: string[]) {
    const result = post('/api/Collect/CheckReturnInScanMixCodes', {
      Codes: codes.map((Code) => ({ Code })),
    })
    const place = { WarehouseID: 405, WarehouseName: '' }
    post('/api/Collect/SubmitScanMixCodesReturnIn', { ...result, ...place })
    const [customer, company] = money()
    return [customer - owing, company]
  }
  return { post, BillNo, giveBack, company, before }
}

test.each<[string, Partial<SettlementOrder>, number[], number[]]>([
  // Debts of the customer and of the company, after the first box and after the second.
  ['paid', { PaymentAmount: 312 }, [0, 156], [0, 312]],
  ['sold for ¥200', { DiscountAmount: 112, PaymentAmount: 200 }, [0, 100], [0, 200]],
  ['a gift', { DiscountAmount: 312 }, [0, 0], [0, 0]],
  ['on credit', { DebtAmount: 312 }, [156, 0], [0, 0]],
  ['paid for a quarter', { DebtAmount: 234, PaymentAmount: 78 }, [78, 0], [0, 78]],
])('goods that were %s bring as much when they are scanned back', (_, terms, first, second) => {
  const { post, BillNo, giveBack, company, before } = sold(156, terms)
  expect(giveBack(boxes[0])).toEqual(first)
  expect(giveBack(boxes[1])).toEqual(second)
  // The history of the sale must agree.
  const told = post('/api/bill/QuerySaleRevokeBills', { SaleBillNo: BillNo })
  const open = told.map(
    ({ BillInfo }) =>
      BillInfo.RepaymentAmount - BillInfo.DebtOffsetAmount - BillInfo.RevokeDiscountAmount,
  )
  expect(open[0] + open[1]).toBe(second[1])

  const PAY = '/api/bill/CreateProductStorageRevokeDebtRefundBill'
  const { ArrayData } = post('/api/Bill/QueryProductStorageRevokeSettlementBills', { IsDebt: 1 })
  const numbers = told.map(({ BillInfo }) => BillInfo.BillNo)
  for (const owing of ArrayData)
    if (numbers.includes(owing.ProductStorageRevokeBillNo)) {
      const DebtRefundAmount = owing.DebtAmount - owing.DebtRefundAmount
      const payment = { SettlementBillNo: owing.BillNo, DebtRefundAmount, AccountID: 31 }
      post(PAY, payment as unknown as Request<typeof PAY>)
    }
  expect(company()).toEqual(before)
})

test('the refunds for the bags of a box add up to its exact price', () => {
  const { giveBack } = sold(55, { DebtAmount: 110 })
  const owing = bags.map((bag) => giveBack(bag)[0].toFixed(2))
  expect(owing).toEqual(['91.67', '73.34', '55.01', '36.68', '18.35', '0.00'])
  expect(sold(55, { DebtAmount: 110 }).giveBack(...bags.slice(0, 3))[0]).toBe(55)
})
