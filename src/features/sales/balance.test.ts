import { expect, test, vi } from 'vitest'
import { packageOf } from '../../../server/company/products'
import { settings } from '../../../server/company/settings'
import { testServers } from '../../../server/testing/testServers'
import type { Path, Request } from '../../records'
import type { DebtRefundBill } from '../../records/settlements'
import { Post, ServerFailure } from '../../utils/servers/request'
import { leavesDebt, refundFor } from '../money/refund'
import { initialTerms, settle } from '../money/settlement'
import { readRefundable, readReturnable, readSaleBalance } from './balance'
import { closingNote, readDueBalance } from './closing'

vi.mock('../../utils/servers/request', async (original) => ({
  ...(await original<typeof import('../../utils/servers/request')>()),
  Post: vi.fn(),
}))

const SalerID = 8010
const AccountID = 31
const StoreAccount = '清河农商银行基本户'
const PRICE = 48

/** Starts a company that has put an order of ten cartons on credit at its audit. `Post` calls its servers. */
function company() {
  const { world, on } = testServers()
  const post = <P extends Path>(path: P, sent: object) => on('office')(path, sent as Request<P>)
  vi.mocked(Post).mockImplementation((async (path: Path, sent: object) =>
    post(path, sent)) as never)
  Object.assign(settings(world), {
    SaleSettlementOpportunity: '1',
    ProductRevokeSettlementOpportunity: '1',
    ProductSaleAutoInventory: '1',
  })
  const { ProductPackageID } = packageOf(world, 1007, 2)
  const item = { ProductPackageID, SingleAmount: PRICE, PackageRemark: '' }
  const Items = [{ ...item, DemandCount: 10, Price: PRICE }]
  post('/api/Product/CreateProductDemandBill', { Bill: { SalerID, CreateTime: '' }, Items })
  const [{ BillNo: DemandBillNo }] = post('/api/product/QueryProductDemandBills', {}).ArrayData
  const Order = { TotalAmount: 480, DebtAmount: 480 }
  const verdict = { BillNo: DemandBillNo, AuditStatus: 1, Consigner: '韩大海', Order }
  post('/api/Product/ProductDemandBillAuditAndSettlement', verdict)

  const settlement = () =>
    post('/api/Bill/QuerySaleSettlementBills', { Keyword: DemandBillNo }).ArrayData[0]
  const shipped = (SaleCount: number) => {
    const [{ StorageID }] = post('/api/product/QueryProductStorageByProduceID', item)
    const OutItems = [{ StorageID, OutCount: SaleCount }]
    return { SalerID, DemandBillNo, BillTime: '', Items: [{ ...item, SaleCount, OutItems }] }
  }
  const sell =
    (path: '/api/bill/CreateSaleBill' | '/api/bill/CreateSaleCollectTask') => (count: number) => {
      post(path, shipped(count))
      return post('/api/Bill/ProductStorageSaleBills', {}).ArrayData[0].BillNo
    }
  return {
    DemandBillNo,
    settlement,
    ship: sell('/api/bill/CreateSaleBill'),
    publish: sell('/api/bill/CreateSaleCollectTask'),
    close: () =>
      post('/api/Product/ModifyProductDemandBillStatus', { BillNo: DemandBillNo, Status: 4 }),
    repay(DebtRefundAmount: number, DebtRefundDiscountAmount = 0) {
      const SettlementBillNo = settlement().BillNo
      const payment = { SettlementBillNo, DebtRefundAmount, DebtRefundDiscountAmount, AccountID }
      post('/api/bill/CreateSaleDebtRefundBill', payment)
    },
    /** Settles a return request while its goods are still on their way. */
    async ask(SaleBillNo: string, RevokeCount: number) {
      const { value: balance } = await readSaleBalance(SaleBillNo)
      const Order = settle(PRICE * RevokeCount, initialTerms(PRICE * RevokeCount, balance), balance)
      const [{ ID: WarehouseID }] = post('/api/Storage/Warehouses', {}).ArrayData
      const back = [{ ...item, RevokeCount, RevokePrice: PRICE }]
      const request = { SaleBillNo, CustomerID: SalerID, WarehouseID, AuditerID: 1, Items: back }
      post('/api/bill/CreateProductStorageRevokeApplyBill', request)
      const path = '/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems'
      const verdict = { BillNo: post(path, {}).ArrayData[0].BillNo, AuditStatus: 1 }
      const audit = '/api/bill/ProductStorageRevokeApplyBillAuditAndSettlement'
      post(audit, { ...verdict, StorageInStaff: '韩大海', Order: { ...Order, StoreAccount } })
      return [Order.DebtAmount, Order.DiscountAmount, Order.PaymentAmount]
    },
    /** Returns goods with the refund that the app calculates. Throws if the servers refuse it. */
    async giveBack(SaleBillNo: string, count: number) {
      const sale = post('/api/bill/SaleBillAndOutItems', { BillNo: SaleBillNo })
      const [{ OutCount, HisRevokeCount }] = sale.Items
      const lines = [{ price: PRICE, left: OutCount - HisRevokeCount, count }]
      const typed = { lines, ...(await readReturnable(sale)) }
      expect(leavesDebt(typed)).toBe(false)
      const { offset, discount, payment } = refundFor(typed)
      post('/api/bill/CreateSaleRevokeBill', {
        ...{ SaleBillNo, AccountID, DebtOffsetAmount: offset, RevokeDiscountAmount: discount },
        RevokeInComeAmount: payment,
        Items: [{ ...sale.Items[0], RevokeCount: count }],
      })
      return [offset, discount, payment]
    },
  }
}

