import { expect, test, vi } from 'vitest'
import { SetStoreInfo } from '@/store'
import { Post, ServerFailure } from '@/utils/servers/request'
import { GetSysConfigObj, GetSysConfigValue, GetSysConfigValues, settingsIfKnown } from './settings'

vi.mock('@/utils/servers/request', async (original) => ({
  ...(await original<object>()),
  Post: vi.fn(),
}))

test('while servers refuse, settings are as any operation was last told', async () => {
  const post = vi.mocked(Post)
  SetStoreInfo({ StoreID: 1 } as never)
  post.mockResolvedValueOnce([{ SKey: 'EnableDealer', SValue: '1' }])
  await GetSysConfigValues(['EnableDealer', 'CustomSalePrice'])

  post.mockRejectedValue(new ServerFailure({ ResCode: -1, ResDesc: '服务繁忙', ResData: null }))
  expect(await GetSysConfigValue('EnableDealer')).toBe('1')
  expect(await GetSysConfigValue('CustomSalePrice')).toBe('0')
  expect(await GetSysConfigObj('EnableDealer,H5Host')).toEqual({ EnableDealer: '1' })
  expect(await settingsIfKnown(['H5Host'])).toEqual({ refusal: '服务繁忙' })
  expect(await settingsIfKnown(['EnableDealer', 'H5Host'])).toEqual({
    value: { EnableDealer: '1' },
    refusal: '服务繁忙',
  })

  SetStoreInfo({ StoreID: 2 } as never)
  expect(await GetSysConfigValues(['EnableDealer'])).toEqual({})
})
