import { expect, test, vi } from 'vitest'
import { journal } from '../../../server/company/money'
import { packageOf, unitsIn } from '../../../server/company/products'
import { settings } from '../../../server/company/settings'
import { debtOf, type SettlementBill, settlements } from '../../../server/money/settlements'
import { returnBills } from '../../../server/returns/returnBills'
import { officeReturns } from '../../../server/returns/returnHistory'
import { type ReturnRequest, returnRequests } from '../../../server/returns/returnRequests'
import { orders } from '../../../server/sales/orders'
import { saleBills } from '../../../server/sales/saleBills'
import { ledger } from '../../../server/scans/ledger'
import { stock, stockLogs } from '../../../server/stock'
import { testServers } from '../../../server/testing/testServers'
import type { Path, Request } from '../../records'
import type { SettlementOrder } from '../../records/settlements'
import { CodeState } from '../../records/trace'
import { sumOf } from '../../utils/amounts/exact'
import { Post } from '../../utils/servers/request'
import { leavesDebt, refundFor, returnedUnits } from '../money/refund'
import { openDebt, paymentOf } from '../money/repayment'
import { initialTerms, noTerms, settle } from '../money/settlement'
import { Book, cents, costOf, randomFrom } from '../money/testBooks'
import { readReturnable, readSaleBalance } from './balance'

vi.mock('../../utils/servers/request', async (original) => ({
  ...(await original<typeof import('../../utils/servers/request')>()),
  Post: vi.fn(),
}))

const SalerID = 8010
const AccountID = 31
const WarehouseID = 405

const { world, on } = testServers()
const post = <P extends Path>(path: P, sent: object) => on('office')(path, sent as Request<P>)
vi.mocked(Post).mockImplementation((async (path: Path, sent: object) => post(path, sent)) as never)

// The order of returns shows in their times.
vi.useFakeTimers({ toFake: ['Date'] })

/** Cartons whose codes are known, and others. */
const [coded, uncoded] = [1003, 1007].map((number) => packageOf(world, number, 2).ProductPackageID)
const codes = Object.keys(ledger(world)).filter((code) => {
  const { ProductNum, Level, Status } = ledger(world)[code]
  return ProductNum === 1003 && Level === 2 && Status === CodeState.collected
})
const first = structuredClone({
  codes: ledger(world),
  stock: stock(world)
    .filter(({ ItemID }) => [coded, uncoded].includes(ItemID))
    .map((line) => ({ ...line, SurplusCount: 10_000 })),
})

/** Forgets all trades, as everything gets slower with their number. */
function startAnew() {
  const records = [
    orders,
    saleBills,
    officeReturns,
    returnBills,
    returnRequests,
    settlements,
    journal,
  ]
  for (const all of [...records, stockLogs]) all(world).length = 0
  const { codes, stock: there } = structuredClone(first)
  stock(world).splice(0, Number.POSITIVE_INFINITY, ...there)
  Object.assign(ledger(world), codes)
}

/** An order by a customer, its shipments and payments, and the goods that come back. */
class Trade {
  readonly log: string[] = []
  readonly sales: string[] = []
  /** By sale. That of the settlement at the audit has no number. */
  private readonly books = new Map<string, Book>()
  private readonly isSettled: boolean
  private isClosed = false
  /** Whether something was deducted for damage, and whether something was let off after a return. */
  private isDamaged = false
  private isLate = false
  /** Whether something was agreed on that no rule knows, so that only the end can be foretold. */
  private isSpecial = false
  /** What the company may keep in the end: agreed deductions, and rounded counts of opened cartons. */
  private conceded = 0
  private rounded = 0
  private readonly ordered: number
  private readonly DemandBillNo: string

