import type { BillLine } from '@/features/bill/lines'
import { measureOfMaterial } from '@/features/stock/materials'
import type { StoredMaterial } from '@/records/materialStock'
import type { MergedDemandItem } from '@/records/needs'
import type { NewPurchaseItem } from '@/records/purchases'
import type { StorageItem } from '@/records/supply'
import { $c } from '@/utils/amounts/exact'
import { StorageItemPackageName } from '@/utils/QLib/packages'
import { ShowDate } from '@/utils/QLib/text'

/** What is known about the batch that arrives, and about its material. */
export type PurchasedBatch = Omit<NewPurchaseItem, 'PurchaseCount' | 'SingleAmount' | 'Remark'>

/** Its price is that of the largest package. */
export type PurchaseLine = BillLine<PurchasedBatch>

const lineOf = (row: PurchasedBatch): PurchaseLine => ({
  ID: row.ItemID,
  row,
  name: row.ItemName,
  packing: StorageItemPackageName(row),
  measure: measureOfMaterial(row),
  remark: '',
})

const materialOf = (item: StoredMaterial): StoredMaterial => ({
  ...item,
  ItemBrand: item.ItemBrand === '-' ? '' : item.ItemBrand,
})

/** Returns a line for a material that the user has chosen. The user fills in the rest. */
export const newLine = (item: StorageItem) =>
  lineOf({
    ...materialOf(item),
    ExpireMon: String(item.ItemExpireMon || ''),
    ProductionDate: '',
    BatchNo: '',
    OriginPlace: '',
    ReportImgs: '',
    Checked: 'off',
  })

/** Sets the production date, and makes the batch number from it. Confirming the same date keeps what was typed. */
export function takeDate({ row }: PurchaseLine, date: string) {
  if (date === row.ProductionDate && row.BatchNo) return
  Object.assign(row, { ProductionDate: date, BatchNo: date.replaceAll('-', '') })
}

/** Returns a line for a material on demand bills. The user adds the details of the batch that arrives. */
export const demandedLine = (item: MergedDemandItem): PurchaseLine => ({
  ...lineOf({
    ...materialOf(item),
    ExpireMon: String(item.ExpireMon || ''),
    ProductionDate: ShowDate(item.ProductionDate),
    BatchNo: item.BatchNo,
    OriginPlace: item.OriginPlace,
    DemandBillNo: item.DemandBillNo,
  }),
  count: item.DemandCount,
  price: item.SingleAmount,
  remark: item.Remark,
})

/** The purchase that is being entered, for the page that adds the items of demand bills to it. */
export interface OpenPurchase {
  /** Resolves to false if the user decides against adding the lines. */
  confirmAdding: (...lines: PurchaseLine[]) => Promise<boolean>
  add: (...lines: PurchaseLine[]) => unknown
}

/** Key under which the purchase is handed over. */
export const OPEN_PURCHASE = 'OpenPurchase'

const numbersIn = (text = '') => text.split(',').filter(Boolean)

/** Returns the numbers of the demand bills that the lines fulfil, without duplicates. */
export const demandBills = (lines: PurchaseLine[]) => [
  ...new Set(lines.flatMap(({ row }) => numbersIn(row.DemandBillNo))),
]

export const differsInBatchOrPrice = (line: PurchaseLine, other: PurchaseLine) =>
  line.price !== other.price ||
  line.row.BatchNo !== other.row.BatchNo ||
  line.row.ProductionDate !== other.row.ProductionDate

/** Whether both lines fulfil the same demand, so that merging them would buy it twice. */
export const coverSameNeed = (line: PurchaseLine, other: PurchaseLine) =>
  demandBills([line]).some((number) => demandBills([other]).includes(number))

/** Adds `other` to a line, as a bill has only one line for each material. */
export function addToLine(line: PurchaseLine, other: PurchaseLine) {
  line.count = $c(line.count).add(other.count).value
  const DemandBillNo = demandBills([line, other]).join(',')
  if (DemandBillNo) line.row = { ...line.row, DemandBillNo }
}

/** Converts a line to the form in which bills send it. */
export const purchaseItem = (line: PurchaseLine): NewPurchaseItem => ({
  ...line.row,
  PurchaseCount: line.count ?? 0,
  SingleAmount: String(line.price ?? 0),
  Remark: line.remark,
})
