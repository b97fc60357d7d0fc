import type {
  OrderedItem,
  ProductDemandBill,
  ProductDemandItem,
  WaitingItem,
} from '../../src/records/orders'
import { $c, sumOf } from '../../src/utils/amounts/exact'
import { inUnits } from '../../src/utils/amounts/quantity'
import { customerOf } from '../company/customers'
import { plans } from '../company/plans'
import { measureIn, packageWithProduct } from '../company/products'
import { settings } from '../company/settings'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { cents } from '../money/settlements'
import { isWanted, page } from '../paging'
import { total } from '../stock'
import { batchesWhere } from '../stock/goods'
import { inPackages, packageInfo } from '../stock/items'
import { assertOwn } from '../storedRecords'
import { type World, worldState } from '../world'
import { openingOrders } from './opening'
import type { Order, OrderLine } from './order'
import { saleBills } from './saleBills'

/** Newest first. */
export const orders = worldState<Order[]>('orders', openingOrders)

export function findOrder(world: World, number: string): Order {
  const order = orders(world).find(({ BillNo }) => BillNo === number)
  if (!order) throw new Refusal(-1, '订货单不存在')
  return order
}

/** Returns how much of a line was sold or is reserved. Adds up smallest units, so that thirds are exact. */
function taken(world: World, { ID, ProductPackageID }: OrderLine, which: 'sold' | 'sold or open') {
  const measure = measureIn(world, ProductPackageID)
  const counts = saleBills(world)
    .filter(({ isCancelled, isOpen }) => !isCancelled && (!isOpen || which !== 'sold'))
    .flatMap(({ lines }) => lines.filter(({ DemandItemID }) => DemandItemID === ID))
    .map(({ SaleCount }) => inUnits(SaleCount, measure))
  return inPackages(world, ProductPackageID, total(counts))
}

/** Returns how much of a line still awaits shipment. */
export const leftToShip = (world: World, line: OrderLine) =>
  Math.max(0, $c(line.DemandCount).subtract(taken(world, line, 'sold or open')).value)

/** How states change once part of an order is sold or reserved. Only users close orders. */
const sold: Partial<Record<Order['Status'], Order['Status']>> = { [-1]: 3, 0: 3, 1: 2 }

export function statusOf(world: World, { Status, lines }: Order): Order['Status'] {
  const isTaken = lines.some((line) => taken(world, line, 'sold or open') > 0)
  return (isTaken && sold[Status]) || Status
}

/** Returns an order for a change. Throws if it isn't in one of `states`, as lists may be out of date. */
export function ownOrder(context: MemberContext, BillNo: string, states: Order['Status'][]): Order {
  const order = findOrder(context.world, BillNo)
  assertOwn(order.StoreID, context)
  if (!states.includes(statusOf(context.world, order)))
    throw new Refusal(-1, '订货单状态已变更，请刷新后再试')
  return order
}

/** Whether an order can be shipped. New ones can if orders needn't be audited or settled first. */
function isShippable(world: World, order: Order) {
  const { ProductOrderAudit, SaleSettlementOpportunity } = settings(world)
  const isAtOnce = ProductOrderAudit !== '1' && SaleSettlementOpportunity !== '1'
  const status = statusOf(world, order)
  return [0, 1, 2, 3].includes(status) || (status === -1 && isAtOnce)
}

/** Returns an order whose goods are to be sold. Throws if it can't be shipped. */
export function shippableOrder(context: MemberContext, number: string): Order {
  const order = findOrder(context.world, number)
  assertOwn(order.StoreID, context)
  if (!isShippable(context.world, order)) throw new Refusal(-1, `订货单 ${number} 当前不能发货`)
  return order
}

export const costOf = ({ lines }: Pick<Order, 'lines'>) =>
  cents(sumOf(lines.map(({ DemandCount, Price }) => $c(DemandCount).multiply(Price))))

export function demandBill(world: World, order: Order): ProductDemandBill {
  const { lines, plans, ...head } = order
  const texts = lines.map(({ ProductPackageID, DemandCount }) => {
    const { Name, PackageUnit } = packageInfo(world, ProductPackageID)
    return `${Name} ${DemandCount}${PackageUnit}`
  })
  return {
    ...head,
    Status: statusOf(world, order),
    Saler: customerOf(world, order.SalerID).SalerName,
    TotalAmount: costOf(order),
    Content: texts.join('，'),
  }
}

