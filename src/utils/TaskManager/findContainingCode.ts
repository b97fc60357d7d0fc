import type { ScannedCode } from '@/records/saleOut'
import { noToast, Post } from '../servers/request'

/** Finds a code that was scanned itself, not one that is only inside a scanned package. */
export type Find = (code: string) => Promise<Pick<ScannedCode, 'Stack'> | null | undefined>

/** Tries both spellings: some phones read codes in lower case, while servers may return them as printed. */
async function findInEitherCase(code: string, find: Find) {
  for (const text of new Set([code, code.toLowerCase()])) {
    const found = await find(text)
    if (found) return { text, isPallet: found.Stack === '1' }
  }
}

/**
 * Returns the scanned code that includes `code`: itself, a package around it, or one that stands for the
 * pallet. Undefined if there is none, or the servers can't tell.
 */
export async function findContainingCode(code: string, find: Find): Promise<string | undefined> {
  const own = await findInEitherCase(code, find)
  if (own) return own.text
  try {
    let pallet = ''
    for (let inner = code; inner; ) {
      const record = (await Post('/api/TraceCode/QueryCodeInfo', { Code: inner }, noToast))?.Code
      const around = record?.PCode && (await findInEitherCase(record.PCode, find))
      if (around) return around.text
      pallet = record?.Stack || pallet
      inner = record?.PCode ?? ''
    }
    const others = pallet
      ? await Post('/api/TraceCode/QueryCodeItemsByStack', { Stack: pallet }, noToast)
      : []
    for (const { Code } of others) {
      const other = await findInEitherCase(Code, find)
      if (other?.isPallet) return other.text
    }
  } catch (failure) {
    console.warn(failure)
  }
  return undefined
}
