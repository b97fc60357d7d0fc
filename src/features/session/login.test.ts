import { expect, test, vi } from 'vitest'
import type { AccountInfo } from '@/records/account'
import { store } from '@/store'
import { readLogin } from '@/utils/account'
import { confirmLogin, workOffline } from './login'

vi.mock('@/platform/database')
vi.mock('@/utils/device/FileLogger')
vi.mock('@/utils/account')

const login = (CurrentStoreID: number, OrgIDs: number[]) =>
  ({
    StoreInfo: { StoreID: 7 },
    AccountInfo: { StoreID: 7, StoreStaffID: 45, CurrentStoreID, OrgIDs } as AccountInfo,
  }) as Parameters<typeof workOffline>[0]

test.each([
  ['stay in the organisation in which they worked without a connection', [1, 2], 1],
  ["don't if they have been moved to another one", [2], 2],
])('users %s', async (_, OrgIDs, shown) => {
  workOffline(login(1, [1, 2]))
  vi.mocked(readLogin).mockResolvedValue(login(2, OrgIDs))
  await confirmLogin('')
  expect(store.AccountInfo?.CurrentStoreID).toBe(shown)
})
