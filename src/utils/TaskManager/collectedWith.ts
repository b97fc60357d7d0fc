import type { ScannedCode } from '@/records/saleOut'
import { Post, quiet } from '../request'

/** A code as it was collected, unless it only came with another one. */
export type Find = (code: string) => Promise<Pick<ScannedCode, 'Stack'> | null | undefined>

/**
 * The collected code with which another one came: itself, a package around it, or one that stands for
 * the pallet. Undefined when there is none, or the servers can't tell.
 */
export async function collectedWith(code: string, find: Find): Promise<string | undefined> {
  if (await find(code)) return code
  try {
    let pallet = ''
    for (let inner = code; inner; ) {
      const record = (await Post('/api/TraceCode/QueryCodeInfo', { Code: inner }, quiet))?.Code
      if (record?.PCode && (await find(record.PCode))) return record.PCode
      pallet = record?.Stack || pallet
      inner = record?.PCode ?? ''
    }
    const others = pallet
      ? await Post('/api/TraceCode/QueryCodeItemsByStack', { Stack: pallet }, quiet)
      : []
    for (const { Code } of others) if ((await find(Code))?.Stack === '1') return Code
  } catch (failure) {
    console.warn(failure)
  }
  return undefined
}
