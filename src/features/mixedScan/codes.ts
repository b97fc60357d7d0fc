import { ref, shallowRef } from 'vue'
import { insert, SqlHelper, sql, table, update } from '@/utils/device/SqlHelper'
import type { OutCodeRow } from '@/utils/device/taskTables'

/** A code that may belong to any goods. */
export type MixedCode = Pick<OutCodeRow, 'Code' | 'Stack' | 'CreateTime'>

/** How many codes are shown at first. */
const SHOWN = 10

/**
 * The codes of any goods in the table of a task: their number, and the latest ones. The table's name is empty
 * until the task is stored.
 */
export function useMixedCodes<Row extends MixedCode>(name: () => string) {
  const count = ref(0)
  const shown = shallowRef<Row[]>([])
  const codes = () => table(name())
  const sameCode = (Code: string) => sql`SELECT * FROM ${codes()} WHERE Code = ${Code}`
  const latest = (most: number) =>
    SqlHelper.QuerySql<Row>(sql`SELECT * FROM ${codes()} ORDER BY rowid DESC LIMIT ${most}`)

  async function load() {
    count.value = await SqlHelper.QueryTableCount(name())
    shown.value = await latest(SHOWN)
  }

  return {
    count,
    shown,
    load,
    find: async (Code: string) =>
      name() ? SqlHelper.QuerySqlFirst<Row>(sameCode(Code)) : undefined,
    async showAll() {
      shown.value = await latest(-1)
    },

    /** If the code was stored before, returns its row instead of adding a new one. */
    async add(row: Row): Promise<Row | undefined> {
      const known = await SqlHelper.StoreNew<Row>([insert(name(), { ...row })], sameCode(row.Code))
      if (known) return known
      count.value++
      shown.value = [row, ...shown.value.slice(0, SHOWN - 1)]
    },
    async remove(Code: string) {
      await SqlHelper.ExecuteSql(sql`DELETE FROM ${codes()} WHERE Code = ${Code}`)
      await load()
    },
    async change(changed: Row) {
      await SqlHelper.ExecuteSql(update(name(), ['Code'], { ...changed }))
      shown.value = shown.value.map((row) => (row.Code === changed.Code ? changed : row))
    },
  }
}
