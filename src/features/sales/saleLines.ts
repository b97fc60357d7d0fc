import { goodsLine, sentPackage } from '@/features/bill/goods'
import { amountOf, type BillLine, chosenBatches, unitsOf } from '@/features/bill/lines'
import { askShares, type Batch, type Share } from '@/features/stock/allocation'
import { goodsBatches } from '@/features/stock/goods'
import type { ProductDemandItem, WaitingItem } from '@/records/orders'
import type { ProductStorageGroup, StoredPackage } from '@/records/productStock'
import type { NewSaleItem, NewTaskItem } from '@/records/sales'
import { $c } from '@/utils/amounts/exact'
import { priceText } from '@/utils/QLib/money'
import { GetSysConfigValues } from '@/utils/QLib/settings'
import { packageFacts } from './saleCards'

/** Goods to sell, from stock or from an order. */
export interface SoldGoods extends StoredPackage {
  WeightUnit: string
  /** The outer packing. */
  PackageRemark: string
  /** Id of the order's line; 0 without an order. */
  DemandItemID: number | string
  /** What is in stock, if known. */
  SurplusCount?: number
}

export type SaleLine = BillLine<SoldGoods>

export const lineFromStock = (row: ProductStorageGroup): SaleLine => ({
  ...goodsLine({ ...row, PackageRemark: row.PackageUnit, DemandItemID: 0 }),
  price: row.Price,
})

/** Returns a line for what an item of an order still waits for. */
export function unshippedLine(item: ProductDemandItem): SaleLine {
  const waiting = $c(item.DemandCount).subtract(item.SaleCount).value
  return {
    ...goodsLine({ ...item, DemandItemID: item.ID }),
    price: item.Price,
    count: waiting,
    limit: waiting,
  }
}

/**
 * Like `unshippedLine`, for a task of a device, which may also ask for what isn't in stock yet. Its row has the form
 * in which tasks send it.
 */
export function waitingLine(item: WaitingItem): SaleLine {
  const { ID: DemandItemID, PackageUnit: PackageRemark, SurplusCount, Weight: LiteWeight } = item
  const goods = sentPackage({ ...item, PackageRemark })
  return {
    ...goodsLine({ ...goods, TotalCount: 0, SurplusCount, LiteWeight, DemandItemID }),
    price: item.SingleAmount,
    count: item.DemandCount,
    limit: item.DemandCount,
  }
}

/** Asks from which batches a line comes. They also set its count, unless it belongs to an order. */
export const askBatchesForSale = (line: SaleLine) =>
  askShares({
    name: line.name,
    about: { ...packageFacts(line.row), 单价: priceText(line.price, line.measure.unit) },
    movement: '销售',
    measure: line.measure,
    wanted: (line.row.DemandItemID && line.count) || undefined,
    preset: chosenBatches(line),
    WarehouseTypes: '成品库,半成品库,其它',
    load: (WarehouseID) => batchesFor(line, WarehouseID),
  })

/** Some companies can sell more than a batch has. The missing stock is then added first. */
async function batchesFor({ row }: SaleLine, WarehouseID?: number): Promise<Batch[]> {
  const { ProductSaleAutoInventory } = await GetSysConfigValues(['ProductSaleAutoInventory'])
  const batches = await goodsBatches(row, '销售', WarehouseID)
  return ProductSaleAutoInventory === '0'
    ? batches
    : batches.map((batch) => ({ ...batch, limit: undefined }))
}

/** Converts a line to the form in which sale bills send it. */
export function saleItem(line: SaleLine): NewSaleItem {
  const { row, price = 0, remark, limit = 0 } = line
  const OutItems = (chosenBatches(line) ?? []).map(outItem)
  return {
    ...sentPackage(row),
    SaleCount: unitsOf(line),
    SingleAmount: price,
    TotalAmount: amountOf(line),
    TotalCount: limit,
    DemandItemID: row.DemandItemID,
    Remark: remark,
    OutItems,
    OutItemJson: JSON.stringify(OutItems),
  }
}

/** Converts a line to the form of device tasks, which send goods from stock as they were listed. */
export function taskItem(line: SaleLine): NewTaskItem {
  const { DemandItemID, PackageRemark, ...goods } = line.row
  return { ...goods, SaleCount: unitsOf(line), SingleAmount: line.price ?? 0 }
}

const outItem = ({ ID: StorageID, units: OutCount, remark: OutRemark, cost: Cost = 0 }: Share) => ({
  StorageID,
  OutCount,
  Cost,
  OutRemark,
})
