import type { BatchSale, DealerSale, WholeSale } from '../../src/records/trace'
import { $c } from '../../src/utils/exact'
import { customers } from '../company/customers'
import { warehouseName } from '../company/places'
import { productPackages, unitsIn } from '../company/products'
import type { Handlers } from '../handlers'
import { saleBill, saleBills } from '../saleOut'
import { logsOf, type StockLine, stock } from '../stock'
import { packed } from '../stock/wares'
import type { World } from '../world'

/** A number of smallest units in the largest packages that it fills without a rest. */
function inWholePackages(world: World, ItemID: string, units: number): [string, number] {
  const size = productPackages(world).find((one) => one.ProductPackageID === ItemID)
  const count = $c(units).divide(unitsIn(world, ItemID)).value
  return Number.isInteger(count) || !size?.ParentPackageID
    ? [ItemID, count]
    : inWholePackages(world, size.ParentPackageID, units)
}

const buyerOf = (world: World, name: string) =>
  customers(world).find(({ SalerName }) => SalerName === name)

/** What sales have taken from some lines of stock. */
const soldFrom = (world: World, lines: StockLine[]) =>
  logsOf(world, lines).flatMap(({ log, line }) => {
    const bill = saleBills(world).find(({ BillNo }) => BillNo === log.BillNo)
    if (!bill || log.CountChange >= 0) return []
    const [ItemID, count] = inWholePackages(world, line.ItemID, -log.CountChange)
    return { line, bill, count, goods: packed(world, ItemID) }
  })

/** Where goods went after they had left stock. */
export const codeSales: Handlers = {
  '/api/TraceCode/QueryCodeDealerSaleInfo': ({ SaleBillNo }, { world }): DealerSale[] =>
    saleBills(world)
      .filter(({ BillNo }) => BillNo === SaleBillNo)
      .map(({ Saler: SalerName, BillTime, BillNo }) => {
        const { City = '', Address = '' } = buyerOf(world, SalerName) ?? {}
        return { SalerName, BillTime, BillNo, Attr: { City, Address } }
      }),
  '/api/TraceCode/QueryBatchSaleInfo': ({ PlanID }, { world }) => {
    const lines = stock(world).filter(({ BillNo }) => BillNo === PlanID)
    return soldFrom(world, lines).map(
      ({ line, bill, count, goods }): BatchSale => ({
        BillNo: bill.BillNo,
        SalerName: bill.Saler,
        OutCount: count,
        PackageUnit: goods.PackageUnit,
        City: buyerOf(world, bill.Saler)?.City ?? '',
        Warehouse: warehouseName(world, line.WarehouseID),
        CreateTime: bill.BillTime,
      }),
    )
  },
  '/api/bill/ProductSaleBillAndItems': ({ BillNo }, { world }) => ({
    BillInfo: saleBill(world, BillNo),
  }),
  '/api/bill/ProductSaleBillInfoIncludeAll': ({ BillNo }, { world }): WholeSale => {
    const BillInfo = saleBill(world, BillNo)
    const sold = soldFrom(world, stock(world)).filter(({ bill }) => bill === BillInfo)
    return { BillInfo, Items: sold.map(({ goods, count }) => ({ ...goods, SaleCount: count })) }
  },
}
