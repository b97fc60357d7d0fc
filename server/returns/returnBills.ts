import type { ProductStorageRevokeBill } from '../../src/records/returnBills'
import { $c } from '../../src/utils/exact'
import { Refusal } from '../handlers'
import { cents, openDebt, settlementsOf, type Terms } from '../money/settlements'
import { type Published, published } from '../published'
import { type World, worldState } from '../world'
import { openingReturns } from './opening'

export interface ReturnLine {
  ID: number
  ProductPackageID: string
  /** In packages. Of an open task it is what is wanted, else what has come. */
  RevokeCount: number
  RevokePrice: number
  RevokeRemark: string
  /** The sale by which it had left; empty when nobody knows. */
  SaleBillNo: string
  /** The stock into which it has come, in smallest units. */
  ins: { ID: number; StorageID: number; count: number; remark: string }[]
}

/** Goods that come back from a customer, by hand or as the task of a device that scans them. */
export interface ReturnBill
  extends Published,
    Pick<
      ProductStorageRevokeBill,
      | 'BillTime'
      | 'ApplyBillNo'
      | 'CustomerID'
      | 'Creater'
      | 'CreaterID'
      | 'Recorder'
      | 'StorageIner'
      | 'WarehouseID'
      | 'Contact'
      | 'ContactTel'
      | 'ContactAddress'
      | 'DocUrls'
      | 'ThirdPartyBillNo'
      | 'StoreRemark'
      | 'IsFromCode'
    > {
  /** When its goods came into stock; empty while it is open. */
  InTime: string
  /** How it is to be settled once its goods are there; without them it is owed. */
  terms?: Terms
  isCancelled?: boolean
  lines: ReturnLine[]
}

/** Everything that came back or waits to be scanned, the newest first. */
export const returnBills = worldState<ReturnBill[]>('returnBills', openingReturns)

/** Returns that wait for a device. */
export const returnTasks = published('退货单', (world) =>
  returnBills(world).filter(({ IsFromCode }) => IsFromCode),
)

export function returnBill(world: World, number: string): ReturnBill {
  const bill = returnBills(world).find(({ BillNo }) => BillNo === number)
  if (!bill) throw new Refusal(-1, '退货入库单不存在')
  return bill
}

/** What customers get for what they give back: each line costs what it says, and the sum is rounded once. */
export const refundFor = (lines: Pick<ReturnLine, 'RevokeCount' | 'RevokePrice'>[]) =>
  cents(
    lines.reduce(
      (sum, { RevokeCount, RevokePrice }) => sum.add($c(RevokeCount).multiply(RevokePrice)),
      $c(0),
    ).value,
  )

/** -1 cancelled, 3 not scanned yet, 0 while the company owes for it, 2 done. */
export function statusOf(
  world: World,
  { BillNo, isCancelled, isOpen }: ReturnBill,
): ProductStorageRevokeBill['BillStatus'] {
  if (isCancelled) return -1
  if (isOpen) return 3
  return settlementsOf(world, 'return', BillNo).some((bill) => openDebt(bill) > 0) ? 0 : 2
}

/** The sales that its goods had left by. */
export const salesOf = ({ lines }: ReturnBill) => [
  ...new Set(lines.flatMap(({ SaleBillNo }) => SaleBillNo || [])),
]
