/**
 * An administrative division and its code by GB/T 2260, as extended by the National Bureau of Statistics.
 * The divisions in `regions.json` are those of 2023.
 */
export interface Region {
  code: string
  name: string
  childs?: Region[]
}

/** Province, city and county, as a six-digit division code or by their full or partial names. */
export type DefaultRegion = string | (string | null | undefined)[] | null

export const loadProvinces = async (): Promise<Region[]> => (await import('./regions.json')).default

/** Returns the lists for the picker's three columns. A position beyond its list counts as the first. */
export function columnsAt(provinces: Region[], positions: number[]): Region[][] {
  const below = (regions: Region[], position: number) =>
    (regions[position] ?? regions[0])?.childs ?? []
  const cities = below(provinces, positions[0])
  return [provinces, cities, below(cities, positions[1])]
}

/** Returns the picker positions for a region. Columns that it doesn't specify stay where they are. */
export function positionsOf(
  region: DefaultRegion | undefined,
  provinces: Region[],
  current: number[],
): number[] {
  if (region == null || (typeof region === 'string' && region.length !== 6)) return current
  const positions = [...current]
  let regions = provinces
  for (const level of [0, 1, 2]) {
    const position = regions.findIndex(({ code, name }) =>
      typeof region === 'string'
        ? code === region.slice(0, 2 * (level + 1))
        : region[level] != null && name.includes(region[level]),
    )
    if (position < 0) return level === 0 ? [0, 0, 0] : positions
    positions[level] = position
    regions = regions[position].childs ?? []
  }
  return positions
}

const below = (regions: Region[]) => regions.flatMap(({ childs = [] }) => childs)

/** Whether an address begins with a region. "县" only counts before one of its counties: 县前街 is a street. */
const begins = (address: string, { name, childs = [] }: Region) =>
  address.startsWith(name) &&
  (name.length > 1 || childs.some((region) => address.startsWith(name + region.name)))

/** Separates the region at the start of an address, whose province or city may be missing, from the street. */
export function splitAddress(address: string, provinces: Region[]) {
  const region: string[] = []
  let street = address.trimStart()
  let regions = provinces
  for (;;) {
    const next = [...regions, ...below(regions)].find((one) => begins(street, one))
    if (!next) return { region, street }
    const missing = regions.find(({ childs = [] }) => childs.includes(next))
    if (missing) region.push(missing.name)
    region.push(next.name)
    street = street.slice(next.name.length).trimStart()
    regions = next.childs ?? []
  }
}

/** Removes the region at the start of an address, or only its county if that is one of `counties`. */
export function streetOf(address: string, provinces: Region[], counties: string[] = []): string {
  const { region, street } = splitAddress(address, provinces)
  const county = region.length === 0 && counties.find((name) => name && street.startsWith(name))
  return county ? street.slice(county.length).trimStart() : street
}
