const parcels = new Map<string, unknown>()

/** Leaves a record for the next page, in memory only. The page gets the key as a parameter. */
export const handOver = (key: string, record: unknown) => void parcels.set(key, record)

/** Returns the record that was left under the key, and forgets it. */
export function takeHandedOver<T>(key: string): T | undefined {
  const record = parcels.get(key)
  parcels.delete(key)
  return record as T | undefined
}
