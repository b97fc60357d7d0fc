/*
 * Tells where goods went once they were sold. Starting from a plan, it finds the stock lines made
 * by it, then the sales that drew from those lines, then the customers. Starting from a sale, it
 * gathers the dealer, the items, the transports and the returns.
 */
import type { BatchSale, CompleteSale, DealerSale } from '../../src/records/trace'
import { $c } from '../../src/utils/amounts/exact'
import { customerOf } from '../company/customers'
import { warehouseName } from '../company/places'
import { productPackages, unitsIn } from '../company/products'
import type { Handlers } from '../handlers'
import { returnBills, salesOf } from '../returns/returnBills'
import { billInfo, linesOf, saleBill, saleBills } from '../sales/saleBills'
import { transportsOf } from '../sales/transports'
import { type StockLine, stock } from '../stock'
import { packageInfo } from '../stock/items'
import type { World } from '../world'

/** Converts smallest units to packages of `ItemID`, or to smaller ones if that isn't a whole number. */
function inWholePackages(world: World, ItemID: string, units: number): [string, number] {
  // With cartons of 24 bags, 48 units become 2 cartons. 30 units would be 1.25 cartons, so the
  // function calls itself with the next smaller size and ends at 30 bags if there is none between.
  // At a size with nothing smaller, the count is returned even if it is a fraction.
  const size = productPackages(world).find((one) => one.ProductPackageID === ItemID)
  const count = $c(units).divide(unitsIn(world, ItemID)).value
  return Number.isInteger(count) || !size?.ParentPackageID
    ? [ItemID, count]
    : inWholePackages(world, size.ParentPackageID, units)
}

/** Returns the goods that sales took from these stock lines. */
const soldFrom = (world: World, lines: StockLine[]) =>
  saleBills(world).flatMap((bill) =>
    bill.lines
      .flatMap(({ outItems }) => outItems)
      .flatMap((out) => {
        // A sale can draw from many stock lines, so those outside `lines` are skipped. `StorageID`
        // is the ID of the line it drew from.
        const line = lines.find(({ ID }) => ID === out.StorageID)
        if (!line) return []
        // The unit may differ from that of the stock line, so `goods` is looked up by the returned
        // `ItemID`.
        const [ItemID, count] = inWholePackages(world, line.ItemID, out.count)
        return { line, bill, count, goods: packageInfo(world, ItemID) }
      }),
  )

/** Operations that tell where goods went after they had left stock. */
export const codeSales: Handlers = {
  '/api/TraceCode/QueryCodeDealerSaleInfo': ({ SaleBillNo }, { world }): DealerSale[] =>
    saleBills(world)
      .filter(({ BillNo }) => BillNo === SaleBillNo)
      .map(({ SalerID, BillTime, BillNo }) => {
        const { SalerName, City, Address } = customerOf(world, SalerID)
        return { SalerName, BillTime, BillNo, Attr: { City, Address } }
      }),
  '/api/TraceCode/QueryBatchSaleInfo': ({ PlanID }, { world }) => {
    // Stock lines from production carry the plan's ID as their `BillNo`.
    const lines = stock(world).filter(({ BillNo }) => BillNo === PlanID)
    // Gives a row for each withdrawal, not for each bill: a sale that drew from two lines of the
    // plan appears twice.
    return soldFrom(world, lines).map(({ line, bill, count, goods }): BatchSale => {
      const { SalerName, City } = customerOf(world, bill.SalerID)
      return {
        BillNo: bill.BillNo,
        SalerName,
        OutCount: count,
        PackageUnit: goods.PackageUnit,
        City,
        Warehouse: warehouseName(world, line.WarehouseID),
        CreateTime: bill.BillTime,
      }
    })
  },
  '/api/bill/ProductSaleBillAndItems': ({ BillNo }, { world }) => ({
    BillInfo: billInfo(world, saleBill(world, BillNo)),
  }),
  '/api/bill/ProductSaleBillInfoIncludeAll': ({ BillNo }, { world }): CompleteSale => {
    const bill = saleBill(world, BillNo)
    // One return can cover several sales. Returns that are still open are left out, and of the
    // others only the lines that name this sale are listed.
    return {
      BillInfo: billInfo(world, bill),
      Items: linesOf(bill).map(({ ProductPackageID, SaleCount }) => ({
        ...packageInfo(world, ProductPackageID),
        SaleCount,
      })),
      TransportBills: transportsOf(world, BillNo),
      RevokeBills: returnBills(world)
        .filter((back) => !back.isOpen && salesOf(back).includes(BillNo))
        .map((back) => ({
          BillInfo: { BillNo: back.BillNo, BillTime: back.InTime },
          BillItems: back.lines
            .filter(({ SaleBillNo }) => SaleBillNo === BillNo)
            .map(({ ProductPackageID, RevokeCount }) => ({
              ...packageInfo(world, ProductPackageID),
              RevokeCount,
            })),
        })),
    }
  },
}
