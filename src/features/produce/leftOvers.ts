import { type BatchChoice, sharesFor } from '@/features/stock/allocation'
import { materialShares } from '@/features/stock/materials'
import type { GivenBack } from '@/records/produce'
import type { Picking } from '@/records/stock'
import { difference } from '@/utils/amounts/exact'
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

export const unusedOf = ({ PickingCount, PutCount }: Pick<Picking, 'PickingCount' | 'PutCount'>) =>
  difference(PickingCount, PutCount)

/** Initially, everything that is unused goes back. */
export const leftOver = (item: Picking): LeftOver => ({ ...item, SurplusCount: unusedOf(item) })

export const goesBack = (item: LeftOver) => item.SurplusCount > 0 && hasBatches(item)

/** Converts an item to the form that the servers take. */
export const givenBack = (item: LeftOver): GivenBack => ({
  ItemID: item.ItemID,
  GiveBackCount: item.SurplusCount,
  GBJson: materialShares(chosenBatches(item) ?? []),
})
