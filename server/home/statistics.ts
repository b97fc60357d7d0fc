import dayjs from 'dayjs'
import type { HomeStatistics, StatisticsModule } from '../../src/records/report'
import { FomatFloat } from '../../src/utils/QLib/numbers'
import { chance } from '../company/trade'
import { balances } from '../money/accounts'
import { owed } from '../money/settlements'
import { inventory, lowMaterials, oldStock, worthOf } from '../stock/report'
import type { World } from '../world'
import { debts, madeGoods, soldGoods } from './figures'

type Sums = [name: string, total: number][]

/** Totals by name, in the order of the names' first rows. */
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

/** Sums as records with these fields. */
const rows = <Name extends string, Sum extends string>(sums: Sums, name: Name, sum: Sum) =>
  sums.map(([text, value]) => ({ [name]: text, [sum]: value })) as (Record<Name, string> &
    Record<Sum, number>)[]

/** What has happened in this month and the five before it, the oldest first. */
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

type Module = (world: World) => Partial<HomeStatistics>

const modules: Record<StatisticsModule, Module> = {
  AssetInfo(world) {
    const assets = {
      AccountAmount: balances(world).reduce((sum, account) => sum + account.AccountBalance, 0),
      StorageValue: worthOf(world, 'StorageItem'),
      ProductValue: worthOf(world, 'ProductItem'),
      CustomerDebt: owed(world, 'sale'),
    }
    const TotalAmount = Object.values(assets).reduce((sum, value) => sum + value)
    return { AssetInfo: { ...assets, TotalAmount, SupplierDebt: owed(world, 'purchase') } }
  },
  CustomerDebtTop: (world) => ({
    CustomerDebtTop: rows(
      top(totals(debts(world, 'sale'), name, amount)),
      'Customer',
      'DebtAmount',
    ),
  }),
  SupplierDebtTop: (world) => ({
    SupplierDebtTop: rows(
      top(totals(debts(world, 'purchase'), name, amount)),
      'Supplier',
      'DebtAmount',
    ),
  }),
  InventoryTop: (world) => ({
    StorageItemInventoryTop: rows(top(inventory(world, 'StorageItem')), 'Name', 'Value'),
    ProductItemInventoryTop: rows(top(inventory(world, 'ProductItem')), 'Name', 'Value'),
  }),
  StorageItemAlarmTop: (world) => ({ StorageItemAlarmTop: lowMaterials(world) }),
  ProductItemAlarmTop: (world) => ({
    ProductItemAlarmTop: oldStock(world, 'ProductItem', 'expiring'),
  }),
  Month6Weight: (world) => ({
    Month6Weight: rows(
      totals(ofSixMonths(madeGoods(world)), month, weight),
      'Date',
      'PlanRealOutPut',
    ).map((row, index) => ({
      ...row,
      PlanWeight: Math.round(row.PlanRealOutPut * (0.95 + chance(index) / 5)),
    })),
  }),
  Month6ProductWeight(world) {
    const made = ofSixMonths(madeGoods(world))
    return {
      Month6ProductWeight: rows(
        top(totals(made, product, weight)),
        'ProductName',
        'PlanRealOutPut',
      ),
      Month6ProductTotalWeight: FomatFloat(made.reduce((sum, row) => sum + row.weight, 0)),
    }
  },
  Month6ProductSale(world) {
    const sold = ofSixMonths(soldGoods(world))
    return {
      Month6ProductSale: rows(totals(sold, month, amount), 'Date', 'Amount'),
      Month6ProductSaleWeight: rows(totals(sold, month, weight), 'Date', 'SaleCount'),
    }
  },
  Month6CustomerTop(world) {
    const sold = ofSixMonths(soldGoods(world))
    return {
      SalerAmountTop: rows(top(totals(sold, customer, amount)), 'Saler', 'Value'),
      SaleProductWeightTop: rows(top(totals(sold, product, weight)), 'ProductName', 'SaleCount'),
    }
  },
}

export const statistics = (names: StatisticsModule[], world: World): Partial<HomeStatistics> =>
  Object.assign({}, ...names.map((name) => modules[name](world)))
