export type PageParams = Record<string, string>

type Value = string | number | boolean | null | undefined

/** Returns the address of a page, with its parameters encoded. `path` may have a query already. */
export function address(path: string, params: Record<string, Value> = {}): string {
  const pairs = Object.entries(params).map(
    ([key, value]) => `${key}=${encodeURIComponent(value ?? '')}`,
  )
  if (pairs.length === 0) return path
  return path + (path.includes('?') ? '&' : '?') + pairs.join('&')
}

export function readAddress(text: string): { path: string; params: PageParams } {
  const mark = text.indexOf('?')
  if (mark < 0) return { path: text, params: {} }
  const pairs = text
    .slice(mark + 1)
    .split('&')
    .filter(Boolean)
  return {
    path: text.slice(0, mark),
    params: Object.fromEntries(
      pairs.map((pair) => {
        const [key, ...value] = pair.split('=')
        return [key, decoded(value.join('='))]
      }),
    ),
  }
}

// Addresses in menus are typed by people: a stray "%" must not keep a page from opening.
function decoded(value: string) {
  try {
    return decodeURIComponent(value)
  } catch {
    return value
  }
}
