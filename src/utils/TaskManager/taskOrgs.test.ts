import { expect, test, vi } from 'vitest'
import type { AccountInfo, Org } from '@/records/account'
import { SetAccountInfo, SetOrgs, SetPlatformConfig } from '@/store'
import { SqlHelper } from '../device/SqlHelper'
import { mustSwitchOrg, orgNoteInsertion } from './taskOrgs'

vi.mock('@/platform/database')
vi.mock('../device/FileLogger')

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
  workIn(2, [2])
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
