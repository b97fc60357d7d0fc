import type { Path, Reply } from '@/records'

/** What stands in a record for the fields that a server left empty. Copies and spreads keep it. */
const filled = Symbol('filled')

interface Filled {
  /** JSON of what stands for it; undefined for what may be left out. */
  nothing: string | undefined
  came: null | undefined
}

type Content = Record<string, unknown> & { [filled]?: Record<string, Filled> }

/** Large, and of no use before the first reply. */
const readShapes = () => import('virtual:reply-shapes')

/** Whether an operation answers with all rows at once. Its server may not know pages, or keep to them. */
export async function isWholeList(path: Path) {
  const { shapes, replies } = await readShapes()
  const position = replies[path]
  return position !== undefined && shapes[position].nothing === '[]'
}

/**
 * Servers say null for what is empty, or leave it out. Here the reply becomes what its type says: null
 * stays only where the type allows it, and where a whole record is missing.
 */
export async function withoutNulls<P extends Path>(path: P, reply: unknown): Promise<Reply<P>> {
  const { shapes, replies } = await readShapes()
  const position = replies[path]
  if (reply != null || position === undefined) return fill(reply, position) as Reply<P>
  const { isNamed, nothing } = shapes[position]
  return isNamed ? null : JSON.parse(nothing)

  function fill(value: unknown, position?: number): unknown {
    if (position === undefined || typeof value !== 'object' || value === null) return value
    const { fields, optional, each } = shapes[position]
    const content = value as Content
    for (const key of Object.keys(fields ?? content)) {
      const came = content[key]
      const of = fields?.[key] ?? each
      if (of === undefined) continue
      if (came !== null && came !== undefined) content[key] = fill(came, of)
      else {
        const nothing = optional?.includes(key) ? undefined : shapes[of].nothing
        const stand = nothing && JSON.parse(nothing)
        if (stand === came) continue
        content[key] = stand
        content[filled] ??= {}
        content[filled][key] = { nothing, came }
      }
    }
    return content
  }
}

/**
 * The JSON that goes to a server. What was filled in and is still the same goes back as it came: a
 * server may refuse an empty text for a date.
 */
export const jsonToSend = (data: unknown): string =>
  JSON.stringify(data, function (this: Content, key, value) {
    const field = this[filled]?.[key]
    return field && JSON.stringify(value) === field.nothing ? field.came : value
  })
