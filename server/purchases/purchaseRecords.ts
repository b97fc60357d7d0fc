import type { Request } from '../../src/records'
import type { Page } from '../../src/records/operations'
import type { PurchaseBill } from '../../src/records/purchases'
import { now } from '../clock'
import { warehouseName } from '../company/places'
import { suppliers } from '../company/suppliers'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { onCredit, openDebt, repaid, settlementsOf, statusOf } from '../money/settlements'
import { isWanted, page } from '../paging'
import { isInStock, stock } from '../stock'
import { materialOf } from '../stock/items'
import { materialBatch } from '../stock/materials'
import { assertOwn } from '../storedRecords'
import type { World } from '../world'
import { refuseCoveredNeeds } from './needs'
import { boughtBy, hasReturns } from './purchaseReturns'
import {
  buy,
  findPurchase,
  type Purchase,
  purchaseLine,
  purchases,
  type Verdict,
} from './purchases'

function purchaseBill(world: World, { lines, isCancelled, ...bill }: Purchase): PurchaseBill {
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
    DebtStatus: settlement && openDebt(settlement) > 0 ? 1 : 0,
    HaveRevoke: hasReturns(world, bill.BillNo) ? 1 : 0,
    Items: lines.flatMap(({ StorageID, PurchaseCount }) => {
      const line = stock(world).find(({ ID }) => ID === StorageID)
      return line ? { ...materialBatch(world, line), PurchaseCount } : []
    }),
  }
}

function list(
  query: Request<'/api/Bill/StoragePurchaseBills'>,
  { world }: MemberContext,
): Page<PurchaseBill> {
  const found = purchases(world)
    .map((bill) => purchaseBill(world, bill))
    .filter(({ BillStatus }) => isWanted(BillStatus, query.Status))
  return page(found, query, ['BillNo', 'Supplier', 'Buyer', 'StoreRemark', 'Items'], 'BillTime')
}

/** Returns the purchase of a batch, and the line that created it. */
function arrived(world: World, StorageItemID: number | string) {
  const stored = stock(world).find(({ ID }) => ID === Number(StorageItemID))
  const line = stored && purchaseLine(world, stored)
  if (!line) throw new Refusal(-1, '采购项目不存在')
  return { bill: findPurchase(world, stored.BillNo), line }
}

const verdictOf = ({
  AcceptanceStatus,
  Acceptancer,
  AcceptanceTime,
  AcceptanceRemark,
}: Verdict): Verdict => ({ AcceptanceStatus, Acceptancer, AcceptanceTime, AcceptanceRemark })

export const purchaseOperations: Handlers = {
  '/api/bill/CreatePurchaseBill': (sent, context) => {
    refuseCoveredNeeds(context.world, sent.Items ?? [])
    buy(sent, context)
  },
  '/api/Bill/StoragePurchaseBillsIncludeItems': list,
  '/api/Bill/StoragePurchaseBills': list,
  '/api/bill/StoragePurchaseBillAndItems': ({ BillNo, HaveSurplus }, { world }) => {
    const bill = findPurchase(world, BillNo)
    const BillInfo = purchaseBill(world, bill)
    if (!HaveSurplus) return { BillInfo, BillItems: BillInfo.Items }
    const left = boughtBy(world, bill).filter(isInStock)
    return { BillInfo, BillItems: left.map((line) => materialBatch(world, line)) }
  },
  '/api/storage/StoragePurchaseItemInfo': ({ StorageItemID }, { world }) => {
    const { bill, line } = arrived(world, StorageItemID)
    const { ItemName } = materialOf(world, line.ItemID)
    return { BillNo: bill.BillNo, ItemName, ...verdictOf(line) }
  },
  '/api/storage/StoragePurchaseItemAcceptance': (sent, context) => {
    const { bill, line } = arrived(context.world, sent.StorageItemID)
    assertOwn(bill.StoreID, context)
    const AcceptanceStatus = Number(sent.AcceptanceStatus) === 1 ? 1 : -1
    if (AcceptanceStatus === -1 && !sent.AcceptanceRemark)
      throw new Refusal(-1, '请在备注说明未通过原因')
    if (line.AcceptanceStatus !== 0) line.earlier = [verdictOf(line), ...(line.earlier ?? [])]
    Object.assign(line, {
      AcceptanceStatus,
      AcceptanceRemark: sent.AcceptanceRemark,
      Acceptancer: context.member.StaffName,
      AcceptanceTime: now(),
    })
  },
  '/api/Storage/ModifyStoragePurchaseItemReportDoc': ({ StorageItemID, ReportDocUrl }, context) => {
    const { bill, line } = arrived(context.world, StorageItemID)
    assertOwn(bill.StoreID, context)
    line.ReportImgs = ReportDocUrl
  },
  '/api/bill/StoragePurchaseBillInfo': ({ BillNo }, { world }) =>
    purchaseBill(world, findPurchase(world, BillNo)),
}
