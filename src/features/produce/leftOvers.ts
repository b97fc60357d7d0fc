import type { Share } from '@/features/stock/allocation'
import { materialShares } from '@/features/stock/materials'
import type { GivenBack } from '@/records/produce'
import type { Picking } from '@/records/stock'
import { $c } from '@/utils/exact'
import { hasBatches } from './items'

/** What was picked for a plan, once the plan is done. */
export interface LeftOver extends Picking {
  /** Goes back to stock; the rest is lost. */
  SurplusCount: number
  /** By hand, for the count as it stands. */
  shares?: Share[]
}

export const unusedOf = ({ PickingCount, PutCount }: Picking) =>
  $c(PickingCount).subtract(PutCount).value

/** All of it goes back until somebody says otherwise. */
export const leftOver = (item: Picking): LeftOver => ({ ...item, SurplusCount: unusedOf(item) })

export const goesBack = (item: LeftOver) => item.SurplusCount > 0 && hasBatches(item)

/** As the servers take it. */
export const givenBack = ({ ItemID, SurplusCount, shares = [] }: LeftOver): GivenBack => ({
  ItemID,
  GiveBackCount: SurplusCount,
  GBJson: materialShares(shares),
})