  constructor(private readonly random: ReturnType<typeof randomFrom>) {
    const { isOf, pick, upTo } = random
    startAnew()
    this.isSettled = isOf(0.5)
    const settlesReturns = isOf(0.5) ? '1' : '0'
    Object.assign(settings(world), {
      SaleSettlementOpportunity: this.isSettled ? '1' : '0',
      ProductRevokeSettlementOpportunity: settlesReturns,
      ProductRevokeAudit: settlesReturns,
    })
    const Items = [
      { ProductPackageID: coded, DemandCount: 1 + upTo(4), Price: pick([48, 39.9, 10.01]) },
      { ProductPackageID: uncoded, DemandCount: 1 + upTo(5), Price: pick([96, 55, 1.99, 240]) },
    ].slice(0, pick([1, 2]))
    this.ordered = costOf(Items.map(({ DemandCount, Price }) => [DemandCount, Price]))
    post('/api/Product/CreateProductDemandBill', { Bill: { SalerID, CreateTime: '' }, Items })
    this.DemandBillNo = orders(world)[0].BillNo
    const verdict = { BillNo: this.DemandBillNo, AuditStatus: 1, Consigner: '韩大海' }
    this.log.push(`order ${JSON.stringify(Items.map((item) => [item.DemandCount, item.Price]))}`)
    if (this.isSettled) {
      const Order = this.terms(this.ordered)
      post('/api/Product/ProductDemandBillAuditAndSettlement', { ...verdict, Order })
      this.open('', Order)
    } else post('/api/Product/ProductDemandBillAudit', verdict)
  }

  private terms(total: number) {
    const { isOf, part, pick } = this.random
    const DiscountAmount = isOf(0.5) ? 0 : cents(total * pick([0.1, 0.05, 0.5, 1]))
    const terms = settle(total, { ...noTerms, DiscountAmount, DebtAmount: part(total) })
    return { ...terms, AccountID }
  }

  private open(sale: string, order: SettlementOrder) {
    const book = this.books.get(sale) ?? new Book()
    this.books.set(sale, book)
    book.settle(order)
    const { TotalAmount, DiscountAmount, DebtAmount } = order
    this.log.push(`settle ${sale} ${TotalAmount}, off ${DiscountAmount}, owed ${DebtAmount}`)
  }

  private bookOf = (sale: string) => (this.books.get(sale) ?? this.books.get('')) as Book

  private shipped = () =>
    costOf(
      saleBills(world).flatMap(({ DemandBillNo, lines }) =>
        lines.map((line): [number, number] => [
          DemandBillNo ? line.SaleCount : 0,
          line.SingleAmount,
        ]),
      ),
    )

  ship(isAll = false) {
    const { upTo, isOf } = this.random
    if (this.isClosed) return
    const { BillItems } = post('/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo', {
      BillNo: this.DemandBillNo,
    })
    const items = BillItems.map(({ ID, ProductPackageID, Price, DemandCount, SaleCount }) => {
      const left = DemandCount - SaleCount
      const [{ StorageID }] = post('/api/product/QueryProductStorageByProduceID', {
        ProductPackageID,
      })
      const count = isAll ? left : upTo(left)
      const OutItems = [{ StorageID, OutCount: count }]
      const line = { DemandItemID: ID, ProductPackageID, SaleCount: count, SingleAmount: Price }
      return { ...line, OutItems }
    }).filter(({ SaleCount }) => SaleCount > 0)
    if (!items.length) return
    const cost = costOf(items.map(({ SaleCount, SingleAmount }) => [SaleCount, SingleAmount]))
    const terms = this.isSettled ? undefined : this.terms(cost)
    const sent = { SalerID, DemandBillNo: this.DemandBillNo, BillTime: '', Items: items, ...terms }
    const [{ ProductPackageID, SaleCount }] = items
    const there = codes.filter((code) => {
      const { Status, returns } = ledger(world)[code]
      return Status === CodeState.collected && !returns
    })
    const isScanned = ProductPackageID === coded && SaleCount <= there.length && isOf(0.6)
    if (isScanned && items.length === 1) this.shipCodes(sent, there.slice(0, SaleCount))
    else post('/api/bill/CreateSaleBill', sent)
    const { BillNo } = saleBills(world)[0]
    this.sales.push(BillNo)
    this.log.push(`ship ${BillNo} ${JSON.stringify(items.map((item) => item.SaleCount))}`)
    if (terms) return this.open(BillNo, terms)
    // Others came back before and were paid back, so that these are settled anew.
    const more = Math.min(cost, cents(this.shipped() - this.ordered))
    if (more <= 0) return
    this.isSpecial ||= more < cost
    this.open(more < cost ? '' : BillNo, settle(more, { ...noTerms, DebtAmount: more }))
  }

  private shipCodes(task: object, scanned: string[]) {
    post('/api/bill/CreateSaleCollectTask', task)
    const [{ BillNo: TaskID }] = saleBills(world)
    const Products = [{ Codes: scanned.map((Code) => ({ Code })) }]
    const checked = { TaskID, SalerID, Products }
    const result = post('/api/Collect/CheckProductSaleOutCollectTaskInfo', checked)
    post('/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver', { ...result, IsFromCode: 1 })
  }

