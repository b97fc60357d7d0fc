import dayjs from 'dayjs'
import type { Request } from '../../src/records'
import type { StoragePurchaseItem } from '../../src/records/materialStock'
import type { NewPurchaseItem } from '../../src/records/purchases'
import { $c, sumOf } from '../../src/utils/amounts/exact'
import { largestPackage } from '../../src/utils/QLib/packages'
import { billNo, now, withClockAt } from '../clock'
import { lastPrices } from '../company/materials'
import { warehouses } from '../company/places'
import { suppliers } from '../company/suppliers'
import { type MemberContext, Refusal } from '../handlers'
import { cents, readTerms, settle } from '../money/settlements'
import { addStockLine, groupBy, type StockLine, stockWhere, takeInNew, total } from '../stock'
import { materialOf } from '../stock/items'
import { assertOwn, newNumber } from '../storedRecords'
import { type World, worldState } from '../world'
import { certificateOf } from './certificates'

/** Result of the acceptance of a delivered batch. */
export type Verdict = Pick<
  StoragePurchaseItem,
  'AcceptanceStatus' | 'Acceptancer' | 'AcceptanceTime' | 'AcceptanceRemark'
>

/** What was entered for a batch, except for what its stock line already holds. */
interface PurchaseLine
  extends Verdict,
    Pick<
      StoragePurchaseItem,
      'ItemID' | 'PurchaseCount' | 'ExpireMon' | 'OriginPlace' | 'ReportImgs'
    > {
  /** Id of the stock line created for the line. */
  StorageID: number
  /** Comma-separated numbers of the needs that the line covers. */
  DemandBillNo: string
  /** Earlier acceptance results, newest first. */
  earlier?: Verdict[]
}

/** A purchase. Each line is a batch of material with a stock line, which holds the number of the bill. */
export interface Purchase {
  BillNo: string
  BillTime: string
  SupplierID: number
  WarehouseID: number
  Buyer: string
  BuyerID: number | null
  /** Who entered the purchase. */
  Recorder: string
  PaperDocImgs: string
  TransferDocImgs: string
  StoreRemark: string
  StoreID: number
  isCancelled?: boolean
  lines: PurchaseLine[]
}

const [KEEPER, BUYER] = ['韩大海', '方晓梅']

/** All purchases, newest first, including those of the opening stock. */
export const purchases = worldState('purchases', (world) =>
  groupBy(
    stockWhere(world, { ItemSource: 'StorageItem' }).filter(
      ({ MadeOrBoughtCount }) => MadeOrBoughtCount > 0,
    ),
    ({ BillNo }) => BillNo,
  )
    .map(([first, ...others]): Purchase => {
      const { BillNo, BillTime, SupplierID, WarehouseID, StoreID, ItemID } = first
      const accepted = {
        AcceptanceStatus: 1,
        Acceptancer: KEEPER,
        AcceptanceTime: BillTime,
      } as const
      const line: PurchaseLine = {
        ...accepted,
        StorageID: first.ID,
        ItemID,
        PurchaseCount: total([first, ...others].map(({ MadeOrBoughtCount }) => MadeOrBoughtCount)),
        ExpireMon: materialOf(world, ItemID).ItemExpireMon,
        OriginPlace: '',
        ReportImgs: certificateOf(first),
        AcceptanceRemark: '',
        DemandBillNo: '',
      }
      return {
        BillNo,
        BillTime,
        SupplierID: SupplierID ?? 0,
        WarehouseID,
        Buyer: BUYER,
        BuyerID: null,
        Recorder: KEEPER,
        PaperDocImgs: '',
        TransferDocImgs: '',
        StoreRemark: '',
        StoreID,
        lines: [line],
      }
    })
    .sort((one, other) => other.BillTime.localeCompare(one.BillTime)),
)

export function findPurchase(world: World, number: string): Purchase {
  const found = purchases(world).find(({ BillNo }) => BillNo === number)
  if (!found) throw new Refusal(-1, '采购单不存在')
  return found
}

/** Returns the purchase line of a batch, whichever warehouse it is in now. */
export const purchaseLine = (world: World, { BillNo, ItemID }: StockLine) =>
  purchases(world)
    .find((bill) => bill.BillNo === BillNo)
    ?.lines.find((line) => line.ItemID === ItemID)

/** Returns the smallest units per largest package, as prices are entered for the latter. */
const unitsInLargest = (world: World, { ItemID }: NewPurchaseItem) =>
  largestPackage(materialOf(world, ItemID))?.size || 1

