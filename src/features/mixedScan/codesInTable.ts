import { insert, SqlHelper, sql, table, update } from '@/utils/SqlHelper'
import type { TransferCodeRow } from '@/utils/taskTables'
import type { CodeStore } from './codes'

/** In the table of a task; one that is not stored yet has none, and an empty name. */
export function codesInTable<Row extends TransferCodeRow>(name: () => string): CodeStore<Row> {
  const codes = () => table(name())
  const sameCode = (Code: string) => sql`SELECT * FROM ${codes()} WHERE Code = ${Code}`
  return {
    count: () => SqlHelper.QueryTableCount(name()),
    latest: (count = -1) =>
      SqlHelper.QuerySql(sql`SELECT * FROM ${codes()} ORDER BY rowid DESC LIMIT ${count}`),
    find: (Code) => (name() ? SqlHelper.QuerySqlFirst(sameCode(Code)) : null),
    add: (row) => SqlHelper.StoreNew([insert(name(), { ...row })], sameCode(row.Code)),
    change: (row) => SqlHelper.ExecuteSql(update(name(), 'Code', { ...row })),
    remove: (Code) => SqlHelper.ExecuteSql(sql`DELETE FROM ${codes()} WHERE Code = ${Code}`),
  }
}
