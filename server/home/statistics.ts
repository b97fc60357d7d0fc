import dayjs from 'dayjs'
import type { HomeStatistics, StatisticsModule } from '../../src/records/report'
import { FomatFloat } from '../../src/utils/QLib/numbers'
import type { Signed } from '../handlers'
import { isSeen } from '../kept'
import { balances } from '../money/accounts'
import { cents } from '../money/settlements'
import { total } from '../stock'
import { inventory, lowMaterials, oldStock, worthOf } from '../stock/report'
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

type Module = (visit: Signed) => Partial<HomeStatistics>

const debtTop = (visit: Signed, kind: 'sale' | 'purchase') =>
  top(totals(debts(visit, kind), name, amount))

const modules: Record<StatisticsModule, Module> = {
  AssetInfo(visit) {
    const owed = (kind: 'sale' | 'purchase') => total(debts(visit, kind).map(amount))
    const accounts = balances(visit.world).filter(isSeen(visit))
    const assets = {
      AccountAmount: total(accounts.map(({ AccountBalance }) => AccountBalance)),
      StorageValue: cents(worthOf(visit, 'StorageItem')),
      ProductValue: cents(worthOf(visit, 'ProductItem')),
      CustomerDebt: owed('sale'),
    }
    const TotalAmount = total(Object.values(assets))
    return { AssetInfo: { ...assets, TotalAmount, SupplierDebt: owed('purchase') } }
  },
  CustomerDebtTop: (visit) => ({
    CustomerDebtTop: rows(debtTop(visit, 'sale'), 'Customer', 'DebtAmount'),
  }),
  SupplierDebtTop: (visit) => ({
    SupplierDebtTop: rows(debtTop(visit, 'purchase'), 'Supplier', 'DebtAmount'),
  }),
  InventoryTop: (visit) => ({
    StorageItemInventoryTop: rows(top(inventory(visit, 'StorageItem')), 'Name', 'Value'),
    ProductItemInventoryTop: rows(top(inventory(visit, 'ProductItem')), 'Name', 'Value'),
  }),
  StorageItemAlarmTop: (visit) => ({ StorageItemAlarmTop: lowMaterials(visit) }),
  ProductItemAlarmTop: (visit) => ({
    ProductItemAlarmTop: oldStock(visit, 'ProductItem', 'expiring'),
  }),
  Month6Weight(visit) {
    const planned = new Map(totals(ofSixMonths(plannedGoods(visit)), month, weight))
    const made = totals(ofSixMonths(madeGoods(visit)), month, weight)
    return {
      Month6Weight: rows(made, 'Date', 'PlanRealOutPut').map((row) => ({
        ...row,
        PlanWeight: planned.get(row.Date) ?? 0,
      })),
    }
  },
  Month6ProductWeight(visit) {
    const made = ofSixMonths(madeGoods(visit))
    return {
      Month6ProductWeight: rows(
        top(totals(made, product, weight)),
        'ProductName',
        'PlanRealOutPut',
      ),
      Month6ProductTotalWeight: FomatFloat(total(made.map(weight))),
    }
  },
  Month6ProductSale: (visit) => ({
    Month6ProductSale: rows(totals(ofSixMonths(sales(visit)), month, amount), 'Date', 'Amount'),
    Month6ProductSaleWeight: rows(
      totals(ofSixMonths(soldGoods(visit)), month, weight),
      'Date',
      'SaleCount',
    ),
  }),
  Month6CustomerTop: (visit) => ({
    SalerAmountTop: rows(
      top(totals(ofSixMonths(sales(visit)), customer, amount)),
      'Saler',
      'Value',
    ),
    SaleProductWeightTop: rows(
      top(totals(ofSixMonths(soldGoods(visit)), product, weight)),
      'ProductName',
      'SaleCount',
    ),
  }),
}

export const statistics = (names: StatisticsModule[], visit: Signed): Partial<HomeStatistics> =>
  Object.assign({}, ...names.map((name) => modules[name](visit)))
