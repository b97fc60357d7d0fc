import { expect, test, vi } from 'vitest'
import { SetStoreInfo } from '@/store'
import { GetSysConfigValues } from '@/utils/QLib/settings'
import { Post } from '@/utils/servers/request'
import { isPlatformConfigKnown, loadPlatformConfig } from './platformSettings'

vi.mock('@/utils/device/FileLogger')
vi.mock('@/utils/servers/request', async (original) => ({
  ...(await original<typeof import('@/utils/servers/request')>()),
  Post: vi.fn(async () => []),
}))

test("what a form has asked for doesn't tell whether the company has organisations", async () => {
  SetStoreInfo({ StoreID: 1 } as never)
  await GetSysConfigValues(['ProductOrderAudit'])
  expect(isPlatformConfigKnown()).toBe(false)
  await loadPlatformConfig()
  expect(isPlatformConfigKnown()).toBe(true)
  expect(Post).toHaveBeenCalledTimes(2)
})
