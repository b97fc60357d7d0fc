import dayjs from 'dayjs'
import type { Request } from '../../src/records'
import type { PageQuery } from '../../src/records/operations'
import type {
  OfferedPackage,
  ProductStockWhere,
  ProductStorage,
  ProductStorageGroup,
} from '../../src/records/productStock'
import { $c } from '../../src/utils/amounts/exact'
import { warehouseName } from '../company/places'
import { productPackages, products, unitsIn } from '../company/products'
import type { Handlers } from '../handlers'
import { page } from '../paging'
import { hasFailed } from '../produce/detections'
import { isCalledBack } from '../recalls/recalls'
import { isLocked } from '../scans/ledger'
import type { World } from '../world'
import {
  groupBy,
  isInStock,
  logsOf,
  madeOrBought,
  newestFirst,
  type StockLine,
  stockWhere,
  sums,
} from './index'
import { inPackages, packageInfo, usualPrice } from './items'

const DAYS_TO_EXPIRY = 30

function totals(world: World, lines: StockLine[]) {
  const [{ ItemID }] = lines
  const { PurchaseCount, SurplusCount, MinExpireDate } = sums(lines)
  return {
    ...packageInfo(world, ItemID),
    PurchaseCount: inPackages(world, ItemID, PurchaseCount),
    SurplusCount: inPackages(world, ItemID, SurplusCount),
    MinExpireDate,
  }
}

function group(world: World, ProductPackageID: string, lines: StockLine[]): ProductStorageGroup {
  const item = packageInfo(world, ProductPackageID)
  const { SurplusCount } = sums(lines)
  return {
    ...item,
    WeightUnit: item.LiteWeightUnit,
    SurplusCount: inPackages(world, ProductPackageID, SurplusCount),
    Price: usualPrice(world, ProductPackageID),
  }
}

/** Returns a test for stock to list. Leaves out locked stock if the query is for a sale. */
const isOffered =
  (world: World, { IsSale }: ProductStockWhere) =>
  ({ ID: StorageID }: StockLine) =>
    !IsSale || !isLocked(world, { StorageID })

/** Returns the packages that match a query, each with its total stock. */
function groupsWhere(world: World, where: ProductStockWhere & Pick<Partial<PageQuery>, 'StoreID'>) {
  const { WarehouseID, StoreID, ItemType, HaveSurplus, IsSale } = where
  const lines = stockWhere(world, { ItemSource: 'ProductItem', WarehouseID, StoreID }).filter(
    isOffered(world, where),
  )
  const found = productPackages(world).flatMap((size): OfferedPackage | [] => {
    const { ProductPackageID, ProductID, Weight: LiteWeight } = size
    const own = lines.filter(({ ItemID }) => ItemID === ProductPackageID)
    const isListed = HaveSurplus ? own.some(isInStock) : IsSale || own.length
    const product = products(world).find((other) => other.ProductID === ProductID)
    if (!isListed || !product) return []
    const { ProductNum } = product
    return { ...group(world, ProductPackageID, own), ProductNum, LiteWeight }
  })
  return found.filter(({ Type }) => !ItemType || Type === ItemType)
}

const searched: (keyof ProductStorageGroup)[] = ['Name', 'Brand', 'Type']

export function goodsBatch(world: World, line: StockLine): ProductStorage {
  const size = unitsIn(world, line.ItemID)
  return {
    ...packageInfo(world, line.ItemID),
    StorageID: line.ID,
    ProduceBatchNo: line.BatchNo,
    PurchaseCount: inPackages(world, line.ItemID, line.PurchaseCount),
    SurplusCount: inPackages(world, line.ItemID, line.SurplusCount),
    ProductionDate: line.ProductionDate,
    ExpireDate: line.ExpireDate,
    Warehouse: warehouseName(world, line.WarehouseID),
    StoreID: line.StoreID,
    ReallyCost: $c(line.SingleAmount).multiply(size).value,
  }
}

