import type { ProductSaleTransportBill, TransportableItem } from '../../src/records/transports'
import { billNo } from '../clock'
import { drivers } from '../company/drivers'
import { type Handlers, Refusal } from '../handlers'
import { page } from '../paging'
import { groupBy, total } from '../stock'
import { packageInfo } from '../stock/items'
import { assertOwn, newNumber, ownOrganisation, recordHandlers } from '../storedRecords'
import { type World, worldState } from '../world'
import type { SaleBill } from './saleBill'
import { linesOf, saleBill } from './saleBills'

const driver = recordHandlers(drivers, 'ID', { ID: newNumber, StoreID: ownOrganisation })

interface Transport extends ProductSaleTransportBill {
  SaleBillNo: string
}

const transports = worldState<Transport[]>('transports', () => [])

export const transportsOf = (world: World, number: string): ProductSaleTransportBill[] =>
  transports(world).filter(({ SaleBillNo }) => SaleBillNo === number)

/** Returns the shipped items of a sale that aren't completely loaded yet. */
function loadable(world: World, bill: SaleBill): TransportableItem[] {
  if (bill.isOpen || bill.isCancelled) return []
  const items = transportsOf(world, bill.BillNo).flatMap(({ Items }) => Items)
  const counted: Record<string, number> = {}
  return linesOf(bill)
    .map(({ ProductPackageID, SaleCount }) => {
      const same = items.filter((item) => item.ProductPackageID === ProductPackageID)
      // Each is counted for one line only, as free goods may be a second line of the same package.
      const before = counted[ProductPackageID] ?? 0
      const TransportedCount = Math.min(total(same.map(({ Count }) => Count)) - before, SaleCount)
      counted[ProductPackageID] = before + TransportedCount
      return { ...packageInfo(world, ProductPackageID), SaleCount, TransportedCount }
    })
    .filter(({ SaleCount, TransportedCount }) => SaleCount > TransportedCount)
}

/** Operations on carriers and transports. */
export const transportOperations: Handlers = {
  '/api/product/QueryDrivers': (query, { world }) =>
    page(driver.list(world), query, ['DriverCompany', 'DriverName', 'DriverNum', 'DriverTel']),
  '/api/product/CreateDriver': driver.create,
  '/api/product/ModifyDriver': driver.modify,
  '/api/Product/DelDriver': driver.remove,
  '/api/Bill/QueryProductSaleTransportBills': (query, { world }) => {
    const found = transports(world).map(({ SaleBillNo, BillInfo }) => ({
      ...BillInfo,
      SaleBillNo,
      StoreID: saleBill(world, SaleBillNo).StoreID,
    }))
    const searched = ['TransportBillNo', 'SaleBillNo', 'CardID', 'Responsible', 'To'] as const
    return page(found, query, [...searched], 'TransportTime')
  },
  '/api/Bill/QueryProductSaleTransportItems': (query, { world }) => {
    const { TransportBillNo } = query
    const bill = transports(world).find((one) => one.BillInfo.TransportBillNo === TransportBillNo)
    return page(bill?.Items ?? [], query, ['Name', 'Brand'])
  },
  '/api/bill/QueryAvailableProductSaleTransportItemsBySaleBillNo': ({ SaleBillNo }, { world }) =>
    loadable(world, saleBill(world, SaleBillNo)),
  '/api/bill/QueryProductSaleTransportBillInfoBySaleBillNo': ({ SaleBillNo }, { world }) =>
    transportsOf(world, SaleBillNo),
  '/api/bill/CreateProductSaleTransportBill': ({ SaleBillNo, Items, ...head }, context) => {
    const { world, member } = context
    const bill = saleBill(world, SaleBillNo)
    assertOwn(bill.StoreID, context)
    if (!Items?.length) throw new Refusal(-1, '请配置各项目本次装货数量')
    const waiting = loadable(world, bill)
    // Free goods may be a second line of the same package.
    for (const same of groupBy(Items, ({ ProductPackageID }) => ProductPackageID)) {
      const [{ ProductPackageID, Name, PackageUnit }] = same
      const lines = waiting.filter((line) => line.ProductPackageID === ProductPackageID)
      const left = total(lines.flatMap((line) => [line.SaleCount, -line.TransportedCount]))
      if (!same.every(({ Count }) => Count > 0))
        throw new Refusal(-1, `【${Name}】装货数量必须大于0`)
      if (total(same.map(({ Count }) => Count)) > left)
        throw new Refusal(-1, `【${Name}】剩余可装 ${left}${PackageUnit}，请重新核对`)
    }
    transports(world).unshift({
      SaleBillNo,
      BillInfo: {
        ...head,
        DocUrls: head.DocUrls ?? '',
        TransportBillNo: billNo('CPYS', newNumber(context)),
        Creater: member.StaffName,
      },
      Items,
    })
  },
}
