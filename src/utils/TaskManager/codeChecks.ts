import type { CheckedLine, CodeCheck, ScannedCode } from '@/records/saleOut'
import { masked } from '@/screen'
import { ShowToast } from '../QLib/feedback'
import { SqlHelper, sql, table } from '../SqlHelper'
import { outCodeTable, TaskType } from '../taskTables'

/** A line of a mixed scan may hold the codes itself. */
export interface LineToCheck extends Omit<CheckedLine, 'Codes'> {
  Codes?: ScannedCode[]
}

interface Task {
  TaskID: string
  Type: number
  Products: LineToCheck[]
}

/**
 * Sends a task with its codes to be checked. Undefined when there are none, or this device can't read
 * them, which it says. A refusal fails; the caller tells it.
 */
export const checkCodes = <T extends Task, Result>(
  task: T,
  post: (request: T & CodeCheck) => Promise<Result>,
): Promise<Result | undefined> =>
  masked('核验中...', async () => {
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

async function linesWithCodes({ TaskID, Products }: Task): Promise<CheckedLine[]> {
  const codes = new Map<string, ScannedCode[]>(Products.map((line) => [lineKey(line), []]))
  const rows = await SqlHelper.QuerySql<ScannedCode>(
    sql`SELECT Code, Stack, ProductNum, ProductPackageID FROM ${table(outCodeTable(TaskID))}`,
  )
  for (const row of rows) codes.get(lineKey(row))?.push(row)
  return Products.map((line) => {
    const Codes = codes.get(lineKey(line)) ?? []
    return { ...line, Codes, CollectCount: Codes.length }
  })
}
