import { formatTime } from '@/utils/QLib/dates'
import { insert, SqlHelper, sql, table } from '@/utils/SqlHelper'
import type { OutCodeRow } from '@/utils/taskTables'
import { packagesOf, type ScannedLine } from './lineCounts'

const SHOWN = 10

/** The latest codes that were collected for a line, newest first. */
export const latestCodes = (
  codeTable: string,
  { ProductNum, ProductPackageID }: Pick<ScannedLine, 'ProductNum' | 'ProductPackageID'>,
) =>
  SqlHelper.QuerySql<OutCodeRow>(
    sql`SELECT * FROM ${table(codeTable)}
      WHERE ProductNum = ${ProductNum} AND ProductPackageID = ${ProductPackageID}
      ORDER BY rowid DESC LIMIT ${SHOWN}`,
  )

export const withNewest = (newest: OutCodeRow, codes: OutCodeRow[]) => [
  newest,
  ...codes.slice(0, SHOWN - 1),
]

/** Stores a code for a line, and counts it there. */
export async function addCode(
  codeTable: string,
  line: ScannedLine,
  Code: string,
  isPallet = false,
): Promise<OutCodeRow> {
  const row: OutCodeRow = {
    Code,
    Stack: isPallet ? '1' : '0',
    ProductNum: line.ProductNum,
    ProductPackageID: line.ProductPackageID,
    CreateTime: formatTime(new Date()),
  }
  await SqlHelper.ExecuteSql(insert(codeTable, { ...row }))
  line.CollectCount += packagesOf(row)
  return row
}
