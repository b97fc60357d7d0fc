import { hasPendingReleases, type PendingReleases } from './pendingReleases'

/** Loads what releases the published tasks of each kind. */
const kinds: Record<string, () => Promise<PendingReleases>> = {
  plans: async () => (await import('@/features/inCollect/plans')).pendingPlanReleases,
  sales: async () => (await import('@/features/outCollect/shipping')).shipping.pendingReleases,
  returns: async () =>
    (await import('@/features/returnCollect/returning')).returning.pendingReleases,
}

/** Releases what was given up without a connection before the app ended. Loads nothing if there is none. */
export async function sendPendingReleases() {
  for (const [kind, load] of Object.entries(kinds))
    if (hasPendingReleases(kind)) (await load()).send()
}
