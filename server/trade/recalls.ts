import type { ProductCallBackPlan } from '../../src/records/recalls'
import { billNo, daysAgo } from '../clock'
import { isThere, stockAt } from '../stock'
import { inPackages, packed } from '../stock/wares'
import { worldState } from '../world'

/** The first goods of which some were sold long ago and some are left. */
export const callBackPlans = worldState<ProductCallBackPlan[]>('callBackPlans', (world) =>
  stockAt(world, { ItemSource: 'ProductItem' })
    .filter((line) => isThere(line) && line.PurchaseCount > line.SurplusCount)
    .sort((one, other) => one.BillTime.localeCompare(other.BillTime))
    .slice(0, 1)
    .map((line) => {
      const count = (units: number) => inPackages(world, line.ItemID, units)
      return {
        ...packed(world, line.ItemID),
        BillNo: billNo('CPZH', 1, 1),
        ProduceBatchNo: line.BatchNo,
        ProduceOutPut: count(line.PurchaseCount),
        SurplusCount: count(line.SurplusCount),
        SaleCount: count(line.PurchaseCount - line.SurplusCount),
        CallBackCount: 0,
        ReallyCost: line.SingleAmount * line.PurchaseCount,
        Publisher: '韩大海',
        ProductionDate: line.ProductionDate,
        ExpireDate: line.ExpireDate,
        RecordTime: daysAgo(1, '09:20:00'),
        Reason: '包装封口不严',
        StoreID: line.StoreID,
      }
    }),
)
