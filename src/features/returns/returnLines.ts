import { goodsLine, sentPackage } from '@/features/bill/goods'
import { amountOf, type BillLine, chosenBatches, unitsOf } from '@/features/bill/lines'
import { packageFacts } from '@/features/sales/saleCards'
import { askShares } from '@/features/stock/allocation'
import { goodsBatches } from '@/features/stock/goods'
import type { ProductStorageGroup, StoredPackage } from '@/records/productStock'
import type { NewRevokeInItem } from '@/records/returnBills'
import type { RevokeApplyItem } from '@/records/returnRequests'
import { priceText } from '@/utils/QLib/money'

/** Returned goods, with or without a request. */
export interface ReturnedGoods extends StoredPackage {
  WeightUnit: string
  /** The outer packing. */
  PackageRemark: string
  /** What the request asks for; 0 without a request. */
  TotalCount: number
}

export type ReturnLine = BillLine<ReturnedGoods>

export const unrequestedReturn = (row: ProductStorageGroup): ReturnLine => ({
  ...goodsLine({ ...row, PackageRemark: row.PackageUnit, TotalCount: 0 }),
  price: row.Price,
})

export const requestedReturn = (item: RevokeApplyItem, place: number): ReturnLine => ({
  ...goodsLine({ ...item, TotalCount: item.RevokeCount }),
  // A sale may have several lines of one package, and some servers send no ids for them.
  ID: String(place),
  count: item.RevokeCount,
  price: item.RevokePrice,
  remark: item.RevokeRemark,
})

/** Asks which batches the goods of a line go to. */
export const askBatchesForReturn = (line: ReturnLine, target: { ID: number; Name: string }) =>
  askShares({
    name: line.name,
    about: { ...packageFacts(line.row), 退货单价: priceText(line.price, line.measure.unit) },
    movement: '退货',
    target,
    measure: line.measure,
    wanted: unitsOf(line),
    preset: chosenBatches(line),
    load: (WarehouseID) => goodsBatches(line.row, '退货', WarehouseID),
  })

/** Converts a line to the form in which return bills send it. */
export function returnItem(line: ReturnLine, WarehouseID: number): NewRevokeInItem {
  const { row, price = 0, remark } = line
  const InItems = (chosenBatches(line) ?? []).map(
    ({ ID: StorageID, units: InCount, cost: Cost = 0, remark: InRemark, number = '' }) => ({
      StorageID,
      InCount,
      Cost,
      InRemark,
      ProduceBatchNo: number,
    }),
  )
  return {
    ...sentPackage(row),
    RevokeCount: unitsOf(line),
    RevokePrice: price,
    TotalCount: row.TotalCount,
    TotalAmount: amountOf(line),
    Remark: remark,
    ...(!row.TotalCount && { DemandItemID: 0 }),
    InItems,
    ...(InItems.length && { InItemJson: JSON.stringify(InItems) }),
    WarehouseID,
  }
}
