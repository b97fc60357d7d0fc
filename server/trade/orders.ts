import type { ProductDemandBill, ProductDemandItem } from '../../src/records/orders'
import { $c } from '../../src/utils/exact'
import { customerOf } from '../company/customers'
import { sizeOf } from '../company/products'
import { type Handlers, Refusal } from '../handlers'
import { page } from '../paging'
import { total } from '../stock'
import { packed } from '../stock/wares'
import { type World, worldState } from '../world'
import { openingOrders } from './opening'
import { saleBills } from './saleBills'
import { cents } from './settlements'

export interface OrderLine
  extends Pick<
    ProductDemandItem,
    | 'ID'
    | 'ProductPackageID'
    | 'DemandCount'
    | 'Price'
    | 'ProduceCount'
    | 'PackageRemark'
    | 'Remark'
  > {}

/** An order as it is kept; the rest follows from its lines, its customer and its sales. */
export interface Order extends Omit<ProductDemandBill, 'Saler' | 'TotalAmount' | 'Content'> {
  lines: OrderLine[]
}

/** The newest first. */
export const orders = worldState<Order[]>('orders', openingOrders)

export function findOrder(world: World, number: string): Order {
  const order = orders(world).find(({ BillNo }) => BillNo === number)
  if (!order) throw new Refusal(-1, '订货单不存在')
  return order
}

/** What sales have taken of a line, or open tasks are to take. */
const taken = (world: World, { ID }: OrderLine, which: 'sold' | 'sold or open') =>
  total(
    saleBills(world)
      .filter(({ isCancelled, isOpen }) => !isCancelled && (!isOpen || which !== 'sold'))
      .flatMap(({ lines }) => lines)
      .flatMap(({ DemandItemID, SaleCount }) => (DemandItemID === ID ? SaleCount : [])),
  )

/** What of a line still waits to be shipped. */
export const waiting = (world: World, line: OrderLine) =>
  Math.max(0, $c(line.DemandCount).subtract(taken(world, line, 'sold or open')).value)

/** An order waits until something is taken from it; only people close it. */
function statusOf(world: World, { Status, lines }: Order): Order['Status'] {
  const isTouched = lines.some((line) => taken(world, line, 'sold or open') > 0)
  return Status === 0 && isTouched ? 3 : Status
}

export const isShippable = (world: World, order: Order) =>
  [0, 1, 2, 3].includes(statusOf(world, order))

export function demandBill(world: World, order: Order): ProductDemandBill {
  const { lines, ...head } = order
  const texts = lines.map(({ ProductPackageID, DemandCount }) => {
    const { Name, PackageUnit } = packed(world, ProductPackageID)
    return `${Name} ${DemandCount}${PackageUnit}`
  })
  return {
    ...head,
    Status: statusOf(world, order),
    Saler: customerOf(world, order.SalerID).SalerName,
    TotalAmount: cents(
      total(lines.map(({ DemandCount, Price }) => $c(DemandCount).multiply(Price).value)),
    ),
    Content: texts.join('，'),
  }
}

/** A line with what has left of it or, for who wants to ship the rest, with what open tasks take, too. */
export function demandItem(
  world: World,
  line: OrderLine,
  which: 'sold' | 'sold or open',
): ProductDemandItem {
  const goods = packed(world, line.ProductPackageID)
  const { Weight } = sizeOf(world, line.ProductPackageID).size
  const SaleCount = taken(world, line, which)
  return { ...goods, ...line, WeightUnit: goods.LiteWeightUnit, Weight, SaleCount }
}

export const orderOperations: Handlers = {
  '/api/product/QueryProductDemandBills': (query, { world }) => {
    const states = query.Status ? String(query.Status).split(',') : undefined
    const found = orders(world)
      .map((order) => demandBill(world, order))
      .filter(({ Status }) => !states || states.includes(String(Status)))
    return page(found, query, ['BillNo', 'Saler', 'Content', 'Remark'], 'CreateTime')
  },
  '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo': ({ BillNo }, { world }) => {
    const order = findOrder(world, BillNo)
    return {
      BillInfo: demandBill(world, order),
      BillItems: order.lines
        .filter((line) => waiting(world, line) > 0)
        .map((line) => demandItem(world, line, 'sold or open')),
    }
  },
}
