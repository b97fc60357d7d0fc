import { settings } from './company/settings'
import { Refusal, type Signed } from './handlers'
import { isAmong } from './paging'
import { type World, worldState } from './world'

/** Functions that fill the fields that only the servers may set. */
type Owned<Row> = { [Field in keyof Row]?: (visit: Signed) => Row[Field] }

/**
 * Returns handlers that list, create, change and remove records. Requests may contain whole records: fields
 * in `owned` are ignored.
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

  /** Like `find`, for changes. Throws if the record belongs to another organisation. */
  function readOwn(query: Pick<Row, Id>, visit: Signed): Row {
    const row = find(query, visit.world) as Row & { StoreID?: number }
    if (owned.StoreID === ownOrganisation) assertOwn(row.StoreID, visit)
    return row
  }

  const added = new WeakMap<Row, number>()
  let additions = 0
  function add(row: Row, world: World): Row {
    rows(world).push(row)
    added.set(row, ++additions)
    return row
  }
  const open = (sent: Partial<Row>) =>
    Object.fromEntries(Object.entries(sent).filter(([field]) => !(field in owned))) as Partial<Row>

  return {
    /** Returns all records. Those added later come first, newest first. */
    list: (world: World): Row[] =>
      rows(world).toSorted((one, other) => (added.get(other) ?? 0) - (added.get(one) ?? 0)),
    read: (query: Pick<Row, Id>, { world }: Pick<Signed, 'world'>): Row => find(query, world),
    readOwn,
    add,
    create(sent: Partial<Row>, visit: Signed): Row {
      const fields = Object.keys(owned) as (keyof Row)[]
      const filled = Object.fromEntries(fields.map((field) => [field, owned[field]?.(visit)]))
      return add({ ...open(sent), ...filled } as Row, visit.world)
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

/** Removes rows from a list in place. */
export function drop<Row>(rows: Row[], isGone: (row: Row) => boolean) {
  rows.splice(0, rows.length, ...rows.filter((row) => !isGone(row)))
}

const numbers = worldState('numbers', () => ({ last: 9000 }))

/** Returns a number that was never used in this world. */
export const newNumber = ({ world }: Pick<Signed, 'world'>) => ++numbers(world).last

export const ownOrganisation = ({ member }: Signed) => member.CurrentStoreID

/** Returns the comma-separated ids of the organisations whose records a member sees; undefined for all. */
export const seenBy = ({ world, member }: Pick<Signed, 'world' | 'member'>) =>
  settings(world).EnableStoreOrg !== '1' || member.IsSuper === 1
    ? undefined
    : member.OrgIDs.join(',')

/** Returns a test for records that a member may see. */
export function isSeen(visit: Pick<Signed, 'world' | 'member'>) {
  const organisations = seenBy(visit)
  return ({ StoreID }: { StoreID: number }) => !organisations || isAmong(StoreID, organisations)
}

export const isOwn = (StoreID: number | undefined, visit: Signed) =>
  settings(visit.world).EnableStoreOrg !== '1' || StoreID === ownOrganisation(visit)

/** Throws if a record belongs to another organisation, as only its owner may change it. */
export function assertOwn(StoreID: number | undefined, visit: Signed) {
  if (!isOwn(StoreID, visit)) throw new Refusal(-1, '不能变更其他组织的记录')
}
