/*
 * Computes figures about the stock that is left: its worth, its weight by item name, the materials
 * that run low and the goods that are past or near their expiry date. The figures are limited to
 * the organisations whose records the member sees. Most start from the stock lines that `inStock`
 * selects, while low materials get their totals from `withStock`. Line quantities are in smallest
 * units, so they are divided by the package size before they are shown or weighed.
 */
import dayjs from 'dayjs'
import type { Picking } from '../../src/records/stock'
import { $c } from '../../src/utils/amounts/exact'
import { FomatFloat } from '../../src/utils/QLib/numbers'
import { materials } from '../company/materials'
import { inTonnes } from '../company/trade'
import type { MemberContext } from '../handlers'
import { visibleOrganisations } from '../storedRecords'
import { costOf, groupBy, isInStock, type StockLine, stockWhere, sums } from './index'
import { itemInfo } from './items'
import { withStock } from './materials'

type Source = Picking['ItemSource']

const DAYS_TO_EXPIRY = 30

/** Returns the remaining stock of the organisations whose records a member sees. */
const inStock = (context: MemberContext, ItemSource: Source) =>
  stockWhere(context.world, { ItemSource, StoreID: visibleOrganisations(context) }).filter(
    isInStock,
  )

/**
 * Each line counts with its whole remaining quantity, as `costOf` expects shares of lines.
 */
export const worthOf = (context: MemberContext, ItemSource: Source) =>
  costOf(inStock(context, ItemSource).map((line) => ({ line, count: line.SurplusCount })))

/** Returns the stock in tonnes, by item name. */
export function inventory(
  context: MemberContext,
  ItemSource: Source,
): [name: string, tonnes: number][] {
  // The key is the name, so items with different IDs but the same name are added together.
  const tonnes = new Map<string, number>()
  for (const line of inStock(context, ItemSource)) {
    const { ItemName, Weight, WeightUnit, size } = itemInfo(context.world, line)
    // `Weight` is that of one package: 240 units left at 24 to a package and a weight of 12 make
    // 10 × 12 = 120 in `WeightUnit`, which is then converted to tonnes.
    const weight = inTonnes((line.SurplusCount / size) * Weight, WeightUnit)
    tonnes.set(ItemName, (tonnes.get(ItemName) ?? 0) + weight)
  }
  // Formatting is applied once to each sum, so it can't distort the parts while they are added.
  return [...tonnes].map(([name, sum]) => [name, FomatFloat(sum)])
}

/** Returns the materials whose stock is below their `AlarmCount`. */
export const lowMaterials = (context: MemberContext) =>
  materials(context.world)
    .map((material) =>
      withStock(context.world, material, { StoreID: visibleOrganisations(context) }),
    )
    .filter(({ SurplusCount, AlarmCount }) => SurplusCount < AlarmCount)
    .map(({ ItemName, SurplusCount, AlarmCount, Weight, WeightUnit }) => ({
      ItemName,
      SurplusCount: $c(SurplusCount).multiply(Weight).value,
      AlarmCount: $c(AlarmCount).multiply(Weight).value,
      WeightUnit,
    }))

/**
 * Compares with the present moment, so a date stored with midnight as its time counts as expired
 * from the start of that day.
 */
const isExpired = ({ ExpireDate }: StockLine) => dayjs(ExpireDate).isBefore(dayjs())
/**
 * Expired lines must be excluded first, since their negative difference is also below the limit.
 * The difference is cut to whole days: 29 days and 23 hours count as 29 and match, 30 full days
 * don't.
 */
const isExpiring = (line: StockLine) =>
  !isExpired(line) && dayjs(line.ExpireDate).diff(dayjs(), 'day') < DAYS_TO_EXPIRY

/** Returns stock that has expired or will soon, by item, most urgent first. */
export const oldStock = (
  context: MemberContext,
  ItemSource: Source,
  when: 'expired' | 'expiring',
) =>
  groupBy(
    inStock(context, ItemSource).filter(when === 'expired' ? isExpired : isExpiring),
    ({ ItemID }) => ItemID,
  )
    .map((lines) => {
      // The lines of a group share their `ItemID`, so the first one can describe the item.
      const { ItemName, Specification, Unit, size } = itemInfo(context.world, lines[0])
      // The earliest expiry date in the group is both shown and used for sorting, so one old batch
      // moves the whole item up.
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
