/*
 * Answers queries about sold, returned and recalled goods. Sales and returns have no list of their
 * own here: `moved` reads them from the stock log, joins each entry with its stock line and
 * converts the quantity to packages. Recall plans are instead derived from the stock and kept as
 * world state. Each handler builds its rows, narrows them with `isOf` and passes the matches to
 * `page`.
 */
import type { ProductCallBackPlan } from '../../src/records/sales'
import { billNo, daysAgo } from '../clock'
import { saleValue } from '../company/trade'
import type { Handlers } from '../handlers'
import { page } from '../paging'
import { type World, worldState } from '../world'
import { isThere, logsOf, stockAt } from './index'
import { inPackages, packed } from './wares'

/** Goods that were sold or have come back, as the stock log tells, in the packages of their stock. */
const moved = (world: World, cause: '销售出库' | '退货入库') =>
  logsOf(world, stockAt(world, { ItemSource: 'ProductItem' }))
    .filter(({ log }) => log.Desc === cause)
    .map(({ log, line }) => ({
      line,
      log,
      shown: { ...packed(world, line.ItemID), ID: log.ID, StoreID: line.StoreID },
      count: Math.abs(inPackages(world, line.ItemID, log.CountChange)),
    }))

/** The first goods of which some were sold long ago and some are left. */
export const callBackPlans = worldState<ProductCallBackPlan[]>('callBackPlans', (world) =>
  stockAt(world, { ItemSource: 'ProductItem' })
    .filter((line) => isThere(line) && line.PurchaseCount > line.SurplusCount)
    .sort((one, other) => one.BillTime.localeCompare(other.BillTime))
    .slice(0, 1)
    .map((line) => {
      // Converts smallest units to packages. With 24 units to a package, 240 received and 48 left
      // give an output of 10, a surplus of 2 and 8 sold.
      const count = (units: number) => inPackages(world, line.ItemID, units)
      // `SaleCount` is whatever is missing from the batch, not a sum of sale entries. `ReallyCost`
      // multiplies by the unconverted quantity, unlike the counts above it.
      return {
        ...packed(world, line.ItemID),
        BillNo: billNo('CPZH', 1, 1),
        ProduceBatchNo: line.BatchNo,
        ProduceOutPut: count(line.PurchaseCount),
        SurplusCount: count(line.SurplusCount),
        SaleCount: count(line.PurchaseCount - line.SurplusCount),
        CallBackCount: 0,
        ReallyCost: line.SingleAmount * line.PurchaseCount,
        Publisher: '韩大海',
        ProductionDate: line.ProductionDate,
        ExpireDate: line.ExpireDate,
        RecordTime: daysAgo(1, '09:20:00'),
        Reason: '包装封口不严',
        StoreID: line.StoreID,
      }
    }),
)

export const salesRecords: Handlers = {
  '/api/Bill/SaleBillItems': (query, { world }) => {
    // The log supplies the bill and the quantity, but the amount is worked out from the type and
    // weight of the package.
    const found = moved(world, '销售出库').map(({ shown, log, count }) => ({
      ...shown,
      BillNo: log.BillNo,
      SaleCount: count,
      SingleAmount: saleValue(shown.Type, shown.PackageWeight, shown.LiteWeightUnit),
      Remark: log.Remark ?? '',
    }))
    // Filtering comes before paging, so that pages are cut from matching rows only.
    return page(found.filter(isOf(query)), query, ['Name', 'BillNo'])
  },
  '/api/bill/QueryProductStorageRevokeItems': (query, { world }) => {
    // A return is matched to a sale through the `BillNo` of their stock lines, not through the
    // bills in the log. If several sales match, the first in the list is named, and if none does,
    // the number stays empty.
    const sales = moved(world, '销售出库')
    const found = moved(world, '退货入库').map(({ shown, line, log, count }) => ({
      ...shown,
      BillNo: log.BillNo,
      SaleBillNo: sales.find((sale) => sale.line.BillNo === line.BillNo)?.log.BillNo ?? '',
      RevokeBillNo: log.BillNo,
      RevokeCount: count,
      RevokeRemark: log.Remark ?? '',
    }))
    // `BillNo` holds the number of the return here, so `isOf` doesn't find a row by the bill of
    // its sale.
    return page(found.filter(isOf(query)), query, ['Name', 'RevokeBillNo', 'SaleBillNo'])
  },
  '/api/Bill/QueryProductCallBackPlans': (query, { world }) =>
    page(callBackPlans(world).filter(isOf(query)), query, ['Name', 'BillNo']),
}

/**
 * A missing or empty criterion matches every row, and if both are given, both must match. The
 * handlers above can use this later constant because they read it only when a request comes in.
 */
const isOf =
  ({ BillNo, ProductID }: { BillNo?: string; ProductID?: string }) =>
  (row: { BillNo: string; ProductID: string }) =>
    (!BillNo || row.BillNo === BillNo) && (!ProductID || row.ProductID === ProductID)
