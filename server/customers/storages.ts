import type {
  Customer,
  CustomerStorage,
  CustomerStorageLog,
  HeldStorage,
  StorageLogCount,
} from '../../src/records/customer'
import { now } from '../clock'
import { customerOf, dealersAbove, listedCustomers } from '../company/customers'
import { type Handlers, Refusal } from '../handlers'
import { isWanted, page } from '../paging'
import { unreturnedCount } from '../sales/returnedGoods'
import type { SaleBill, SaleLine } from '../sales/saleBill'
import { saleBills, statusOf } from '../sales/saleBills'
import { groupBy, total } from '../stock'
import { inPackages, packageInfo } from '../stock/items'
import { type World, worldState } from '../world'

/** Goods of a bill that reached a dealer, or passed through to one below. Counts are in smallest units. */
interface Delivery {
  bill: SaleBill
  line: SaleLine
  dealer: Customer
  /** The neighbouring dealers on the way of the goods. */
  above?: Customer
  below?: Customer
  came: number
  left: number
}

/** Returns a delivery for each dealer on the way, as goods pass through all dealers above the buyer. */
const deliveries = (world: World): Delivery[] =>
  saleBills(world).flatMap((bill) => {
    if (bill.isOpen || !bill.SalerID) return []
    const holder = customerOf(world, bill.SalerID)
    const dealerChain = [...dealersAbove(world, holder).reverse(), holder]
    return bill.lines
      .filter(({ outItems }) => outItems.length)
      .flatMap((line) =>
        dealerChain.map((dealer, index) => ({
          bill,
          line,
          dealer,
          above: dealerChain[index - 1],
          below: dealerChain[index + 1],
          came: total(line.outItems.map(({ count }) => count)),
          left: dealer === holder ? total(line.outItems.map(unreturnedCount)) : 0,
        })),
      )
  })

interface Wanted {
  CustomerID?: unknown
  ProductPackageID?: string
}

const wantedBy =
  ({ CustomerID, ProductPackageID }: Wanted) =>
  ({ dealer, line }: Delivery) =>
    (!Number(CustomerID) || dealer.ID === Number(CustomerID)) &&
    (!ProductPackageID || line.ProductPackageID === ProductPackageID)

const storageID = ({ dealer, line }: Delivery) => `${dealer.ID}_${line.ProductPackageID}`

/** Counts taken at dealers, by storage id, newest first. */
const counted = worldState<Record<string, StorageLogCount[]>>('countedAtDealers', () => ({}))

/** Id of a dealer's stock that was never counted. Its `LogCount` is null, so the app offers no count. */
const uncounted = worldState('uncounted', (world) => {
  const [first] = deliveries(world).toReversed()
  return first && storageID(first)
})

/** Returns a row of a dealer's stock, which sums up deliveries of one package. */
function storage(world: World, same: Delivery[]): CustomerStorage {
  const [{ line, bill }] = same
  const id = storageID(same[0])
  const inAll = (count: (delivery: Delivery) => number) =>
    inPackages(world, line.ProductPackageID, total(same.map(count)))
  const StorageCount = inAll(({ came }) => came)
  const [last] = counted(world)[id] ?? []
  return {
    ...packageInfo(world, line.ProductPackageID),
    StorageID: id,
    StorageCount,
    SurplusCount: inAll(({ left }) => left),
    LogCount: id === uncounted(world) ? null : (last?.LogCount ?? StorageCount),
    BillNo: bill.BillNo,
    CreateTime: bill.BillTime,
  }
}

