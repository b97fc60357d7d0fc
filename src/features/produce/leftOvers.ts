import { type BatchChoice, sharesFor } from '@/features/stock/allocation'
import { materialShares } from '@/features/stock/materials'
import type { GivenBack } from '@/records/produce'
import type { Picking } from '@/records/stock'
import { $c } from '@/utils/amounts/exact'
import { hasBatches } from './items'

/** What was picked of an item, once the plan is done. */
export interface LeftOver extends Picking {
  /** Goes back to stock. The rest is lost. */
  SurplusCount: number
  batchChoice?: BatchChoice
}

/** Returns the batches chosen by hand for what goes back. */
export const chosenBatches = ({ SurplusCount, batchChoice }: LeftOver) =>
  sharesFor(SurplusCount, batchChoice)

/** Less than a billionth isn't left, but an error: servers may send 0.30000000000000004 for what is used up. */
export function unusedOf({ PickingCount, PutCount }: Pick<Picking, 'PickingCount' | 'PutCount'>) {
  const unused = $c(PickingCount).subtract(PutCount).value
  return Math.abs(unused) < 1e-9 ? 0 : unused
}

/** Initially, everything that is unused goes back. */
export const leftOver = (item: Picking): LeftOver => ({ ...item, SurplusCount: unusedOf(item) })

export const goesBack = (item: LeftOver) => item.SurplusCount > 0 && hasBatches(item)

/** Converts an item to the form that the servers take. */
export const givenBack = (item: LeftOver): GivenBack => ({
  ItemID: item.ItemID,
  GiveBackCount: item.SurplusCount,
  GBJson: materialShares(chosenBatches(item) ?? []),
})
