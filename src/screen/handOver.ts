const parcels = new Map<string, unknown>()

/** Leaves a record for the next page, in memory only. The page gets the key as a parameter. */
export const handOver = (key: string, record: unknown) => void parcels.set(key, record)

/** The record left under the key; the next page takes it away. */
export function takeOver<T>(key: string): T | undefined {
  const record = parcels.get(key)
  parcels.delete(key)
  return record as T | undefined
}
