/*
 * Computes the figures of the home page from the orders and the current state of the world. The
 * caller names the modules it wants; each one groups or sums the orders, or asks the stock and
 * money reports, and returns its own part of the answer. The small functions on `Order` serve as
 * the keys to group by and the values to add up.
 */
import type { HomeStatistics, StatisticsModule } from '../src/records/report'
import { chance, type Order, total, totals } from './company/trade'
import { balances } from './money'
import { inventory, lowMaterials, oldStock, worthOf } from './stock/report'
import type { World } from './world'

type Sums = ReturnType<typeof totals>

/**
 * Drops sums of zero or less, so a customer without debt isn't listed, and keeps at most six. As
 * `filter` makes a new array, sorting doesn't reorder the caller's sums.
 */
const top = (sums: Sums) =>
  sums
    .filter(([, sum]) => sum > 0)
    .sort(([, one], [, other]) => other - one)
    .slice(0, 6)

/** Sums as records with these fields. */
const rows = <Name extends string, Sum extends string>(sums: Sums, name: Name, sum: Sum) =>
  sums.map(([text, value]) => ({ [name]: text, [sum]: value })) as (Record<Name, string> &
    Record<Sum, number>)[]

const month = ({ date }: Order) => date.slice(0, 7)
const customer = ({ customer }: Order) => customer
const supplier = ({ supplier }: Order) => supplier
const product = ({ product }: Order) => product.Name

const made = ({ made }: Order) => made
const sold = ({ sold }: Order) => sold
const amount = ({ amount }: Order) => amount
/**
 * An order of 100 of which 30 were received leaves a debt of 70.
 */
const customerDebt = ({ amount, received }: Order) => amount - received
const supplierDebt = ({ cost, paid }: Order) => cost - paid

type Module = (all: Order[], world: World) => Partial<HomeStatistics>

const modules: Record<StatisticsModule, Module> = {
  AssetInfo(all, world) {
    const assets = {
      AccountAmount: balances(world).reduce((sum, account) => sum + account.AccountBalance, 0),
      StorageValue: worthOf(world, 'StorageItem'),
      ProductValue: worthOf(world, 'ProductItem'),
      CustomerDebt: total(all, customerDebt),
    }
    // Added up before the debt to suppliers joins the result, so that debt is shown beside the
    // total and isn't subtracted from it.
    const TotalAmount = Object.values(assets).reduce((sum, value) => sum + value)
    return { AssetInfo: { ...assets, TotalAmount, SupplierDebt: total(all, supplierDebt) } }
  },
  CustomerDebtTop: (all) => ({
    CustomerDebtTop: rows(top(totals(all, customer, customerDebt)), 'Customer', 'DebtAmount'),
  }),
  SupplierDebtTop: (all) => ({
    SupplierDebtTop: rows(top(totals(all, supplier, supplierDebt)), 'Supplier', 'DebtAmount'),
  }),
  InventoryTop: (_, world) => ({
    StorageItemInventoryTop: rows(top(inventory(world, 'StorageItem')), 'Name', 'Value'),
    ProductItemInventoryTop: rows(top(inventory(world, 'ProductItem')), 'Name', 'Value'),
  }),
  StorageItemAlarmTop: (_, world) => ({ StorageItemAlarmTop: lowMaterials(world) }),
  ProductItemAlarmTop: (_, world) => ({
    ProductItemAlarmTop: oldStock(world, 'ProductItem', 'expiring'),
  }),
  // The plan is derived from the real output: with a chance of 0.5 the factor is 0.95 + 0.1 =
  // 1.05, so an output of 1000 gets a plan of 1050.
  Month6Weight: (all) => ({
    Month6Weight: rows(totals(all, month, made), 'Date', 'PlanRealOutPut').map((row, index) => ({
      ...row,
      PlanWeight: Math.round(row.PlanRealOutPut * (0.95 + chance(index) / 5)),
    })),
  }),
  // The total covers all products, including those that don't make it into the list.
  Month6ProductWeight: (all) => ({
    Month6ProductWeight: rows(top(totals(all, product, made)), 'ProductName', 'PlanRealOutPut'),
    Month6ProductTotalWeight: total(all, made),
  }),
  // Months don't go through `top`, which would order them by value and drop those without sales.
  Month6ProductSale: (all) => ({
    Month6ProductSale: rows(totals(all, month, amount), 'Date', 'Amount'),
    Month6ProductSaleWeight: rows(totals(all, month, sold), 'Date', 'SaleCount'),
  }),
  Month6CustomerTop: (all) => ({
    SalerAmountTop: rows(top(totals(all, customer, amount)), 'Saler', 'Value'),
    SaleProductWeightTop: rows(top(totals(all, product, sold)), 'ProductName', 'SaleCount'),
  }),
}

/**
 * The modules return different fields, so merging them loses nothing, whatever the order of the
 * names.
 */
export const statistics = (
  names: StatisticsModule[],
  all: Order[],
  world: World,
): Partial<HomeStatistics> => Object.assign({}, ...names.map((name) => modules[name](all, world)))