/** Returns a line with its sold quantity, which includes that of open tasks if `which` says so. */
function demandItem(
  world: World,
  line: OrderLine,
  which: 'sold' | 'sold or open',
): ProductDemandItem {
  const goods = packageInfo(world, line.ProductPackageID)
  const { Weight } = packageWithProduct(world, line.ProductPackageID).size
  const SaleCount = taken(world, line, which)
  return { ...goods, ...line, WeightUnit: goods.LiteWeightUnit, Weight, SaleCount }
}

/** Returns what is left to ship of a line, with the stock that it can be shipped from. */
function waitingItem(world: World, order: Order, line: OrderLine): WaitingItem {
  const { DemandCount, PackageRemark, ProduceCount, SaleCount, Price, ...item } = demandItem(
    world,
    line,
    'sold or open',
  )
  const isDivided = settings(world).EnableStoreOrg === '1'
  const StorgeItems = batchesWhere(world, {
    ProductPackageID: line.ProductPackageID,
    StoreID: isDivided ? order.StoreID : undefined,
    HaveSurplus: 1,
    IsSale: 1,
  })
  return {
    ...item,
    SourceDemandCount: DemandCount,
    SaledCount: SaleCount,
    DemandCount: leftToShip(world, line),
    SurplusCount: total(StorgeItems.map(({ SurplusCount }) => SurplusCount)),
    SingleAmount: Price,
    StorgeItems,
  }
}

export const itemsOf = (world: World, { lines }: Order) =>
  lines.map((line) => demandItem(world, line, 'sold'))

/** Returns the lines of an order with the fields of its head, for the list of all ordered items. */
function orderedItems(world: World, order: Order): OrderedItem[] {
  const { BillNo, Saler, Customer, CustomerAddress, CreateTime, DemandEndTime, StoreID } =
    demandBill(world, order)
  const about = { BillNo, Saler, Customer, CustomerAddress, CreateTime, DemandEndTime, StoreID }
  return itemsOf(world, order).map((item) => ({ ...item, ...about }))
}

export const orderOperations: Handlers = {
  '/api/Product/QueryProductDemandBillInfo': ({ BillNo }, { world }) =>
    demandBill(world, findOrder(world, BillNo)),
  '/api/product/QueryProductDemandItemsByBillNo': (query, { world }) =>
    page(itemsOf(world, findOrder(world, query.BillNo)), query, ['Name']),
  '/api/product/QueryProductDemandItems': (query, { world }) =>
    page(
      orders(world).flatMap((order) => orderedItems(world, order)),
      query,
      ['Name', 'BillNo', 'Saler', 'Customer'],
      'CreateTime',
    ),
  '/api/produce/QueryProducePlansByDemandBillNo': ({ BillNo }, { world }) => {
    const { plans: own } = findOrder(world, BillNo)
    return plans(world)
      .filter(({ ProducePlanID }) => own.includes(ProducePlanID))
      .map(({ ProductPackageID, PlanWeight, BatchNo, FactoryName }) => {
        const goods = packageInfo(world, ProductPackageID)
        const WeightUnit = goods.LiteWeightUnit
        return { ...goods, WeightUnit, ProduceCount: PlanWeight, BatchNo, FactoryName }
      })
  },
  '/api/product/QueryProductDemandBills': (query, { world }) => {
    const found = orders(world)
      .map((order) => demandBill(world, order))
      .filter(({ Status }) => isWanted(Status, query.Status))
    return page(found, query, ['BillNo', 'Saler', 'Content', 'Remark'], 'CreateTime')
  },
  '/api/product/QueryProductDemandAllItemsIncludeStorageByBillNo': ({ BillNo }, { world }) => {
    const order = findOrder(world, BillNo)
    return order.lines
      .filter((line) => leftToShip(world, line) > 0)
      .map((line) => waitingItem(world, order, line))
  },
  '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo': ({ BillNo }, { world }) => {
    const order = findOrder(world, BillNo)
    return {
      BillInfo: demandBill(world, order),
      BillItems: order.lines
        .filter((line) => leftToShip(world, line) > 0)
        .map((line) => demandItem(world, line, 'sold or open')),
    }
  },
}
