import { $c } from '@/utils/amounts/exact'
import { SqlHelper, sql, table } from '@/utils/device/SqlHelper'
import type { OutCodeRow } from '@/utils/device/taskTables'
import { shownCount } from '@/utils/QLib/numbers'
import { lineKey, packageCount, type Wanting, wantedOf } from '@/utils/TaskManager/codeChecks'

/** A product line of a task that is collected line by line. */
export interface ScannedLine {
  ProductBrand: string
  ProductName: string
  ProductNum: number
  ProductPackage: string
  ProductPackageID: string
  PackageUnit: string
  /** Package level of the codes that the line takes. */
  ScanCodeLevel: number
  /** In packages. */
  CollectCount: number
}

/** Needed because forms can also store tasks without lines. */
export const NO_LINES = '任务没有产品，请先编辑任务'

/** Tells how much more a line holds than it asks for. Empty if it doesn't. */
export const excessText = ({ CollectCount, PackageUnit }: ScannedLine, wanted: number) =>
  CollectCount > wanted
    ? `比任务多${shownCount($c(CollectCount).subtract(wanted).value)}${PackageUnit}`
    : ''

/** Tells how much less a line holds than it asks for. Empty if it doesn't. */
export const shortageText = (
  { ProductName, CollectCount, PackageUnit }: ScannedLine,
  wanted: number,
) =>
  CollectCount < wanted
    ? `${ProductName}还缺${shownCount($c(wanted).subtract(CollectCount).value)}${PackageUnit}`
    : ''

type LineOfCode = Parameters<typeof lineKey>[0]

export const isOfLine = (code: LineOfCode, line: LineOfCode) => lineKey(code) === lineKey(line)

/**
 * Sets the count of each line from the stored codes. If several lines ask for the same goods, they are filled
 * in order, and the last one takes the rest.
 */
export async function countLines(lines: (ScannedLine & Wanting)[], codeTable: string) {
  const groups = await SqlHelper.QuerySql<OutCodeRow & { Count: number }>(
    sql`SELECT ProductNum, ProductPackageID, Stack, count(*) AS Count FROM ${table(codeTable)}
      GROUP BY ProductNum, ProductPackageID, Stack`,
  )
  const left = new Map<string, number>()
  for (const group of groups) {
    const key = lineKey(group)
    left.set(key, (left.get(key) ?? 0) + group.Count * packageCount(group))
  }
  for (const [i, line] of lines.entries()) {
    const there = left.get(lineKey(line)) ?? 0
    const isLast = !lines.slice(i + 1).some((other) => isOfLine(other, line))
    line.CollectCount = isLast ? there : Math.min(there, wantedOf(line))
    left.set(lineKey(line), there - line.CollectCount)
  }
}