  /** Lets the customer pay some of a debt, or all. */
  collect(isAll = false) {
    const { part, isOf } = this.random
    const owing = post('/api/Bill/QuerySaleSettlementBills', { IsDebt: 1 }).ArrayData
    for (const bill of isAll ? owing : owing.slice(0, 1)) {
      const { BillNo: SettlementBillNo, SaleBillNo } = bill
      const book = this.bookOf(SaleBillNo)
      const open = Math.min(openDebt(bill), cents(book.debt))
      const amount = isAll ? open : part(open)
      const payment = paymentOf(amount, !isAll && isOf(0.3) ? part(amount / 2) : 0, open)
      if (!payment.DebtRefundAmount) continue
      post('/api/bill/CreateSaleDebtRefundBill', { SettlementBillNo, ...payment, AccountID })
      book.collect(payment)
      this.log.push(`pay ${amount}, of it let off ${payment.DebtRefundDiscountAmount}`)
      this.isLate ||= payment.DebtRefundDiscountAmount > 0 && returnBills(world).length > 0
    }
  }

  close() {
    if (this.isClosed || !this.sales.length) return
    post('/api/Product/ModifyProductDemandBillStatus', { BillNo: this.DemandBillNo, Status: 4 })
    this.isClosed = true
    this.log.push('close')
    if (this.isSettled) this.forget()
  }

  /** Leaves what is owed for goods that never left, writes it off, or clears it with the last payment. */
  private forget() {
    const book = this.bookOf('')
    this.isSpecial ||= book.close(Math.max(this.ordered - this.shipped(), 0))
    const bills = post('/api/Bill/QuerySaleSettlementBills', { IsDebt: 1 }).ArrayData
    const bill = bills.find(({ DemandBillNo }) => DemandBillNo === this.DemandBillNo)
    const never = bill ? cents(openDebt(bill) - book.debt) : 0
    if (!bill || never <= 0 || this.random.isOf(0.4)) return
    const payment = this.random.pick([0, cents(book.debt)])
    post('/api/bill/CreateSaleDebtRefundBill', {
      ...{ SettlementBillNo: bill.BillNo, AccountID },
      ...{ DebtRefundAmount: cents(never + payment), DebtRefundDiscountAmount: never },
    })
    book.collect(paymentOf(payment, 0, payment))
    this.log.push(`pay ${payment}, and ${never} are written off`)
  }

  /** Checks and notes what is paid back for goods. */
  private note(sale: string, price: number, offset: number, payment: number) {
    const book = this.bookOf(sale)
    this.log.push(`${sale}: ${price} come back, ${offset} owed, ${payment} paid back`)
    const due = book.due(price)
    const difference = Math.max(Math.abs(payment - due.payment), Math.abs(offset - due.offset))
    // Nothing tells what was let off for damaged goods.
    const isKnown = !this.isSpecial && !(this.isDamaged && this.isLate)
    if (isKnown) expect(difference).toBeLessThan(this.rounded + 0.05)
    book.giveBack(price, offset, payment)
  }

  private linesOf = (sale: string) =>
    post('/api/bill/SaleBillAndOutItems', { BillNo: sale })
      .Items.map((row) => ({ row, left: row.OutCount - row.HisRevokeCount }))
      .filter(({ left }) => left > 0)

  /** Takes goods back without a request, whose refund is worked out by the app. */
  async takeBack(sale: string, isAll = false) {
    const { upTo, isOf } = this.random
    // Those goods are awaited by their request.
    if (returnRequests(world).some((one) => one.SaleBillNo === sale && one.BillStatus === 0)) return
    const lines = this.linesOf(sale).map(({ row, left }) => {
      const size = unitsIn(world, row.ProductPackageID)
      const opened = Math.min(cents((1 + upTo(size - 1)) / size), left)
      const count = isAll ? left : isOf(0.2) ? opened : upTo(Math.floor(left))
      if (!Number.isInteger(count)) this.rounded += row.SingleAmount * 0.005
      return { row, left, count, price: row.SingleAmount }
    })
    if (!lines.some(({ count }) => count)) return
    const reply = post('/api/bill/SaleBillAndOutItems', { BillNo: sale })
    const typed = { lines, ...(await readReturnable(reply)) }
    // An agreed deduction may still be owed, which has to be paid first.
    if ((this.conceded || this.rounded) && leavesDebt(typed)) return
    expect(leavesDebt(typed)).toBe(false)
    const usual = refundFor(typed)
    this.note(sale, usual.total, usual.offset, usual.payment)
    const damage = isOf(0.1) ? cents(usual.payment / 5) : 0
    const refund = damage ? refundFor({ ...typed, discount: usual.discount + damage }) : usual
    this.concede(damage)
    post('/api/bill/CreateSaleRevokeBill', {
      ...{ SaleBillNo: sale, AccountID, DebtOffsetAmount: refund.offset },
      ...{ RevokeDiscountAmount: refund.discount, RevokeInComeAmount: refund.payment },
      Items: lines
        .filter(({ count }) => count)
        .map((line) => ({ ...line.row, RevokeCount: returnedUnits(line) })),
    })
  }

