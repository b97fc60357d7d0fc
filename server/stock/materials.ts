import dayjs from 'dayjs'
import type { StoragePurchaseItem } from '../../src/records/materialStock'
import type { StorageItem, StoredItem } from '../../src/records/supply'
import { materials } from '../company/materials'
import { warehouseName } from '../company/places'
import { suppliers } from '../company/suppliers'
import type { Handlers } from '../handlers'
import { page } from '../paging'
import { unreturnedPurchaseCount } from '../purchases/purchaseReturns'
import { purchaseLine } from '../purchases/purchases'
import { ownOrganisation, visibleOrganisations } from '../storedRecords'
import type { World } from '../world'
import {
  groupBy,
  isInStock,
  logsOf,
  madeOrBought,
  newestFirst,
  type StockLine,
  type StockWhere,
  stockWhere,
  sums,
} from './index'
import { materialInfo, materialOf } from './items'
import { isUsable } from './usable'

/** Returns a material with its stock, in total or at a place. */
export function withStock(
  world: World,
  material: StorageItem,
  place: StockWhere = {},
  isCounted: (line: StockLine) => boolean = () => true,
): StoredItem {
  const lines = stockWhere(world, { ...place, ItemID: material.ItemID }).filter(isCounted)
  return { ...material, SurplusCount: sums(lines).SurplusCount, TotalCount: madeOrBought(lines) }
}

export function materialBatch(world: World, line: StockLine): StoragePurchaseItem {
  const bought = purchaseLine(world, line)
  return {
    ...materialInfo(world, line.ItemID),
    ID: line.ID,
    StorageID: line.ID,
    BillNo: line.BillNo,
    BillTime: line.BillTime,
    BatchNo: line.BatchNo,
    Status: dayjs(line.ExpireDate).isBefore(dayjs()) ? 0 : 1,
    PurchaseCount: line.PurchaseCount,
    SurplusCount: line.SurplusCount,
    SingleAmount: line.SingleAmount,
    ExpireMon: bought?.ExpireMon ?? materialOf(world, line.ItemID).ItemExpireMon,
    ProductionDate: line.ProductionDate,
    ExpireDate: line.ExpireDate,
    OriginPlace: bought?.OriginPlace ?? '',
    SupplierName: suppliers(world).find(({ ID }) => ID === line.SupplierID)?.SupplierName ?? '',
    WarehouseID: line.WarehouseID,
    WarehouseName: warehouseName(world, line.WarehouseID),
    StoreID: line.StoreID,
    ReportImgs: bought?.ReportImgs ?? '',
    Remark: line.Remark,
    AcceptanceStatus: bought?.AcceptanceStatus ?? 0,
    Acceptancer: bought?.Acceptancer ?? '',
    AcceptanceTime: bought?.AcceptanceTime ?? '',
    AcceptanceRemark: bought?.AcceptanceRemark ?? '',
  }
}

/** Returns the materials that match a query, each with its stock. */
function stored(
  world: World,
  query: { ItemType?: string; Status?: 0 | -1; IsPicking?: 1 | '1' } & StockWhere,
  isListed: (item: StoredItem) => boolean = () => true,
) {
  const { ItemType, Status, StoreID, WarehouseID, IsPicking } = query
  const isCounted = Number(IsPicking) ? isUsable(world) : undefined
  return materials(world)
    .filter((item) => !ItemType || item.ItemType === ItemType)
    .filter((item) => Status === undefined || item.Status === Status)
    .map((item) => withStock(world, item, { StoreID, WarehouseID }, isCounted))
    .filter(isListed)
}

const searched: (keyof StorageItem)[] = ['ItemName', 'ItemBrand', 'ItemType', 'ItemCode']

/** Removes the organisation from a query, as it limits the stock but not the list of materials. */
const anywhere = { StoreID: undefined }

/** Returns the stock lines created by purchases, newest first, without those created by transfers. */
const bought = (world: World, { ItemID }: { ItemID?: string }) =>
  newestFirst(stockWhere(world, { ItemSource: 'StorageItem', ItemID })).filter(
    (line) => purchaseLine(world, line)?.StorageID === line.ID,
  )

/** Returns how much of a purchase its organisation still has, in all warehouses. */
const leftOf = (world: World, { BillNo, ItemID, StoreID }: StockLine) =>
  sums(stockWhere(world, { ItemID, StoreID }).filter((line) => line.BillNo === BillNo)).SurplusCount