/** Returns the batches of a package that match a query. */
export const batchesWhere = (
  world: World,
  query: Request<'/api/product/QueryProductStorageByProduceID'>,
) => {
  const { ProductPackageID: ItemID, WarehouseID, StoreID, HaveSurplus } = query
  return stockWhere(world, { ItemID, WarehouseID, StoreID })
    .filter((line) => !HaveSurplus || isInStock(line))
    .filter(isOffered(world, query))
    .map((line) => goodsBatch(world, line))
}

function linesOf(world: World, ProductID: string, StoreID?: number | string | null) {
  const own = new Set(
    productPackages(world)
      .filter((size) => size.ProductID === ProductID)
      .map(({ ProductPackageID }) => ProductPackageID),
  )
  return stockWhere(world, { StoreID }).filter(({ ItemID }) => own.has(ItemID))
}

function batchStatus(world: World, { BillNo, ExpireDate }: StockLine) {
  if (isCalledBack(world, BillNo)) return -1
  const days = dayjs(ExpireDate).diff(dayjs(), 'day', true)
  if (days < 0) return 0
  if (hasFailed(world, BillNo)) return '不合格'
  return days < DAYS_TO_EXPIRY ? 2 : 1
}

export const productStock: Handlers = {
  '/api/Product/ProductTypes': (_, { world }) => [
    ...new Set(products(world).map(({ Type }) => Type)),
  ],
  '/api/Product/QueryProductStoragesGroupByPackage': (query, { world }) =>
    page(groupsWhere(world, query), { PageSize: 10, ...query }, searched),
  '/api/Product/QueryProductStoragesGroupByProductPackageID': (query, { world }) =>
    page(groupsWhere(world, query), { PageSize: 10, ...query }, searched),
  '/api/Product/QuerySingleProductStorageGroupByProductID': (query, { world }) => {
    const { ProductPackageID: ItemID, WarehouseID } = query
    const lines = stockWhere(world, { ItemID, WarehouseID })
    return lines.length ? group(world, ItemID, lines) : null
  },
  '/api/product/QueryProductStorageByProduceID': (query, { world }) => batchesWhere(world, query),
  '/api/Product/QueryBatchProductStorageItems': (query, { world }) => {
    const lines = linesOf(world, query.ProductID, query.StoreID)
    const batches = groupBy(newestFirst(lines), ({ ItemID, BillNo }) => `${ItemID} ${BillNo}`).map(
      (same) => ({
        ...totals(world, same),
        PurchaseCount: inPackages(world, same[0].ItemID, madeOrBought(same)),
        ProduceBatchNo: same[0].BatchNo,
        Status: batchStatus(world, same[0]),
      }),
    )
    return page(batches, query, ['ProduceBatchNo'])
  },
  '/api/Product/QueryWarehouseProductStorageItems': (query, { world }) => {
    const lines = linesOf(world, query.ProductID, query.StoreID)
    const places = groupBy(lines, ({ ItemID, WarehouseID }) => `${ItemID} ${WarehouseID}`)
    const found = places.map((same) => ({
      ...totals(world, same),
      WarehouseID: same[0].WarehouseID,
      Warehouse: warehouseName(world, same[0].WarehouseID),
    }))
    return page(found, query, ['Warehouse'])
  },
  '/api/Product/QueryProductItemLogs': (query, { world }) => {
    const { ProductID, ProductStorageID } = query
    const lines = (
      ProductID ? linesOf(world, ProductID) : stockWhere(world, { ItemSource: 'ProductItem' })
    ).filter(({ ID }) => !ProductStorageID || ID === Number(ProductStorageID))
    const logs = logsOf(world, lines).map(({ log, line }) => {
      const { Type: ProductType, ...item } = packageInfo(world, line.ItemID)
      return {
        ...item,
        ID: log.ID,
        StorageID: log.StorageID,
        Type: log.CountChange > 0 ? '增加' : '减少',
        ProductType,
        CountChange: inPackages(world, line.ItemID, log.CountChange),
        Loger: log.Loger,
        Desc: log.Desc,
        CorrelationBillNo: log.BillNo,
        LogTime: log.LogTime,
        StoreID: line.StoreID,
        WarehouseName: warehouseName(world, line.WarehouseID),
      }
    })
    return page(logs, query, ['Name', 'Desc', 'CorrelationBillNo', 'Loger'], 'LogTime')
  },
}