  private concede(amount: number) {
    if (!amount) return
    this.conceded += amount
    this.isDamaged = true
    this.log.push(`less ${amount}, as agreed`)
  }

  /** Requests a return, whose refund is worked out by the app at its audit or with its goods. */
  async request(sale: string, isAll = false) {
    const { upTo, isOf } = this.random
    const isAsked = ({ SaleBillNo, BillStatus }: ReturnRequest) =>
      SaleBillNo === sale && BillStatus === 0
    if (returnRequests(world).some(isAsked)) return
    const discount = isOf(0.1) ? 0.8 : 1
    const Items = this.linesOf(sale)
      .map(({ row: { ProductPackageID, SingleAmount }, left }) => ({
        ProductPackageID,
        RevokeCount: isAll ? left : upTo(Math.floor(left)),
        RevokePrice: cents(SingleAmount * discount),
        SingleAmount,
      }))
      .filter(({ RevokeCount }) => RevokeCount > 0)
    if (!Items.length) return
    const total = costOf(Items.map((item) => [item.RevokeCount, item.RevokePrice]))
    this.concede(cents(costOf(Items.map((item) => [item.RevokeCount, item.SingleAmount])) - total))
    const sent = { SaleBillNo: sale, CustomerID: SalerID, WarehouseID, AuditerID: 1, Items }
    post('/api/bill/CreateProductStorageRevokeApplyBill', sent)
    const [request] = returnRequests(world)
    const { BillNo, BillStatus, IsHaveCode } = request
    if (BillStatus === 0 && IsHaveCode && isOf(0.5)) return this.resell(request)
    const { value: balance } = await readSaleBalance(sale)
    const Order = { ...settle(total, initialTerms(total, balance), balance), AccountID }
    this.note(sale, total, Order.DebtAmount, Order.PaymentAmount)
    const verdict = { BillNo, AuditStatus: 1, StorageInStaff: '韩大海', Order }
    if (BillStatus === 0) this.receive(Order)
    else post('/api/bill/ProductStorageRevokeApplyBillAuditAndSettlement', verdict)
  }

  /** Takes in the goods of a request. Returns false if none are on their way. */
  receive(terms = {}) {
    const request = returnRequests(world).find(({ BillStatus }) => BillStatus === 0)
    if (!request) return false
    const { BillNo: ApplyBillNo, lines } = request
    const Items = lines.map((line) => {
      const { ProductPackageID, RevokeCount: InCount } = line
      const query = { ProductPackageID }
      const [{ StorageID }] = post('/api/product/QueryProductStorageByProduceID', query)
      return { ...line, InItems: [{ StorageID, InCount }] }
    })
    const bill = { ApplyBillNo, CustomerID: SalerID, WarehouseID, Items, ...terms }
    post('/api/bill/CreateProductStorageRevokeBill', bill)
    this.log.push(`${request.SaleBillNo}: received`)
    return true
  }

  /** Takes cartons and bags back by their codes. */
  scan(sale: string) {
    const { isOf, upTo } = this.random
    const Level = isOf(0.5) ? 1 : 2
    const found = Object.keys(ledger(world)).filter((code) => {
      const entry = ledger(world)[code]
      return entry.Status === CodeState.sold && entry.BillNo === sale && entry.Level === Level
    })
    // The codes of goods that were taken back without them can't tell which are still out.
    const isUnclear = returnBills(world).some(({ IsFromCode }) => !IsFromCode)
    const isAwaited = returnRequests(world).some(({ BillStatus }) => BillStatus === 0)
    if (!found.length || isUnclear || isAwaited) return
    const Codes = found.slice(0, 1 + upTo(found.length - 1)).map((Code) => ({ Code }))
    this.noteRefund(sale, () => {
      const result = post('/api/Collect/CheckReturnInScanMixCodes', { Codes })
      post('/api/Collect/SubmitScanMixCodesReturnIn', { ...result, WarehouseID })
    })
  }

