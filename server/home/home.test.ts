import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import type { Path, Reply, Request } from '../../src/records'
import type { Period } from '../../src/records/report'
import { dividedCompany, testServers } from '../testing/testServers'

type Post = <P extends Path>(path: P, request: Request<P>) => Reply<P>

const sum = (amounts: number[]) =>
  Math.round(amounts.reduce((all, one) => all + one * 100, 0)) / 100

/** Returns the first day of a period and the day after its last one, as lists are queried. */
function range(period: Period) {
  const [unit, ago] = period.endsWith('日')
    ? (['day', '昨日'] as const)
    : (['month', '上月'] as const)
  const start = dayjs()
    .startOf(unit)
    .subtract(period === ago ? 1 : 0, unit)
  const text = (date: dayjs.Dayjs) => date.format('YYYY-MM-DD')
  return { BillSTime: text(start), BillETime: text(start.add(1, unit)), PageSize: 9999 }
}

/** Calculates the figures of Home from the lists that users can open. */
function traced(post: Post, period: Period) {
  const sales = post('/api/Bill/ProductStorageSaleBills', { ...range(period), Status: '0,1,2' })
  const bought = post('/api/Bill/StoragePurchaseBills', { ...range(period), Status: '0,1,2' })
  const journal = post('/api/Store/QueryStoreAccountLogs', { ...range(period), InOut: 0 })
  const moved = (...kinds: string[]) =>
    sum(
      journal.ArrayData.flatMap((entry) =>
        kinds.includes(entry.LogType) ? entry.ChangeAmount : [],
      ),
    )
  return {
    sales: sum(sales.ArrayData.map(({ TotalAmount }) => TotalAmount)),
    proceeds: moved('销售', '退货'),
    purchases: sum(bought.ArrayData.map(({ TotalAmount }) => TotalAmount)),
    paid: -moved('采购') + 0,
  }
}

function shown(post: Post, Type: Period) {
  const sales = post('/api/report/DateSaleAmounts', { Type })
  const purchases = post('/api/report/DatePurchaseAmounts', { Type })
  return {
    sales: sales.TotalAmount,
    proceeds: sales.ProceedsAmount,
    purchases: purchases.TotalAmount,
    paid: purchases.PayAmount,
  }
}

/** Makes a sale, a return and a repayment, a purchase and a return to the supplier. */
function work(post: Post) {
  const where = { PageSize: 99, HaveSurplus: 1, IsSale: 1 } as const
  const [goods] = post('/api/Product/QueryProductStoragesGroupByPackage', where).ArrayData
  const { ProductPackageID } = goods
  const [batch] = post('/api/product/QueryProductStorageByProduceID', {
    ...where,
    ProductPackageID,
  })
  const [account] = post('/api/Store/QueryStoreAccounts', { PageSize: 1 }).ArrayData
  const OutItemJson = JSON.stringify([{ StorageID: batch.StorageID, OutCount: 2 }])
  const terms = { TotalAmount: 66.66, DiscountAmount: 6.66, DebtAmount: 20, PaymentAmount: 40 }
  post('/api/bill/CreateSaleBill', {
    SalerID: 8010,
    BillTime: '',
    AccountID: account.ID,
    ...terms,
    Items: [{ ProductPackageID, SaleCount: 2, SingleAmount: 33.33, OutItemJson }],
  } as unknown as Request<'/api/bill/CreateSaleBill'>)
  const [{ BillNo }] = post('/api/Bill/ProductStorageSaleBills', { PageSize: 1 }).ArrayData
  const { Items } = post('/api/bill/SaleBillAndOutItems', { BillNo })
  post('/api/bill/CreateSaleRevokeBill', {
    SaleBillNo: BillNo,
    RepaymentAmount: 33.33,
    DebtOffsetAmount: 20,
    RevokeDiscountAmount: 3.33,
    RevokeInComeAmount: 10,
    StoreAccount: '',
    AccountID: account.ID,
    StoreRemark: '',
    Items: Items.map((item) => ({ ...item, RevokeCount: 1, RevokeRemark: '' })),
  })
  const [debt] = post('/api/Bill/QuerySaleSettlementBills', { PageSize: 1, IsDebt: 1 }).ArrayData
  post('/api/bill/CreateSaleDebtRefundBill', {
    SettlementBillNo: debt.BillNo,
    DebtRefundAmount: 12.34,
    DebtRefundDiscountAmount: 2.34,
    DebtRefundPaymentAmount: 10,
    DebtRefunder: '',
    DebtRefunderID: '',
    StoreAccount: '',
    AccountID: account.ID,
    StoreRemark: '',
  } as Request<'/api/bill/CreateSaleDebtRefundBill'>)
}

const companies: [string, () => Post][] = [
  ['the company', () => testServers().on('A')],
  ['an organisation of the other one', () => dividedCompany().as('caiwu')],
]

for (const [name, open] of companies)
  test(`after a day of ${name} every figure is that of the records behind it`, () => {
    const post = open()
    work(post)
    for (const period of ['今日', '昨日', '本月', '上月'] as const)
      expect([period, shown(post, period)]).toEqual([period, traced(post, period)])

    const { AssetInfo } = post('/api/report/AppHomeStatistics', { Modules: ['AssetInfo'] })
    const all = { PageSize: 9999 }
    const accounts = post('/api/Store/QueryStoreAccounts', all).ArrayData
    const owing = post('/api/Bill/QuerySaleSettlementBills', { ...all, IsDebt: 1 }).ArrayData
    const bought = post('/api/Bill/StoragePurchaseBills', all).ArrayData
    expect(AssetInfo).toMatchObject({
      AccountAmount: sum(accounts.map(({ AccountBalance }) => AccountBalance)),
      CustomerDebt: sum(owing.map((bill) => bill.DebtAmount - bill.DebtRefundAmount)),
      SupplierDebt: sum(bought.map((bill) => bill.DebtAmount - bill.DebtRefundAmount)),
    })
    for (const bill of owing) expect(bill.SaleBillNo || bill.DemandBillNo).not.toBe('')
  })

test('goods that come back from a discounted sale neither earn nor cost anything', () => {
  const post = testServers().on('A')
  const profit = () => post('/api/report/DateSaleAmounts', { Type: '今日' }).GrossProfit
  const before = profit()
  work(post)
  const [{ BillNo: SaleBillNo }] = post('/api/Bill/ProductStorageSaleBills', {}).ArrayData
  const { Items } = post('/api/bill/SaleBillAndOutItems', { BillNo: SaleBillNo })
  const [{ ProductPackageID, StorageID }] = Items
  const batches = post('/api/product/QueryProductStorageByProduceID', { ProductPackageID })
  const cost = batches.find((batch) => batch.StorageID === StorageID)?.ReallyCost ?? 0
  // The customer has kept one of two packages, for 33.33 less 3.33.
  expect(profit() - before).toBeCloseTo(30 - cost)
  post('/api/bill/CreateSaleRevokeBill', {
    ...{ SaleBillNo, AccountID: 31, RevokeDiscountAmount: 3.33, RevokeInComeAmount: 30 },
    Items: Items.map((item) => ({ ...item, RevokeCount: 1 })),
  } as unknown as Request<'/api/bill/CreateSaleRevokeBill'>)
  expect(profit()).toBe(before)
})