function mustBeRight(world: World, Items: NewPurchaseItem[] | undefined) {
  if (!Items?.length) throw new Refusal(-1, '请添加采购项目')
  for (const { ItemID, PurchaseCount, SingleAmount } of Items) {
    const { ItemName } = materialOf(world, ItemID)
    if ($c(PurchaseCount).value < 0 || $c(SingleAmount).value < 0)
      throw new Refusal(-1, `【${ItemName}】数量和单价不能小于0`)
    if (Items.filter((other) => other.ItemID === ItemID).length > 1)
      throw new Refusal(-1, `【${ItemName}】重复，请合并为一项`)
  }
}

/** Books a purchase: creates a batch for every line and moves the money, or changes nothing. */
export function buy(sent: Request<'/api/bill/CreatePurchaseBill'>, context: MemberContext) {
  const { world, member } = context
  const { Items } = sent
  mustBeRight(world, Items)
  const supplier = suppliers(world).find(({ ID }) => ID === Number(sent.SupplierID))
  if (!supplier) throw new Refusal(-1, '请选择供应商')
  const warehouse = warehouses(world).find(({ ID }) => ID === Number(sent.WarehouseID))
  if (!warehouse) throw new Refusal(-1, '请选择采购入库库房')
  assertOwn(warehouse.StoreID, context)
  const BillNo = sent.BillNo?.trim() || billNo('CG', newNumber(context))
  if (purchases(world).some((bill) => bill.BillNo === BillNo))
    throw new Refusal(-1, `采购单号 ${BillNo} 已存在`)
  const costs = Items.map((item) =>
    $c(item.PurchaseCount).multiply(item.SingleAmount).divide(unitsInLargest(world, item)),
  )
  const cost = cents(sumOf(costs))
  const terms = readTerms(context, 'purchase', sent, cost)

  const BillTime = sent.BillTime || now()
  const batches = Items.map((item) =>
    addStockLine(world, {
      ItemSource: 'StorageItem',
      ItemID: item.ItemID,
      BatchNo: item.BatchNo,
      WarehouseID: warehouse.ID,
      // Don't round: the 3 bottles of a box at 55.00 must still cost 55.00 together.
      SingleAmount: $c(item.SingleAmount).divide(unitsInLargest(world, item)).value,
      BillNo,
      BillTime,
      ProductionDate: item.ProductionDate,
      ExpireDate: dayjs(item.ProductionDate)
        .add(Number(item.ExpireMon) || 0, 'month')
        .format('YYYY-MM-DD 00:00:00'),
      SupplierID: supplier.ID,
      Remark: item.Remark ?? '',
    }),
  )
  for (const { ItemID, SingleAmount } of batches) lastPrices(world)[ItemID] = SingleAmount
  const bill: Purchase = {
    BillNo,
    BillTime,
    SupplierID: supplier.ID,
    WarehouseID: warehouse.ID,
    Buyer: sent.Buyer || member.StaffName,
    BuyerID: Number(sent.BuyerID) || member.StaffID,
    Recorder: member.StaffName,
    PaperDocImgs: sent.PaperDocImgs ?? '',
    TransferDocImgs: sent.TransferDocImgs ?? '',
    StoreRemark: sent.StoreRemark ?? '',
    StoreID: member.CurrentStoreID,
    lines: Items.map((item, index) => lineOf(context, item, batches[index])),
  }
  purchases(world).unshift(bill)
  const shares = batches.map((line, index) => ({ line, count: bill.lines[index].PurchaseCount }))
  const cause = { Desc: '采购入库', BillNo, Loger: member.StaffName }
  withClockAt(BillTime, () => takeInNew(world, shares, cause))
  const { ID, SupplierName: name } = supplier
  settle(context, { kind: 'purchase', Creater: bill.Buyer, bills: [BillNo] }, { ID, name }, terms)
}

function lineOf({ member }: MemberContext, item: NewPurchaseItem, { ID }: StockLine): PurchaseLine {
  const isAccepted = item.Checked === 'on'
  return {
    StorageID: ID,
    ItemID: item.ItemID,
    PurchaseCount: $c(item.PurchaseCount).value,
    ExpireMon: Number(item.ExpireMon) || 0,
    OriginPlace: item.OriginPlace ?? '',
    ReportImgs: item.ReportImgs ?? '',
    AcceptanceStatus: isAccepted ? 1 : 0,
    Acceptancer: isAccepted ? member.StaffName : '',
    AcceptanceTime: isAccepted ? now() : '',
    AcceptanceRemark: '',
    DemandBillNo: item.DemandBillNo ?? '',
  }
}
