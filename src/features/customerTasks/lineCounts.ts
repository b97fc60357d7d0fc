import { store } from '@/store'
import { SqlHelper, sql, table } from '@/utils/SqlHelper'
import { lineKey } from '@/utils/TaskManager/codeChecks'
import type { OutCodeRow } from '@/utils/taskTables'

/** A product line of a task whose codes are collected line by line. */
export interface ScannedLine {
  ProductBrand: string
  ProductName: string
  ProductNum: number
  ProductPackage: string
  ProductPackageID: string
  PackageUnit: string
  /** The package level whose codes the line takes. */
  ScanCodeLevel: number
  /** In packages. */
  CollectCount: number
}

type LineOfCode = Parameters<typeof lineKey>[0]

export const isOfLine = (code: LineOfCode, line: LineOfCode) => lineKey(code) === lineKey(line)

/** A code marked as a pallet stands for all the packages on it. */
export function packagesOf({ Stack }: Pick<OutCodeRow, 'Stack'>): number {
  const { StackPackageCount } = store.SysConfig
  return Stack === '1' && StackPackageCount > 0 ? StackPackageCount : 1
}

/** Makes each line's count that of its stored codes. */
export async function countLines(lines: ScannedLine[], codeTable: string) {
  const groups = await SqlHelper.QuerySql<OutCodeRow & { Count: number }>(
    sql`SELECT ProductNum, ProductPackageID, Stack, count(*) AS Count FROM ${table(codeTable)}
      GROUP BY ProductNum, ProductPackageID, Stack`,
  )
  for (const line of lines)
    line.CollectCount = groups
      .filter((group) => isOfLine(group, line))
      .reduce((sum, group) => sum + group.Count * packagesOf(group), 0)
}
