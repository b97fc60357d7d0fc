import type { PurchaseBill } from '../../src/records/purchases'
import { warehouseName } from '../company/places'
import { suppliers } from '../company/suppliers'
import { type Handlers, Refusal } from '../handlers'
import { page } from '../paging'
import { stock } from '../stock'
import { purchased } from '../stock/materials'
import type { World } from '../world'
import { buy, type Purchase, purchases } from './purchases'
import { onCredit, repaid, settlementsOf, statusOf } from './settlements'

function purchaseBill(world: World, purchase: Purchase): PurchaseBill {
  const { lines, isCancelled, ...bill } = purchase
  const [settlement] = settlementsOf(world, 'purchase', bill.BillNo)
  const { TotalAmount, DiscountAmount, DebtAmount, DebtRemark, PaymentAmount } =
    settlement ?? onCredit(0)
  return {
    ...bill,
    BillStatus: isCancelled ? -1 : settlement ? statusOf(settlement) : 2,
    Supplier: suppliers(world).find(({ ID }) => ID === bill.SupplierID)?.SupplierName ?? '',
    WarehouseName: warehouseName(world, bill.WarehouseID),
    TotalAmount,
    DiscountAmount,
    DebtAmount,
    DebtRemark,
    PaymentAmount,
    DebtRefundAmount: settlement ? repaid(settlement) : 0,
    HaveRevoke: 0,
    Items: lines.flatMap(({ StorageID, PurchaseCount }) => {
      const line = stock(world).find(({ ID }) => ID === StorageID)
      return line ? { ...purchased(world, line), PurchaseCount } : []
    }),
  }
}

export const purchaseOperations: Handlers = {
  '/api/bill/CreatePurchaseBill': buy,
  '/api/Bill/StoragePurchaseBillsIncludeItems': (query, { world }) => {
    const states = query.Status ? query.Status.split(',') : undefined
    const found = purchases(world)
      .map((purchase) => purchaseBill(world, purchase))
      .filter(({ BillStatus }) => !states || states.includes(String(BillStatus)))
    return page(found, query, ['BillNo', 'Supplier', 'Buyer', 'StoreRemark', 'Items'], 'BillTime')
  },
  '/api/bill/StoragePurchaseBillInfo': ({ BillNo }, { world }) => {
    const purchase = purchases(world).find((bill) => bill.BillNo === BillNo)
    if (!purchase) throw new Refusal(-1, '采购单不存在')
    return purchaseBill(world, purchase)
  },
}
