import { settings } from './company/settings'
import { Refusal, type Signed } from './handlers'
import { isAmong } from './paging'
import { type World, worldState } from './world'

/** How the servers fill fields that no screen may set. */
type Owned<Row> = { [Field in keyof Row]?: (visit: Signed) => Row[Field] }

/**
 * The handlers by which screens keep the records of a list. What comes back of a record may be all of
 * it: the fields that the servers own stay as they are.
 */
export function kept<Row extends object, Id extends keyof Row>(
  rows: (world: World) => Row[],
  id: Id,
  owned: Owned<Row> & Required<Pick<Owned<Row>, Id>> & { StoreID?: unknown },
) {
  function find(query: Pick<Row, Id>, world: World): Row {
    const row = rows(world).find((other) => String(other[id]) === String(query[id]))
    if (!row) throw new Refusal(-1, '记录不存在，可能已被删除')
    return row
  }

  /** For whoever changes it. */
  function readOwn(query: Pick<Row, Id>, visit: Signed): Row {
    const row = find(query, visit.world) as Row & { StoreID?: number }
    if (owned.StoreID === ownOrganisation) assertOwn(row.StoreID, visit)
    return row
  }

  const added = new WeakMap<Row, number>()
  const open = (sent: Partial<Row>) =>
    Object.fromEntries(Object.entries(sent).filter(([field]) => !(field in owned))) as Partial<Row>

  return {
    /** All of them; what people have added comes first, the latest before the others. */
    list: (world: World): Row[] =>
      rows(world).toSorted((one, other) => (added.get(other) ?? 0) - (added.get(one) ?? 0)),
    read: (query: Pick<Row, Id>, { world }: Pick<Signed, 'world'>): Row => find(query, world),
    readOwn,
    create(sent: Partial<Row>, visit: Signed): Row {
      const fields = Object.keys(owned) as (keyof Row)[]
      const filled = Object.fromEntries(fields.map((field) => [field, owned[field]?.(visit)]))
      const row = { ...open(sent), ...filled } as Row
      added.set(row, rows(visit.world).push(row))
      return row
    },
    modify: (sent: Partial<Row> & Pick<Row, Id>, visit: Signed): Row =>
      Object.assign(readOwn(sent, visit), open(sent)),
    remove(query: Pick<Row, Id>, visit: Signed) {
      const all = rows(visit.world)
      all.splice(all.indexOf(readOwn(query, visit)), 1)
      return null
    },
  }
}

/** Takes rows away from the list that holds them. */
export function drop<Row>(rows: Row[], isGone: (row: Row) => boolean) {
  rows.splice(0, rows.length, ...rows.filter((row) => !isGone(row)))
}

const numbers = worldState('numbers', () => ({ last: 9000 }))

/** A number that no record of this world ever had. */
export const newNumber = ({ world }: Pick<Signed, 'world'>) => ++numbers(world).last

export const ownOrganisation = ({ member }: Signed) => member.CurrentStoreID

/** The organisations whose records a member sees, joined by ","; undefined for all. */
export const seenBy = ({ world, member }: Pick<Signed, 'world' | 'member'>) =>
  settings(world).EnableStoreOrg !== '1' || member.IsSuper === 1
    ? undefined
    : member.OrgIDs.join(',')

/** Whether a member sees a record. */
export function isSeen(visit: Pick<Signed, 'world' | 'member'>) {
  const organisations = seenBy(visit)
  return ({ StoreID }: { StoreID: number }) => !organisations || isAmong(StoreID, organisations)
}

export const isOwn = (StoreID: number | undefined, visit: Signed) =>
  settings(visit.world).EnableStoreOrg !== '1' || StoreID === ownOrganisation(visit)

/** Each organisation of a divided company changes its own records only. */
export function assertOwn(StoreID: number | undefined, visit: Signed) {
  if (!isOwn(StoreID, visit)) throw new Refusal(-1, '不能变更其他组织的记录')
}
