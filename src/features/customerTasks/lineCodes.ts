import { SqlHelper, sql, table } from '@/utils/device/SqlHelper'
import type { OutCodeRow } from '@/utils/device/taskTables'
import { formatTime } from '@/utils/QLib/dates'
import type { ScannedLine } from './lineCounts'

const SHOWN = 10

/** Returns the latest codes collected for a line, newest first. */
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

/** Returns the row for a code that is being scanned for a line. */
export const newCode = (
  { ProductNum, ProductPackageID }: ScannedLine,
  Code: string,
  isPallet = false,
): OutCodeRow => ({
  Code,
  Stack: isPallet ? '1' : '0',
  ProductNum,
  ProductPackageID,
  CreateTime: formatTime(new Date()),
})
