import type { ScannedCode } from '@/records/saleOut'
import { Post, quiet } from '../request'

/** Finds a collected code. A code that only came with another one, as its content, isn't found. */
export type Find = (code: string) => Promise<Pick<ScannedCode, 'Stack'> | null | undefined>

/** Some phones read codes in lower case, while servers may tell them as they are printed: finds either. */
async function collectedAs(code: string, find: Find) {
  for (const text of new Set([code, code.toLowerCase()])) {
    const found = await find(text)
    if (found) return { text, isPallet: found.Stack === '1' }
  }
}

/**
 * The collected code with which another one came: itself, a package around it, or one that stands for
 * the pallet. Undefined when there is none, or the servers can't tell.
 */
export async function collectedWith(code: string, find: Find): Promise<string | undefined> {
  const own = await collectedAs(code, find)
  if (own) return own.text
  try {
    let pallet = ''
    for (let inner = code; inner; ) {
      const record = (await Post('/api/TraceCode/QueryCodeInfo', { Code: inner }, quiet))?.Code
      const around = record?.PCode && (await collectedAs(record.PCode, find))
      if (around) return around.text
      pallet = record?.Stack || pallet
      inner = record?.PCode ?? ''
    }
    const others = pallet
      ? await Post('/api/TraceCode/QueryCodeItemsByStack', { Stack: pallet }, quiet)
      : []
    for (const { Code } of others) {
      const other = await collectedAs(Code, find)
      if (other?.isPallet) return other.text
    }
  } catch (failure) {
    console.warn(failure)
  }
  return undefined
}