/** Returns all changes of dealers' stock, newest first. */
function changes(world: World, wanted: Wanted): CustomerStorageLog[] {
  const all = deliveries(world)
    .filter(wantedBy(wanted))
    .flatMap(({ bill, line, dealer, above, below, came }) => {
      const change = (
        LogType: string,
        units: number,
        [from, to]: [Customer | undefined, Customer | undefined],
        { BillNo, time } = { BillNo: bill.BillNo, time: bill.BillTime },
      ): CustomerStorageLog => ({
        ...packageInfo(world, line.ProductPackageID),
        CountChange: inPackages(world, line.ProductPackageID, units),
        Loger: dealer.SalerName,
        Dealer: from?.SalerName ?? '',
        Saler: to?.SalerName ?? '',
        LogType,
        LogDesc: `${from?.SalerName ?? '厂家'}发往${to?.SalerName ?? '厂家'}`,
        Desc: LogType,
        CorrelationBillNo: BillNo,
        LogTime: time,
      })
      const back = line.outItems.flatMap((out) => out.returns)
      return [
        ...back.flatMap((one) => [
          change('退货出库', -one.count, [dealer, above], one),
          ...(below ? [change('下级退货', one.count, [below, dealer], one)] : []),
        ]),
        ...(below ? [change('销售出库', -came, [dealer, below])] : []),
        change('采购入库', came, [above, dealer]),
      ]
    })
  return all.sort((one, other) => other.LogTime.localeCompare(one.LogTime))
}

const goodsText = ['Name', 'Brand', 'Type'] as const

/** Operations on dealers' stock, which follows from sales and returns. */
export const customerStorages: Handlers = {
  '/api/Customer/QueryCustomerStorages': (query, { world }) => {
    const own = deliveries(world).filter(wantedBy(query))
    const rows = query.ProductPackageID ? own.map((one) => [one]) : groupBy(own, storageID)
    return page(
      rows.map((same) => storage(world, same)),
      query,
      [...goodsText, 'BillNo'],
    )
  },
  '/api/Customer/QueryAllCustomerStorages': (query, { world }) => {
    const { DealerLevels, CustomerID, CreaterID, ProductID, BillSTime, BillETime } = query
    const listed = new Set(listedCustomers(world))
    const isAsked = ({ dealer, bill, line }: Delivery) =>
      listed.has(dealer) &&
      isWanted(dealer.DealerLevel, DealerLevels) &&
      (!CustomerID || dealer.ID === Number(CustomerID)) &&
      (!CreaterID || dealer.CreaterID === Number(CreaterID)) &&
      (!ProductID || packageInfo(world, line.ProductPackageID).ProductID === ProductID) &&
      (!BillSTime || bill.BillTime >= BillSTime) &&
      (!BillETime || bill.BillTime < BillETime)
    const rows = groupBy(deliveries(world).filter(isAsked), storageID).map(
      (same): HeldStorage => ({
        ...storage(world, same),
        ID: same[0].dealer.ID,
        SalerName: same[0].dealer.SalerName,
      }),
    )
    const { PageNum, PageSize, Keyword } = query
    return page(rows, { PageNum, PageSize, Keyword }, ['SalerName', ...goodsText])
  },
  '/api/Customer/QueryStorageLogCounts': (query, { world }) =>
    page(counted(world)[String(query.StorageID)] ?? [], query, ['Loger']),
  '/api/Customer/RecordStorageLogCount': ({ StorageID, LogCount }, { world, member }) => {
    const id = String(StorageID)
    if (!deliveries(world).some((one) => storageID(one) === id))
      throw new Refusal(-1, '库存记录不存在')
    if (!(Number(LogCount) >= 0)) throw new Refusal(-1, '登记数量不能小于0')
    counted(world)[id] = [
      {
        LogTime: now(),
        LogCount: Number(LogCount),
        Loger: member.StaffName,
        LogerType: '企业APP',
      },
      ...(counted(world)[id] ?? []),
    ]
  },
  '/api/Customer/QueryCustomerStorageOuts': (query, { world }) => {
    const sold = deliveries(world)
      .filter(wantedBy(query))
      .flatMap(({ bill, line, below, came }) => {
        if (!below) return []
        return {
          ...packageInfo(world, line.ProductPackageID),
          SaleCount: inPackages(world, line.ProductPackageID, came),
          BillNo: bill.BillNo,
          BillTime: bill.BillTime,
          Saler: below.SalerName,
          BillStatus: statusOf(world, bill),
        }
      })
    return page(sold, query, ['Saler', 'BillNo', 'Name'])
  },
  '/api/Customer/QueryCustomerStorageLogs': (query, { world }) =>
    page(changes(world, query), query, ['Name', 'LogType', 'CorrelationBillNo'], 'LogTime'),
  '/api/Customer/QueryAllCustomerStorageLogs': (query, { world }) =>
    page(changes(world, query), query, ['Name', 'Loger', 'CorrelationBillNo'], 'LogTime'),
}
