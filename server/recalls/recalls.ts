import { billNo, daysAgo } from '../clock'
import { isThere, stockAt } from '../stock'
import { type World, worldState } from '../world'

/** Goods that were made together and are called back from those who have bought them. */
export interface Recall {
  BillNo: string
  /** What made them: goods of one day may share a batch number. */
  ProducePlanID: string
  Publisher: string
  RecordTime: string
  Reason: string
  StoreID: number
  disposals: Disposal[]
}

/** What became of the goods that a sale has given back. */
interface Disposal {
  /** The line of the sale. */
  ID: number
  /** In smallest units. */
  count: number
  ProductDisposaler: string
  ProductDisposalDesc: string
}

/** The newest first. It begins with the oldest goods of which some are left. */
export const recalls = worldState<Recall[]>('recalls', (world) =>
  stockAt(world, { ItemSource: 'ProductItem' })
    .filter((line) => isThere(line) && line.PurchaseCount > line.SurplusCount)
    .sort((one, other) => one.BillTime.localeCompare(other.BillTime))
    .slice(0, 1)
    .map((line) => ({
      BillNo: billNo('CPZH', 1, 1),
      ProducePlanID: line.BillNo,
      Publisher: '沈清和',
      RecordTime: daysAgo(1, '09:20:00'),
      Reason: '包装封口不严',
      StoreID: line.StoreID,
      disposals: [],
    })),
)

export const isCalledBack = (world: World, plan: string) =>
  recalls(world).some(({ ProducePlanID }) => ProducePlanID === plan)
