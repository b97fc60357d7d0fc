import shapes, { replies } from 'virtual:reply-shapes'
import type { Path } from '@/records'

/**
 * Servers say null for an empty text or list. Here the reply becomes what its type says: null stays
 * only where the type allows it, and where a whole record is missing.
 */
export const withoutNulls = (path: Path, reply: unknown) => fill(reply, replies[path])

function fill(value: unknown, position?: number): unknown {
  if (position === undefined) return value
  const { nothing, fields, each } = shapes[position]
  if (value === null) return nothing === undefined ? null : JSON.parse(nothing)
  if (typeof value !== 'object') return value
  const content = value as Record<string, unknown>
  for (const key of Object.keys(content)) content[key] = fill(content[key], fields?.[key] ?? each)
  return content
}
