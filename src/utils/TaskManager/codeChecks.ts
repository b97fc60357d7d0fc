import type { CheckedLine, CodeCheck, ScannedCode } from '@/records/saleOut'
import { store } from '@/store'
import { SqlHelper, sql, table } from '../device/SqlHelper'
import { outCodeTable, type TaskLine, TaskType } from '../device/taskTables'
import { ShowToast } from '../QLib/feedback'
import { waitForAnswer } from '../servers/request'

export type Wanting = Pick<TaskLine, 'SaleCount' | 'RevokeCount'>

/** `Codes` is set if the line of a mixed scan holds the codes itself. */
export interface LineToCheck extends Omit<CheckedLine, 'Codes'>, Wanting {
  Codes?: ScannedCode[]
}

interface Task extends Omit<CodeCheck, 'Products' | 'IsFromCode' | 'IsCloudTask'> {
  Products: LineToCheck[]
}

/**
 * Has the servers check a task with its codes. Returns undefined, and tells the user, if there are no codes
 * or they can't be read. Throws if the servers refuse, which the caller has to tell the user.
 */
export const checkCodes = <T extends Task, Result>(
  task: T,
  post: (request: T & CodeCheck) => Promise<Result>,
): Promise<Result | undefined> =>
  waitForAnswer('核验中...', async () => {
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

export async function codesIn(codeTable: string): Promise<string[]> {
  const rows = await SqlHelper.QuerySql<{ Code: string }>(sql`SELECT Code FROM ${table(codeTable)}`)
  return rows.map(({ Code }) => Code)
}

/** Returns a copy of the task with the codes of each line, as the servers check it. */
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

/** Identifies the product and package to which a code or line belongs. */
export const lineKey = ({
  ProductNum,
  ProductPackageID,
}: Pick<ScannedCode, 'ProductNum' | 'ProductPackageID'>) => `${ProductNum} ${ProductPackageID}`

/** Returns how many packages a line asks for. */
export const wantedOf = ({ SaleCount, RevokeCount }: Wanting) =>
  Number(SaleCount ?? RevokeCount ?? 0)

/** Returns how many packages a code stands for: all on the pallet if it is marked as one. */
export function packageCount({ Stack }: Pick<ScannedCode, 'Stack'>): number {
  const { StackPackageCount } = store.SysConfig
  return Stack === '1' && StackPackageCount > 0 ? StackPackageCount : 1
}

/** Assigns each code to one line. Lines that ask for the same goods are filled one after the other. */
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
    one.missing -= packageCount(row)
  }
  return lines.map(({ line, Codes }) => ({ ...line, Codes, CollectCount: Codes.length }))
}
