/**
 * Makes a deep copy. Fields that are undefined are dropped, as in JSON; symbol keys are kept, as a record
 * remembers under one how `Post` received it.
 */
export function copy<Value>(value: Value): Value {
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map(copy) as Value
  const copied: Record<PropertyKey, unknown> = {}
  for (const key of Reflect.ownKeys(value)) {
    const content = (value as typeof copied)[key]
    if (content !== undefined) copied[key] = copy(content)
  }
  return copied as Value
}