export const materialStock: Handlers = {
  '/api/Storage/StoragePurchaseItemAcceptanceLog': (query, { world }) => {
    const logs = bought(world, query)
      .flatMap((line) => {
        const batch = materialBatch(world, line)
        const earlier = purchaseLine(world, line)?.earlier ?? []
        return [batch, ...earlier.map((verdict) => ({ ...batch, ...verdict }))]
      })
      .filter(({ AcceptanceStatus }) => AcceptanceStatus !== 0)
      .map(({ AcceptanceStatus, Acceptancer, AcceptanceRemark, BillNo, ...batch }) => ({
        ...batch,
        Desc: AcceptanceStatus === 1 ? '验收通过' : '验收未通过',
        Loger: Acceptancer,
        CorrelationBillNo: BillNo,
        Suppliers: batch.SupplierName && JSON.stringify([{ SupplierName: batch.SupplierName }]),
        StoreRemark: AcceptanceRemark,
      }))
    return page(logs, query, ['ItemName', 'BatchNo'], 'BillTime')
  },
  '/api/Storage/StorageItemsCount': (query, context) => {
    const { world } = context
    const { WarehouseID, IsPicking } = query
    // Materials can't be picked from the stock of another organisation.
    const StoreID = query.StoreID || (IsPicking && ownOrganisation(context))
    const isListed = ({ ItemID }: StoredItem) =>
      !WarehouseID || stockWhere(world, { ItemID, WarehouseID }).length > 0
    return page(stored(world, { ...query, StoreID }, isListed), { ...query, ...anywhere }, searched)
  },
  '/api/Storage/StorageWarehouseItems': (query, { world }) =>
    page(stored(world, query), { ...query, ...anywhere }, searched),
  '/api/storage/StorageSingleItemCount': ({ ItemID, StoreID, WarehouseID }, context) => {
    const { world } = context
    const place = { ItemID, StoreID: StoreID || visibleOrganisations(context), WarehouseID }
    return stockWhere(world, place).length
      ? withStock(world, materialOf(world, ItemID), place)
      : null
  },
  '/api/storage/ModifyStorageItemAlarmCount': ({ ItemID, AlarmCount }, { world }) => {
    materialOf(world, ItemID).AlarmCount = AlarmCount
    return null
  },
  '/api/storage/StoragePurchaseItemByItemID': (query, { world }) =>
    stockWhere(world, query)
      .filter((line) => !query.HaveSurplus || isInStock(line))
      .filter((line) => !Number(query.IsPicking) || isUsable(world)(line))
      .map((line) => materialBatch(world, line)),
  '/api/Bill/StoragePurchaseItems': (query, { world }) => {
    const lines = bought(world, query)
      .filter(({ BillNo }) => !query.BillNo || BillNo === query.BillNo)
      .map((line) => ({
        ...materialBatch(world, line),
        PurchaseCount: purchaseLine(world, line)?.PurchaseCount ?? 0,
        SurplusCount: leftOf(world, line),
      }))
      // Nobody has to inspect goods that were sent back. The lists of a purchase or material still contain them.
      .filter(
        (row) =>
          query.BillNo ||
          query.ItemID ||
          row.AcceptanceStatus !== 0 ||
          unreturnedPurchaseCount(world, row, row) > 0,
      )
    return page(lines, query, ['ItemName', 'BatchNo', 'BillNo', 'SupplierName'], 'BillTime')
  },
  '/api/Storage/QueryBatchStorageItems': (query, { world }) => {
    const lines = stockWhere(world, { ItemID: query.ItemID, StoreID: query.StoreID })
    const batches = groupBy(newestFirst(lines), ({ BatchNo }) => BatchNo).map((same) => ({
      ...materialInfo(world, query.ItemID),
      ...sums(same),
      PurchaseCount: madeOrBought(same),
      BatchNo: same[0].BatchNo,
    }))
    return page(batches, query, ['BatchNo'])
  },
  '/api/Storage/QueryWarehouseStorageItems': (query, { world }) => {
    const lines = stockWhere(world, { ItemID: query.ItemID, StoreID: query.StoreID })
    const places = groupBy(lines, ({ WarehouseID }) => WarehouseID).map((same) => ({
      ...materialInfo(world, query.ItemID),
      ...sums(same),
      WarehouseID: same[0].WarehouseID,
      WarehouseName: warehouseName(world, same[0].WarehouseID),
    }))
    return page(places, query, ['WarehouseName'])
  },
  '/api/Storage/StorageItemLogs': (query, { world }) => {
    const lines = stockWhere(world, { ItemSource: 'StorageItem', ItemID: query.ItemID }).filter(
      ({ ID }) => !query.StorageID || ID === Number(query.StorageID),
    )
    const isWanted = ({ log, line }: ReturnType<typeof logsOf>[number]) =>
      (!query.ItemType || materialOf(world, line.ItemID).ItemType === query.ItemType) &&
      // Transfers don't count as use.
      (!query.LogType || (log.CountChange < 0 && !/^(调拨|线边仓)/.test(log.Desc)))
    const found = logsOf(world, lines).filter(isWanted)
    const logs = found.map(({ log, line }) => ({
      ...materialInfo(world, line.ItemID),
      ID: log.ID,
      StorageID: log.StorageID,
      Type: log.CountChange > 0 ? '增加' : '减少',
      CountChange: log.CountChange,
      Loger: log.Loger,
      LogTime: log.LogTime,
      Desc: log.Desc,
      CorrelationBillNo: log.BillNo,
      WarehouseName: warehouseName(world, line.WarehouseID),
      StoreID: line.StoreID,
      StoreRemark: log.Remark ?? '',
    }))
    return page(logs, query, ['ItemName', 'Desc', 'CorrelationBillNo', 'Loger'], 'LogTime')
  },
}
