import { refusalBy } from '@/features/scanning/refusals'
import { isSameId } from '@/records/ids'
import { type CodeInfo, type CodeRecord, CodeState, type TracedBatch } from '@/records/trace'
import { store } from '@/store'
import { CodeLevel, CodePL } from '@/utils/QLib/codes'
import { ShowToast } from '@/utils/QLib/feedback'
import { noToastOfScan, Post, ServerFailure } from '@/utils/servers/request'

/** A code that was collected in production. */
export interface ProducedCodeInfo extends CodeInfo {
  Code: CodeRecord
  Produce: TracedBatch
}

/** Returns what the servers know about a code, or why they refuse to tell. */
export async function lookUpCode(Code: string): Promise<CodeInfo | string> {
  try {
    const wanted = { Code, IncludeCodePackage: 1 } as const
    const info = await Post('/api/TraceCode/QueryCodeInfo', wanted, noToastOfScan)
    return info ?? {}
  } catch (error) {
    if (error instanceof ServerFailure) return refusalBy(error)
    throw error
  }
}

/** Reads the code of existing goods. Otherwise returns a message; `notProduced` if never collected. */
export async function readProduced(
  code: string,
  notProduced: string,
): Promise<ProducedCodeInfo | string> {
  const info = await lookUpCode(code)
  if (typeof info === 'string') return info
  if (!info.Produce || !info.Code) return notProduced
  return info.Code.Status === CodeState.broken
    ? '当前产品已是【报损】状态无法继续操作'
    : (info as ProducedCodeInfo)
}

/** Returns the level of the code's package or, if unknown, that of the code or its batch. */
export const levelOf = ({ CodePackage, Code, Produce }: CodeInfo) =>
  Number.parseInt(CodePackage?.PackageLevel ?? '', 10) ||
  CodeLevel(Code?.Code) ||
  Number.parseInt(Produce?.ProductPackageName ?? '', 10)

/** Whether a new code can replace the old one, as far as it tells its product and level. */
export function canReplace(code: string, old: CodeInfo): boolean {
  const { CheckProduct, CheckLevel } = store.SysConfig
  const { ProductNum, Level } = CodePL(code)
  return (
    code !== old.Code?.Code &&
    !(CheckProduct && ProductNum !== 0 && !isSameId(ProductNum, old.Product?.ProductNum)) &&
    !(CheckLevel && Level !== 0 && Level !== levelOf(old))
  )
}

export const sayGood = (message: string) => ShowToast.good(message, 'tts')
