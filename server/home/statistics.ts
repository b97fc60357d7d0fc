import dayjs from 'dayjs'
import type { HomeStatistics, StatisticsModule } from '../../src/records/report'
import { FomatFloat } from '../../src/utils/QLib/numbers'
import type { MemberContext } from '../handlers'
import { balances } from '../money/accounts'
import { cents } from '../money/settlements'
import { total } from '../stock'
import { inventory, lowMaterials, oldStock, worthOf } from '../stock/report'
import { isVisibleTo } from '../storedRecords'
import { debts, madeGoods, plannedGoods, sales, soldGoods } from './figures'

type Sums = [name: string, total: number][]

/** Sums up rows by name, in order of first appearance. */
function totals<Row>(some: Row[], name: (row: Row) => string, count: (row: Row) => number): Sums {
  const sums = new Map<string, number>()
  for (const row of some) sums.set(name(row), (sums.get(name(row)) ?? 0) + count(row))
  return [...sums].map(([name, sum]) => [name, FomatFloat(sum)])
}

const top = (sums: Sums) =>
  sums
    .filter(([, sum]) => sum > 0)
    .sort(([, one], [, other]) => other - one)
    .slice(0, 6)

/** Converts sums to records with the given field names. */
const rows = <Name extends string, Sum extends string>(sums: Sums, name: Name, sum: Sum) =>
  sums.map(([text, value]) => ({ [name]: text, [sum]: value })) as (Record<Name, string> &
    Record<Sum, number>)[]

/** Returns the rows of this month and the five before it, oldest first. */
const ofSixMonths = <Row extends { date: string }>(some: Row[]) => {
  const first = dayjs().subtract(5, 'month').format('YYYY-MM')
  return some
    .filter(({ date }) => date >= first)
    .sort((one, other) => one.date.localeCompare(other.date))
}

const month = ({ date }: { date: string }) => date.slice(0, 7)
const product = ({ product }: { product: string }) => product
const customer = ({ customer }: { customer: string }) => customer
const name = ({ name }: { name: string }) => name
const weight = ({ weight }: { weight: number }) => weight
const amount = ({ amount }: { amount: number }) => amount

type Module = (context: MemberContext) => Partial<HomeStatistics>

const debtTop = (context: MemberContext, kind: 'sale' | 'purchase') =>
  top(totals(debts(context, kind), name, amount))

const modules: Record<StatisticsModule, Module> = {
  AssetInfo(context) {
    const owed = (kind: 'sale' | 'purchase') => total(debts(context, kind).map(amount))
    const accounts = balances(context.world).filter(isVisibleTo(context))
    const assets = {
      AccountAmount: total(accounts.map(({ AccountBalance }) => AccountBalance)),
      StorageValue: cents(worthOf(context, 'StorageItem')),
      ProductValue: cents(worthOf(context, 'ProductItem')),
      CustomerDebt: owed('sale'),
    }
    const TotalAmount = total(Object.values(assets))
    return { AssetInfo: { ...assets, TotalAmount, SupplierDebt: owed('purchase') } }
  },
  CustomerDebtTop: (context) => ({
    CustomerDebtTop: rows(debtTop(context, 'sale'), 'Customer', 'DebtAmount'),
  }),
  SupplierDebtTop: (context) => ({
    SupplierDebtTop: rows(debtTop(context, 'purchase'), 'Supplier', 'DebtAmount'),
  }),
  InventoryTop: (context) => ({
    StorageItemInventoryTop: rows(top(inventory(context, 'StorageItem')), 'Name', 'Value'),
    ProductItemInventoryTop: rows(top(inventory(context, 'ProductItem')), 'Name', 'Value'),
  }),
  StorageItemAlarmTop: (context) => ({ StorageItemAlarmTop: lowMaterials(context) }),
  ProductItemAlarmTop: (context) => ({
    ProductItemAlarmTop: oldStock(context, 'ProductItem', 'expiring'),
  }),
  Month6Weight(context) {
    const planned = new Map(totals(ofSixMonths(plannedGoods(context)), month, weight))
    const made = totals(ofSixMonths(madeGoods(context)), month, weight)
    return {
      Month6Weight: rows(made, 'Date', 'PlanRealOutPut').map((row) => ({
        ...row,
        PlanWeight: planned.get(row.Date) ?? 0,
      })),
    }
  },
  Month6ProductWeight(context) {
    const made = ofSixMonths(madeGoods(context))
    return {
      Month6ProductWeight: rows(
        top(totals(made, product, weight)),
        'ProductName',
        'PlanRealOutPut',
      ),
      Month6ProductTotalWeight: FomatFloat(total(made.map(weight))),
    }
  },
  Month6ProductSale: (context) => ({
    Month6ProductSale: rows(totals(ofSixMonths(sales(context)), month, amount), 'Date', 'Amount'),
    Month6ProductSaleWeight: rows(
      totals(ofSixMonths(soldGoods(context)), month, weight),
      'Date',
      'SaleCount',
    ),
  }),
  Month6CustomerTop: (context) => ({
    SalerAmountTop: rows(
      top(totals(ofSixMonths(sales(context)), customer, amount)),
      'Saler',
      'Value',
    ),
    SaleProductWeightTop: rows(
      top(totals(ofSixMonths(soldGoods(context)), product, weight)),
      'ProductName',
      'SaleCount',
    ),
  }),
}

export const statistics = (
  names: StatisticsModule[],
  context: MemberContext,
): Partial<HomeStatistics> => Object.assign({}, ...names.map((name) => modules[name](context)))
