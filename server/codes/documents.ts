import { BatchState } from '../../src/records/codeBatches'
import { company } from '../company/organisations'
import type { Visit } from '../handlers'
import { type CodeBatch, codeBatches } from './printed'

/** The first time it is only begun; then it has a path that nobody can guess. */
export function documentOf({ ID, documents }: CodeBatch, kind: number | string): string {
  const path = documents.get(kind)
  if (path) return `/stand-in/${path}`
  documents.set(kind, `documents/${crypto.randomUUID()}/codes-${ID}-${kind}.csv`)
  return 'WAIT'
}

/** What a printer needs of a batch. Whoever reads it has fetched the batch. */
export function codeDocument({ world, origin }: Visit, name: string): File | undefined {
  const batch = codeBatches(world).find(({ documents }) => [...documents.values()].includes(name))
  if (!batch || batch.Status < 0) return undefined
  batch.Status = BatchState.fetched
  const lines = [...batch.codes].map(([code, { Level, PCode }]) =>
    [Level || '', code, PCode, `${origin}/t/${company(world).StoreNum}?c=${code}`].join(','),
  )
  // The mark at the start lets a spreadsheet read the Chinese heads.
  const text = `\uFEFF${['级别,追溯码,上级追溯码,查验地址', ...lines].join('\r\n')}\r\n`
  return new File([text], name, { type: 'text/csv; charset=utf-8' })
}
