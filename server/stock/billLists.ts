import type { BillItemsWhere } from '../../src/records/stock'
import { $c } from '../../src/utils/amounts/exact'
import { warehouses } from '../company/places'
import type { World } from '../world'
import { type Bill, stockBills } from './bills'
import { total } from './index'
import type { ItemKind } from './items'

/** Returns the bills of a kind with their lines, in the fields of goods or of materials. */
function bills<Shown>(world: World, itemKind: ItemKind<Shown>, kind: Bill['kind']) {
  const own = stockBills(world).filter(
    (bill) => bill.kind === kind && bill.ItemSource === itemKind.ItemSource,
  )
  return own.map(({ BillNo, BillTime, StoreID, Remark, staff, route, items }) => ({
    head: { BillNo, BillTime, StoreID, StoreRemark: Remark },
    staff,
    route,
    lines: items.map(({ ID, ItemID, BatchNo, stock, count, cost, ...item }) => {
      const size = itemKind.measure(world, ItemID).size
      return {
        count: $c(count).divide(size).value,
        shown: {
          ...itemKind.show(world, ItemID),
          ID,
          StorageID: ID,
          BillNo,
          BatchNo,
          CreateTime: BillTime,
          StoreID,
          Remark: item.Remark,
          SurplusCount: $c(stock).divide(size).value,
          TotalCost: cost,
        },
      }
    }),
  }))
}

export const checks = <Shown>(world: World, itemKind: ItemKind<Shown>) =>
  bills(world, itemKind, '盘点').map(({ head, staff, lines }) => ({
    ...head,
    Creater: staff,
    Items: lines.map(({ shown, count }) => ({ ...shown, CheckCount: count, Checker: staff })),
  }))

export const breakages = <Shown>(world: World, itemKind: ItemKind<Shown>) =>
  bills(world, itemKind, '报损').map(({ head, staff, lines }) => ({
    ...head,
    Breakager: staff,
    LoseAmount: total(lines.map(({ shown }) => shown.TotalCost)),
    Items: lines.map(({ shown, count }) => ({
      ...shown,
      BreakageCount: count,
      StorageAvgAmount: $c(shown.TotalCost).divide(count).value,
      Breakager: staff,
    })),
  }))

export const transfers = <Shown>(world: World, itemKind: ItemKind<Shown>) =>
  bills(world, itemKind, '调拨').map(({ head, staff, route, lines }) => {
    const place = (id?: number) => warehouses(world).find(({ ID }) => ID === id)
    const [from, to] = [place(route?.out), place(route?.in)]
    const names = { OutWarehouseName: from?.Name ?? '', InWarehouseName: to?.Name ?? '' }
    const count = total(lines.map((line) => line.count))
    return {
      ...head,
      ...names,
      OutStoreID: from?.StoreID ?? 0,
      InStoreID: to?.StoreID ?? 0,
      Transfer: staff,
      TransferCount: count,
      TransferTotalAmount: total(lines.map(({ shown }) => shown.TotalCost)),
      Items: lines.map((line) => ({
        ...line.shown,
        ...names,
        TransferCount: line.count,
        Transfer: staff,
      })),
    }
  })

/** Returns the lines of many bills, optionally only those of one bill, material or product. */
export const itemsWhere = <Item extends { BillNo: string; ItemID?: string; ProductID?: string }>(
  all: { Items: Item[] }[],
  { BillNo, ItemID, ProductID }: BillItemsWhere,
) =>
  all
    .flatMap(({ Items }) => Items)
    .filter(
      (item) =>
        (!BillNo || item.BillNo === BillNo) &&
        (!ItemID || item.ItemID === ItemID) &&
        (!ProductID || item.ProductID === ProductID),
    )
