import { isSameId } from '@/records/ids'
import { type CodeInfo, type CodeRecord, CodeState, type TracedBatch } from '@/records/trace'
import { store } from '@/store'
import { CodeLevel, CodePL } from '@/utils/QLib/codes'
import { refuseScan, ShowToast } from '@/utils/QLib/feedback'
import { Post, quiet, ServerFailure } from '@/utils/request'

/** A code that production has collected. */
export interface Produced extends CodeInfo {
  Code: CodeRecord
  Produce: TracedBatch
}

/** What the servers know of a code; nothing when they don't tell, which the user has been told. */
export async function readCode(Code: string): Promise<CodeInfo | undefined> {
  try {
    const info = await Post('/api/TraceCode/QueryCodeInfo', { Code, IncludeCodePackage: 1 }, quiet)
    return info ?? {}
  } catch (error) {
    if (!(error instanceof ServerFailure)) throw error
    // `Post` says nothing while the app also reads something by itself.
    if (!error.isExpiry) refuseScan(error.reason)
    return undefined
  }
}

/** Reads a code of goods that are there; others are refused aloud, those never collected with a reason. */
export async function readProduced(
  code: string,
  notProduced: string,
): Promise<Produced | undefined> {
  const info = await readCode(code)
  if (!info) return undefined
  if (!info.Produce || !info.Code) refuseScan(notProduced)
  else if (info.Code.Status === CodeState.broken) refuseScan('当前产品已是【报损】状态无法继续操作')
  else return info as Produced
}

/** Of the code's own package or, where the servers don't tell it, as the code or its batch has it. */
export const levelOf = ({ CodePackage, Code, Produce }: CodeInfo) =>
  Number.parseInt(CodePackage?.PackageLevel ?? '', 10) ||
  CodeLevel(Code?.Code) ||
  Number.parseInt(Produce?.ProductPackageName ?? '', 10)

/** Whether a new code may stand for goods like those of the old one, as far as it tells what it is for. */
export function fits(code: string, old: CodeInfo): boolean {
  const { CheckProduct, CheckLevel } = store.SysConfig
  const { ProductNum, Level } = CodePL(code)
  return (
    code !== old.Code?.Code &&
    !(CheckProduct && ProductNum !== 0 && !isSameId(ProductNum, old.Product?.ProductNum)) &&
    !(CheckLevel && Level !== 0 && Level !== levelOf(old))
  )
}

export const say = (message: string) => ShowToast.good(message, 'tts')
