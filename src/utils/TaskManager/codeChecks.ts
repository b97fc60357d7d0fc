import type { CheckedLine, CodeCheck, ScannedCode } from '@/records/saleOut'
import { store } from '@/store'
import { ShowToast } from '../QLib/feedback'
import { checking } from '../request'
import { SqlHelper, sql, table } from '../SqlHelper'
import { outCodeTable, type TaskLine, TaskType } from '../taskTables'

export type Wanting = Pick<TaskLine, 'SaleCount' | 'RevokeCount'>

/** A line of a mixed scan may hold the codes itself. */
export interface LineToCheck extends Omit<CheckedLine, 'Codes'>, Wanting {
  Codes?: ScannedCode[]
}

interface Task extends Omit<CodeCheck, 'Products' | 'IsFromCode' | 'IsCloudTask'> {
  Products: LineToCheck[]
}

/**
 * Sends a task with its codes to be checked. Undefined when the task has no codes, or
 * this device can't read them, which the user is told. A refusal by the servers fails; the caller tells it.
 */
export const checkCodes = <T extends Task, Result>(
  task: T,
  post: (request: T & CodeCheck) => Promise<Result>,
): Promise<Result | undefined> =>
  checking('核验中...', async () => {
    let request: T & CodeCheck
    try {
      request = await withCodes(task)
    } catch {
      ShowToast.bad('读取扫码记录失败')
      return undefined
    }
    if (!request.Products.some(({ Codes }) => Codes?.length)) {
      ShowToast.bad('任务没有数码信息', 'tts')
      return undefined
    }
    return post(request)
  })

/** The codes in the table of a task. */
export async function codesIn(codeTable: string): Promise<string[]> {
  const rows = await SqlHelper.QuerySql<{ Code: string }>(sql`SELECT Code FROM ${table(codeTable)}`)
  return rows.map(({ Code }) => Code)
}

/** A copy of a task as the servers check it, each line with its codes; the task stays as it is. */
async function withCodes<T extends Task>(task: T): Promise<T & CodeCheck> {
  const isMixed = task.Type === TaskType.mixedScan
  const Products = await (isMixed ? mixedLine(task) : linesWithCodes(task))
  return { ...task, Products, IsFromCode: 1, IsCloudTask: isMixed ? 0 : task.Type }
}

async function mixedLine({ TaskID, Products: [line] }: Task): Promise<CheckedLine[]> {
  if (line.Codes?.length) return [{ ...line, Codes: line.Codes }]
  const Codes = await SqlHelper.QuerySql<ScannedCode>(
    sql`SELECT Code, Stack FROM ${table(outCodeTable(TaskID))}`,
  )
  return [{ ...line, Codes, CollectCount: Codes.length }]
}

/** Codes and lines of the same product and package belong together. */
export const lineKey = ({
  ProductNum,
  ProductPackageID,
}: Pick<ScannedCode, 'ProductNum' | 'ProductPackageID'>) => `${ProductNum} ${ProductPackageID}`

/** Packages that a line asks for. */
export const wantedOf = ({ SaleCount, RevokeCount }: Wanting) =>
  Number(SaleCount ?? RevokeCount ?? 0)

/** A code marked as a pallet stands for all the packages on it. */
export function packagesOf({ Stack }: Pick<ScannedCode, 'Stack'>): number {
  const { StackPackageCount } = store.SysConfig
  return Stack === '1' && StackPackageCount > 0 ? StackPackageCount : 1
}

/** Each code goes to one line: where several ask for the same goods, they are filled in their order. */
async function linesWithCodes({ TaskID, Products }: Task): Promise<CheckedLine[]> {
  const lines = Products.map((line) => ({
    line,
    missing: wantedOf(line),
    Codes: [] as ScannedCode[],
  }))
  const byGoods = new Map<string, typeof lines>()
  for (const one of lines) {
    const key = lineKey(one.line)
    byGoods.set(key, [...(byGoods.get(key) ?? []), one])
  }
  const rows = await SqlHelper.QuerySql<ScannedCode>(
    sql`SELECT Code, Stack, ProductNum, ProductPackageID FROM ${table(outCodeTable(TaskID))}`,
  )
  for (const row of rows) {
    const same = byGoods.get(lineKey(row))
    const one = same?.find(({ missing }) => missing > 0) ?? same?.[same.length - 1]
    if (!one) continue
    one.Codes.push(row)
    one.missing -= packagesOf(row)
  }
  return lines.map(({ line, Codes }) => ({ ...line, Codes, CollectCount: Codes.length }))
}