test.each([true, false])(
  'goods of a closed order bring what was paid for them, with the rest written off: %s',
  async (isWrittenOff) => {
    const { ship, close, repay, giveBack } = company()
    const sale = ship(4)
    close()
    if (isWrittenOff) repay(288, 288)
    repay(192, 48)
    expect(await giveBack(sale, 1)).toEqual([0, 12, 36])
    const { value: balance } = await readSaleBalance(sale)
    expect(settle(48, initialTerms(48, balance), balance)).toMatchObject({ PaymentAmount: 36 })
    expect(await giveBack(sale, 3)).toEqual([0, 36, 108])
  },
)

test('goods of a closed order bring as much while others of their sale are on their way', async () => {
  const { ship, close, repay, ask, giveBack } = company()
  const sale = ship(4)
  close()
  repay(192)
  expect(await ask(sale, 1)).toEqual([0, 0, 48])
  expect(await giveBack(sale, 1)).toEqual([0, 0, 48])
})

test('users who may not see repayments are warned, and still deduct what the settlement says is owed', async () => {
  const sale = company().ship(10)
  const servers = vi.mocked(Post).getMockImplementation() as (path: Path, sent: object) => unknown
  vi.mocked(Post).mockImplementation((async (path: Path, sent: object) => {
    if (path === '/api/bill/QuerySaleDebtRefundBills')
      throw new ServerFailure({ ResCode: -1, ResDesc: '暂无权限', ResData: null })
    return servers(path, sent)
  }) as never)
  const balance = await readRefundable(sale)
  expect(balance).toMatchObject({ problem: '暂无权限', debt: 480 })
  expect(initialTerms(48, balance).DebtAmount).toBe(48)
})

test('users who close an order are told what its customer has paid too much, or still owes', async () => {
  const { DemandBillNo, settlement, ship, publish, close, repay, giveBack } = company()
  const sale = ship(4)
  // A device is still going to ship this one.
  publish(1)
  repay(92)
  expect(await closingNote(DemandBillNo)).toContain('尚欠 ¥148.00')
  repay(148)
  expect(await closingNote(DemandBillNo)).toContain('没有欠款')
  repay(50)
  const note = await closingNote(DemandBillNo)
  expect(note).toContain('多付 ¥50.00')

  // The last goods are on a sale that nobody has shipped yet.
  const open = publish(5)
  expect(await closingNote(DemandBillNo, open)).toBe('')
  close()
  expect(await closingNote(DemandBillNo, open)).toBe(note)
  expect(await readDueBalance(settlement())).toMatchObject({ debt: 190 })

  // Some servers count returned goods as not shipped.
  await giveBack(sale, 4)
  expect(await closingNote(DemandBillNo, open)).toContain('请与财务核对')
  expect(await readDueBalance(settlement())).toBeNull()
})

test('users who see neither settlements nor settings are told to ask the accountant', async () => {
  const { DemandBillNo } = company()
  const servers = vi.mocked(Post).getMockImplementation() as (path: Path, sent: object) => unknown
  vi.mocked(Post).mockImplementation((async (path: Path, sent: object) => {
    if (path.includes('/StoreSetting'))
      throw new ServerFailure({ ResCode: -1, ResDesc: '暂无权限', ResData: null })
    if (path === '/api/Bill/QuerySaleSettlementBills') return { ArrayData: [], DataCount: 0 }
    return servers(path, sent)
  }) as never)
  expect(await closingNote(DemandBillNo)).toContain('请与财务核对')
})

test('what an old repayment has cleared, of which the servers have no list, is never called unpaid', async () => {
  const { DemandBillNo, settlement, ship, repay, giveBack, close } = company()
  const sale = ship(4)
  repay(96)
  await giveBack(sale, 2)
  const servers = vi.mocked(Post).getMockImplementation() as (path: Path, sent: object) => unknown
  vi.mocked(Post).mockImplementation((async (path: Path, sent: object) =>
    path === '/api/bill/QuerySaleDebtRefundBills'
      ? ((await servers(path, sent)) as DebtRefundBill[]).filter(
          (one) => !one.DebtRefundPaymentAmount,
        )
      : servers(path, sent)) as never)
  expect(await readRefundable(sale)).toMatchObject({ problem: '部分还款没有明细' })
  expect(await closingNote(DemandBillNo)).toContain('请与财务核对')
  close()
  expect(await readDueBalance(settlement())).toBeNull()
})
