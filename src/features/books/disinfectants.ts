import { sharesText, takeFromBatches, typedCount } from '@/features/produce/items'
import type { Share } from '@/features/stock/allocation'
import type { UsedDisinfectant } from '@/records/books'
import type { StoredItem } from '@/records/supply'

/** A disinfectant on the form of a cleaning. */
export interface Disinfectant {
  item: StoredItem
  /** As it was typed, in smallest units. */
  count: string
  remark?: string
  /** How the user has shared out what was used then. */
  allotment?: { units: number; shares: Share[] }
}

export const unitsOf = ({ item, count }: Disinfectant) =>
  typedCount(Number(count), item.SurplusCount, item)

export const isThere = (units: number, { SurplusCount }: StoredItem) =>
  units > 0 && units <= SurplusCount

/** A count that has changed since has to be shared out anew. */
export const validShares = (used: Disinfectant) =>
  used.allotment?.units === unitsOf(used) ? used.allotment.shares : undefined

const asMaterial = ({ item }: Disinfectant) => ({ ...item, ItemSource: 'StorageItem' as const })

export async function shareOut(used: Disinfectant) {
  const units = unitsOf(used)
  const shares = await takeFromBatches(asMaterial(used), units, validShares(used))
  if (shares) used.allotment = { units, shares }
}

export const usedText = (all: Disinfectant[]) =>
  JSON.stringify(
    all.map(
      (used): UsedDisinfectant => ({
        ItemID: used.item.ItemID,
        UseCount: unitsOf(used),
        UseRemark: used.remark,
        OutItemJson: sharesText(asMaterial(used), validShares(used)),
      }),
    ),
  )
