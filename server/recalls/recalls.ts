import { billNo, daysAgo } from '../clock'
import { isInStock, stockWhere } from '../stock'
import { type World, worldState } from '../world'

/** The recall of a production batch from its buyers. */
export interface Recall {
  BillNo: string
  /** Identifies the batch, as goods produced on the same day may share a batch number. */
  ProducePlanID: string
  Publisher: string
  RecordTime: string
  Reason: string
  StoreID: number
  disposals: Disposal[]
}

/** How the recalled goods of a sale were disposed of. */
interface Disposal {
  /** Id of the sale line. */
  ID: number
  /** In smallest units. */
  count: number
  ProductDisposaler: string
  ProductDisposalDesc: string
}

/** Newest first. At the start, the oldest batch that is partly sold has been recalled. */
export const recalls = worldState<Recall[]>('recalls', (world) =>
  stockWhere(world, { ItemSource: 'ProductItem' })
    .filter((line) => isInStock(line) && line.PurchaseCount > line.SurplusCount)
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

/** Whether a number is that of a recall. */
export const isRecall = (world: World, number: string) =>
  recalls(world).some(({ BillNo }) => BillNo === number)

export const isCalledBack = (world: World, plan: string) =>
  recalls(world).some(({ ProducePlanID }) => ProducePlanID === plan)
