import { expect, test, vi } from 'vitest'
import type { AccountInfo, Org } from '@/records/account'
import { SetAccountInfo, SetOrgs, SetPlatformConfig } from '@/store'
import { staysInOrg } from '../currentOrg'
import { SqlHelper } from '../device/SqlHelper'
import { Post } from '../servers/request'
import { mustSwitchOrg, orgNoteInsertion } from './taskOrgs'

vi.mock('@/platform/database')
vi.mock('../device/FileLogger')
vi.mock('../servers/request', async (original) => ({
  ...(await original<typeof import('../servers/request')>()),
  Post: vi.fn(),
}))

const workIn = (CurrentStoreID: number, OrgIDs = [1, 2]) =>
  SetAccountInfo({ CurrentStoreID, OrgIDs } as AccountInfo)

test('only a task of another organisation to which its user can switch waits for that', async () => {
  SqlHelper.Init('1_1')
  SetPlatformConfig({ EnableStoreOrg: '1' })
  workIn(1)
  await SqlHelper.ExecuteSql(orgNoteInsertion('t'))
  const mustSwitch = (...ids: string[]) => mustSwitchOrg(ids.map((TaskID) => ({ TaskID })))
  expect(await mustSwitch('t')).toBe(false)

  workIn(2)
  expect([await mustSwitch('older'), await mustSwitch('older', 't')]).toEqual([false, true])
  // The user has left it since the app was started.
  vi.mocked(Post).mockResolvedValue({ AccountInfo: { CurrentStoreID: 2, OrgIDs: [2] } })
  await staysInOrg()
  expect(await mustSwitch('t')).toBe(false)

  SetAccountInfo({ CurrentStoreID: 2, IsSuper: 1 } as AccountInfo)
  expect(await mustSwitch('t')).toBe(true)
  // The organisation of the task was deleted.
  SetOrgs([{ StoreID: 2, OrgName: '' }] as Org[])
  expect(await mustSwitch('t')).toBe(false)
  SetOrgs([])
  workIn(2)
  SetPlatformConfig({})
  expect(await mustSwitch('t')).toBe(false)
})
