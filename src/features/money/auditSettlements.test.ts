import { expect, test } from 'vitest'
import { ServerFailure } from '@/utils/servers/request'
import { findAuditSettlement } from './auditSettlements'

test('a refusal counts as no settlement, but a missing answer throws', async () => {
  const read = (ResCode: number) => {
    const failure = new ServerFailure({ ResCode, ResDesc: '', ResData: null })
    const bill = { BillNo: '1', since: () => '' }
    return findAuditSettlement(
      () => Promise.reject(failure),
      bill,
      () => true,
    )
  }
  expect((await read(-1)).value).toBeUndefined()
  await expect(read(-4)).rejects.toThrow()
})