  /** Sells requested goods to another customer. */
  private resell({ BillNo: RevokeApplyBillNo, SaleBillNo, lines }: ReturnRequest) {
    const Items = lines.map(({ ProductPackageID, RevokeCount: SaleCount, RevokePrice }) => ({
      ...{ ProductPackageID, SaleCount, SingleAmount: RevokePrice },
    }))
    const sum = costOf(Items.map(({ SaleCount, SingleAmount }) => [SaleCount, SingleAmount]))
    const sale = { RevokeApplyBillNo, SalerID: 8011, Items, AccountID }
    this.noteRefund(SaleBillNo, () =>
      post('/api/bill/ProductStorageRevokeApplyBillToSale', { ...sale, ...settle(sum, noTerms) }),
    )
  }

  /** Checks and notes a refund that the servers work out. */
  private noteRefund(sale: string, bringBack: () => unknown) {
    const sum = (kind: SettlementBill['kind']) =>
      debtOf(settlements(world).filter((bill) => bill.kind === kind))
    const [owed, due, before] = [sum('sale'), sum('return'), [...settlements(world)]]
    bringBack()
    const made = settlements(world).filter(
      (bill) => bill.kind === 'return' && !before.includes(bill),
    )
    const price = cents(sumOf(made.map(({ TotalAmount }) => TotalAmount)))
    if (price) this.note(sale, price, cents(owed - sum('sale')), cents(sum('return') - due))
  }

  /** Pays what the company owes for returned goods. */
  payBack() {
    const path = '/api/Bill/QueryProductStorageRevokeSettlementBills'
    for (const bill of post(path, { IsDebt: 1 }).ArrayData) {
      const payment = paymentOf(openDebt(bill), 0, openDebt(bill))
      const sent = { SettlementBillNo: bill.BillNo, ...payment, AccountID }
      post('/api/bill/CreateProductStorageRevokeDebtRefundBill', sent)
    }
  }

  /** Throws if more was paid back than the customer has paid. */
  check() {
    expect(this.kept()).toBeGreaterThanOrEqual(0)
  }

  private kept = () =>
    sumOf(journal(world).map((entry) => (entry.CustomerID === SalerID ? entry.ChangeAmount : 0)))
      .value

  /** Takes back all that is left, and throws if anybody owes or keeps anything then. */
  async end() {
    const { isOf } = this.random
    if (isOf(0.2)) this.close()
    this.ship(true)
    while (this.receive());
    // Nothing else pays for damage.
    if (this.isSpecial || this.isDamaged) this.collect(true)
    for (const sale of this.sales) {
      vi.setSystemTime(Date.now() + 1000)
      if (isOf(0.3)) await this.request(sale, true)
      else await this.takeBack(sale, true)
      this.receive()
    }
    this.payBack()
    this.check()
    const never = this.isClosed && this.isSettled ? Math.max(this.ordered - this.shipped(), 0) : 0
    const owed = never ? 0 : debtOf(settlements(world))
    expect(this.kept() + owed).toBeLessThanOrEqual(this.conceded + this.rounded + never + 0.05)
  }
}

test('sales balance, in whatever parts they are shipped, paid and returned', async () => {
  const random = randomFrom(Number(process.env.SEED ?? 66))
  const { pick, isOf, upTo } = random
  for (let number = 0; number < Number(process.env.TRADES ?? 200); number++) {
    const trade = new Trade(random)
    try {
      trade.ship()
      for (let step = upTo(10); step >= 0; step--) {
        const sale = pick(trade.sales)
        const actions = [
          () => trade.ship(),
          () => trade.ship(),
          () => trade.collect(),
          () => trade.collect(),
          () => trade.receive(),
          () => trade.payBack(),
          () => isOf(0.3) && trade.close(),
          () => sale && trade.takeBack(sale),
          () => sale && trade.takeBack(sale),
          () => sale && trade.request(sale),
          () => sale && trade.scan(sale),
        ]
        vi.setSystemTime(Date.now() + 1000)
        await pick(actions)()
        trade.check()
      }
      await trade.end()
    } catch (cause) {
      throw new Error([`Trade ${number}`, ...trade.log, cause].join('\n'), { cause })
    }
  }
})
