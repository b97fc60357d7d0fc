import { expect, test } from 'vitest'
import type { CustomerSettlement } from '@/records/settlements'
import { ServerFailure } from '@/utils/servers/request'
import { settledAtAudit } from './audited'

const failure = (ResCode: number) =>
  Promise.reject(new ServerFailure({ ResCode, ResDesc: '', ResData: null }))

test('a refusal counts as no settlement, but a missing answer throws', async () => {
  const isOwn = (_: CustomerSettlement) => true
  expect(await settledAtAudit(failure(-1), isOwn)).toBeUndefined()
  await expect(settledAtAudit(failure(-4), isOwn)).rejects.toThrow()
})
