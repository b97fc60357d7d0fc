import type { PageQuery } from '../../src/records/operations'
import { factoryOrg } from '../company/organisations'
import type { MemberContext } from '../handlers'
import { page } from '../paging'
import { newNumber, ownOrganisation, recordHandlers } from '../storedRecords'
import { type World, worldState } from '../world'

/** A list of records that can only be added and queried, newest first. Date ranges filter by `date`. */
export function recordBook<Row extends { ID: number }>(
  name: string,
  opening: (world: World) => Omit<Row, 'ID'>[],
  date: keyof Row,
  searched: (keyof Row)[],
) {
  const rows = worldState(name, (world) =>
    opening(world).map(
      (row, index) => ({ ...row, ID: 1 + index, StoreID: factoryOrg }) as unknown as Row,
    ),
  )
  const owned = { ID: newNumber, StoreID: ownOrganisation }
  const records = recordHandlers<Row, 'ID'>(rows, 'ID', owned as never)
  return {
    list: records.list,
    query: (
      query: Partial<PageQuery>,
      { world }: MemberContext,
      isWanted: (row: Row) => boolean = () => true,
    ) => page(records.list(world).filter(isWanted), query, searched, date),
    create: records.create,
  }
}
