import { expect, test, vi } from 'vitest'
import { ServerFailure } from '@/utils/servers/request'
import { takeTask } from './taking'

const failure = (ResCode: number) => new ServerFailure({ ResCode, ResDesc: '', ResData: null })

test.each([
  ['the answer to its mark was lost', failure(-4), undefined, 1],
  ['another device has it', failure(-1), undefined, 0],
  ['this device could not store it', undefined, new Error('full'), 1],
])('a bill is free for others when %s', async (_, marking, storing, releases) => {
  const release = vi.fn(async () => null)
  const fail = (error?: Error) => async () => {
    if (error) throw error
  }
  await takeTask({
    reserve: fail(marking),
    store: fail(storing),
    isOnDevice: async () => false,
    release,
  }).catch((error) => expect(error).toBe(marking))
  expect(release).toHaveBeenCalledTimes(releases)
})
