import type { BillLine } from '@/features/bill/lines'
import { measureOfMaterial } from '@/features/stock/materials'
import type { StoredMaterial } from '@/records/materialStock'
import type { MergedDemandItem } from '@/records/needs'
import type { NewPurchaseItem } from '@/records/purchases'
import type { StorageItem } from '@/records/supply'
import { $c } from '@/utils/exact'
import { StorageItemPackageName } from '@/utils/QLib/packages'
import { ShowDate } from '@/utils/QLib/text'

/** What is known of the batch that arrives, and of the material itself. */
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

/** For a material that the user has chosen; the rest he types. */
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

/** For what needs want; the user completes it with the batch that arrives. */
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

/** The purchase that is being entered, for the page that takes needs over into it. */
export interface OpenPurchase {
  /** False when the user goes on with the lines. */
  mayAdd: (...lines: PurchaseLine[]) => Promise<boolean>
  add: (...lines: PurchaseLine[]) => unknown
}

/** Under which it is handed over. */
export const OPEN_PURCHASE = 'OpenPurchase'

const numbersIn = (text = '') => text.split(',').filter(Boolean)

/** The demand bills that the lines meet, each once. */
export const demandBills = (lines: PurchaseLine[]) => [
  ...new Set(lines.flatMap(({ row }) => numbersIn(row.DemandBillNo))),
]

/** Whether adding one to the other loses a batch or a price. */
export const differs = (line: PurchaseLine, other: PurchaseLine) =>
  line.price !== other.price ||
  line.row.BatchNo !== other.row.BatchNo ||
  line.row.ProductionDate !== other.row.ProductionDate

/** Whether both meet the same need: whoever adds them up buys it twice. */
export const meetSameNeed = (line: PurchaseLine, other: PurchaseLine) =>
  demandBills([line]).some((number) => demandBills([other]).includes(number))

/** A bill has one line for each material: more of it raises the count. */
export function merge(line: PurchaseLine, other: PurchaseLine) {
  line.count = $c(line.count).add(other.count).value
  const DemandBillNo = demandBills([line, other]).join(',')
  if (DemandBillNo) line.row = { ...line.row, DemandBillNo }
}

/** As the bill sends it. */
export const purchaseItem = (line: PurchaseLine): NewPurchaseItem => ({
  ...line.row,
  PurchaseCount: line.count ?? 0,
  SingleAmount: String(line.price ?? 0),
  Remark: line.remark,
})
