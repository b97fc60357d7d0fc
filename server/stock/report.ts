import dayjs from 'dayjs'
import type { Picking } from '../../src/records/stock'
import { $c } from '../../src/utils/amounts/exact'
import { FomatFloat } from '../../src/utils/QLib/numbers'
import { materials } from '../company/materials'
import { inTonnes } from '../company/trade'
import type { Signed } from '../handlers'
import { seenBy } from '../kept'
import { costOf, groups, isThere, type StockLine, stockAt, sums } from './index'
import { withStock } from './materials'
import { asItem } from './wares'

type Source = Picking['ItemSource']

const DAYS_TO_EXPIRY = 30

/** Returns the remaining stock of the organisations whose records a member sees. */
const inStock = (visit: Signed, ItemSource: Source) =>
  stockAt(visit.world, { ItemSource, StoreID: seenBy(visit) }).filter(isThere)

export const worthOf = (visit: Signed, ItemSource: Source) =>
  costOf(inStock(visit, ItemSource).map((line) => ({ line, count: line.SurplusCount })))

/** Returns the stock in tonnes, by item name. */
export function inventory(visit: Signed, ItemSource: Source): [name: string, tonnes: number][] {
  const tonnes = new Map<string, number>()
  for (const line of inStock(visit, ItemSource)) {
    const { ItemName, Weight, WeightUnit, size } = asItem(visit.world, line)
    const weight = inTonnes((line.SurplusCount / size) * Weight, WeightUnit)
    tonnes.set(ItemName, (tonnes.get(ItemName) ?? 0) + weight)
  }
  return [...tonnes].map(([name, sum]) => [name, FomatFloat(sum)])
}

/** Returns the materials whose stock is below their `AlarmCount`. */
export const lowMaterials = (visit: Signed) =>
  materials(visit.world)
    .map((material) => withStock(visit.world, material, { StoreID: seenBy(visit) }))
    .filter(({ SurplusCount, AlarmCount }) => SurplusCount < AlarmCount)
    .map(({ ItemName, SurplusCount, AlarmCount, Weight, WeightUnit }) => ({
      ItemName,
      SurplusCount: $c(SurplusCount).multiply(Weight).value,
      AlarmCount: $c(AlarmCount).multiply(Weight).value,
      WeightUnit,
    }))

const isExpired = ({ ExpireDate }: StockLine) => dayjs(ExpireDate).isBefore(dayjs())
const isExpiring = (line: StockLine) =>
  !isExpired(line) && dayjs(line.ExpireDate).diff(dayjs(), 'day') < DAYS_TO_EXPIRY

/** Returns stock that has expired or will soon, by item, most urgent first. */
export const oldStock = (visit: Signed, ItemSource: Source, when: 'expired' | 'expiring') =>
  groups(
    inStock(visit, ItemSource).filter(when === 'expired' ? isExpired : isExpiring),
    ({ ItemID }) => ItemID,
  )
    .map((lines) => {
      const { ItemName, Specification, Unit, size } = asItem(visit.world, lines[0])
      const { SurplusCount, MinExpireDate: MinDate } = sums(lines)
      return {
        ItemName,
        Name: ItemName,
        ProductPackageName: Specification,
        Unit,
        PackageUnit: Unit,
        MinDate,
        SurplusCount: FomatFloat(SurplusCount / size),
      }
    })
    .sort((one, other) => (one.MinDate < other.MinDate ? -1 : 1))
