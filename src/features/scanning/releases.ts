import { type GivenUp, hasGivenUp } from './givenUp'

/** Loads what releases the published tasks of each kind. */
const kinds: Record<string, () => Promise<GivenUp>> = {
  plans: async () => (await import('@/features/inCollect/plans')).givenUpPlans,
  sales: async () => (await import('@/features/outCollect/shipping')).shipping.givenUp,
  returns: async () => (await import('@/features/returnCollect/returning')).returning.givenUp,
}

/** Releases what was given up without a connection before the app ended. Loads nothing if there is none. */
export async function releaseGivenUp() {
  for (const [kind, load] of Object.entries(kinds)) if (hasGivenUp(kind)) (await load()).tell()
}
