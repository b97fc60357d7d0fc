import { expect, test, vi } from 'vitest'
import type { AccountInfo } from '@/records/account'
import { SetAccountInfo, SetPlatformConfig } from '@/store'
import { ServerFailure } from '@/utils/servers/request'
import { pendingReleases } from './pendingReleases'

test("a bill that is taken again isn't released, and waits for a running release", async () => {
  const release = vi.fn<(number: string) => Promise<unknown>>()
  release.mockRejectedValueOnce(new ServerFailure({ ResCode: -4, ResDesc: '', ResData: null }))
  const bills = pendingReleases('bills', release)
  await bills.add('1', '2', '3')
  expect(release.mock.calls).toEqual([['1']])

  let answer = () => {}
  const answered = new Promise<void>((resolve) => {
    answer = resolve
  })
  release.mockReturnValueOnce(answered)
  bills.send()
  await vi.waitFor(() => expect(release).toHaveBeenCalledTimes(2))
  const taking = Promise.all([bills.cancel('1'), bills.cancel('2')])
  expect(await Promise.race([taking, 'waits'])).toBe('waits')
  answer()
  await taking
  expect(release.mock.calls).toEqual([['1'], ['1'], ['3']])
})

test('a bill given up without a connection is released from its own organisation', async () => {
  const workIn = (CurrentStoreID: number) => SetAccountInfo({ CurrentStoreID } as AccountInfo)
  const release = vi.fn<(number: string) => Promise<unknown>>()
  release.mockRejectedValueOnce(new ServerFailure({ ResCode: -4, ResDesc: '', ResData: null }))
  SetPlatformConfig({ EnableStoreOrg: '1' })
  workIn(1)
  const bills = pendingReleases('bills', release)
  await bills.add('1')
  workIn(2)
  await bills.send()
  expect(release).toHaveBeenCalledOnce()
  workIn(1)
  await bills.send()
  expect(release).toHaveBeenCalledTimes(2)
})
