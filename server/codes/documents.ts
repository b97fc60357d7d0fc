import { BatchState } from '../../src/records/codeBatches'
import { company } from '../company/organisations'
import type { CallContext } from '../handlers'
import { type CodeBatch, codeBatches } from './printed'

/** Returns "WAIT" on the first call, as if the file were being created, and then its unguessable path. */
export function documentOf({ ID, documents }: CodeBatch, kind: number | string): string {
  const path = documents.get(kind)
  if (path) return `/stand-in/${path}`
  documents.set(kind, `documents/${crypto.randomUUID()}/codes-${ID}-${kind}.csv`)
  return 'WAIT'
}

/** Returns the codes of a batch as a CSV file for printers, and marks the batch as fetched. */
export function codeDocument({ world, origin }: CallContext, name: string): File | undefined {
  const batch = codeBatches(world).find(({ documents }) => [...documents.values()].includes(name))
  if (!batch || batch.Status < 0) return undefined
  batch.Status = BatchState.fetched
  const lines = [...batch.codes].map(([code, { Level, PCode }]) =>
    [Level || '', code, PCode, `${origin}/t/${company(world).StoreNum}?c=${code}`].join(','),
  )
  // The byte order mark makes spreadsheets read the Chinese headers correctly.
  const text = `\uFEFF${['级别,追溯码,上级追溯码,查验地址', ...lines].join('\r\n')}\r\n`
  return new File([text], name, { type: 'text/csv; charset=utf-8' })
}
