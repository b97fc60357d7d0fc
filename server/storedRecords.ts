import { settings } from './company/settings'
import { type MemberContext, Refusal } from './handlers'
import { isAmong } from './paging'
import { type World, worldState } from './world'

/** Functions that fill the fields that only the servers may set. */
type ServerFields<Row> = { [Field in keyof Row]?: (context: MemberContext) => Row[Field] }

/**
 * Returns handlers that list, create, change and remove records. Requests may contain whole records: fields
 * in `serverFields` are ignored.
 */
export function recordHandlers<Row extends object, Id extends keyof Row>(
  rows: (world: World) => Row[],
  id: Id,
  serverFields: ServerFields<Row> & Required<Pick<ServerFields<Row>, Id>> & { StoreID?: unknown },
) {
  function find(query: Pick<Row, Id>, world: World): Row {
    const row = rows(world).find((other) => String(other[id]) === String(query[id]))
    if (!row) throw new Refusal(-1, '记录不存在，可能已被删除')
    return row
  }

  /** Like `find`, for changes. Throws if the record belongs to another organisation. */
  function readOwn(query: Pick<Row, Id>, context: MemberContext): Row {
    const row = find(query, context.world) as Row & { StoreID?: number }
    if (serverFields.StoreID === ownOrganisation) assertOwn(row.StoreID, context)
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
    Object.fromEntries(
      Object.entries(sent).filter(([field]) => !(field in serverFields)),
    ) as Partial<Row>

  return {
    /** Returns all records. Those added later come first, newest first. */
    list: (world: World): Row[] =>
      rows(world).toSorted((one, other) => (added.get(other) ?? 0) - (added.get(one) ?? 0)),
    read: (query: Pick<Row, Id>, { world }: Pick<MemberContext, 'world'>): Row =>
      find(query, world),
    readOwn,
    add,
    create(sent: Partial<Row>, context: MemberContext): Row {
      const fields = Object.keys(serverFields) as (keyof Row)[]
      const filled = Object.fromEntries(
        fields.map((field) => [field, serverFields[field]?.(context)]),
      )
      return add({ ...open(sent), ...filled } as Row, context.world)
    },
    modify: (sent: Partial<Row> & Pick<Row, Id>, context: MemberContext): Row =>
      Object.assign(readOwn(sent, context), open(sent)),
    remove(query: Pick<Row, Id>, context: MemberContext) {
      const all = rows(context.world)
      all.splice(all.indexOf(readOwn(query, context)), 1)
      return null
    },
  }
}

export function removeWhere<Row>(rows: Row[], isGone: (row: Row) => boolean) {
  rows.splice(0, rows.length, ...rows.filter((row) => !isGone(row)))
}

const numbers = worldState('numbers', () => ({ last: 9000 }))

/** Returns a number that was never used in this world. */
export const newNumber = ({ world }: Pick<MemberContext, 'world'>) => ++numbers(world).last

export const ownOrganisation = ({ member }: MemberContext) => member.CurrentStoreID

/** Returns the comma-separated ids of the organisations whose records a member sees; undefined for all. */
export const visibleOrganisations = ({ world, member }: Pick<MemberContext, 'world' | 'member'>) =>
  settings(world).EnableStoreOrg !== '1' || member.IsSuper === 1
    ? undefined
    : member.OrgIDs.join(',')

export function isVisibleTo(context: Pick<MemberContext, 'world' | 'member'>) {
  const organisations = visibleOrganisations(context)
  return ({ StoreID }: { StoreID: number }) => !organisations || isAmong(StoreID, organisations)
}

export const isOwn = (StoreID: number | undefined, context: MemberContext) =>
  settings(context.world).EnableStoreOrg !== '1' || StoreID === ownOrganisation(context)

/** Throws if a record belongs to another organisation, as only its owner may change it. */
export function assertOwn(StoreID: number | undefined, context: MemberContext) {
  if (!isOwn(StoreID, context)) throw new Refusal(-1, '不能变更其他组织的记录')
}
