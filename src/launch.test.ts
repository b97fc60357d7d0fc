import { beforeEach, expect, test, vi } from 'vitest'
import { readDevice } from '@/platform/device'
import type { StoreInfo } from '@/records/account'
import { defaultSysConfig, SetStoreInfo, store } from '@/store'
import { loadDeviceSettings, saveDeviceSettings } from '@/utils/device/deviceSettings'
import { launch } from './launch'

vi.mock('@/platform/device', () => ({ readDevice: vi.fn(async () => ({ brand: 'sunmi' })) }))

const keep = (values: Record<string, unknown>) => {
  for (const [key, value] of Object.entries(values)) {
    localStorage.setItem(key, JSON.stringify(value))
  }
}

beforeEach(() => localStorage.clear())

test('restores as much of a stored login as there is', async () => {
  keep({ ServerHost: 'https://left.example', AppActions: [{ MenuName: 'left' }] })
  await launch()
  expect(store).toMatchObject({ AuthToken: '', ServerHost: '', AppActions: [], StoreInfo: null })

  keep({
    AuthToken: 'T',
    StoreInfo: { StoreID: 7 },
    '7_SysConfig': { IsPDA: true, CodeType: '套标签码' },
  })
  localStorage.setItem('AccountInfo', '{damaged')
  await launch()
  expect(store).toMatchObject({ AuthToken: 'T', AccountInfo: null, IsMobile: false })
  expect(store.SysConfig).toEqual({
    IsPDA: true,
    CodeType: '套标签码',
    // The stored settings predate these two checks, which are on by default.
    CheckLevel: true,
    SaleOutCheckTaskCount: true,
  })
})

test.each([
  ['SEUIC', false],
  ['IDATA', false],
  ['sunmi', true],
])('a device of %s scans with its camera: %s', async (brand, isMobile) => {
  SetStoreInfo(null)
  vi.mocked(readDevice).mockResolvedValueOnce({ brand } as Awaited<ReturnType<typeof readDevice>>)
  await launch()
  expect(store.IsMobile).toBe(isMobile)
})

test('each company has device settings of its own', () => {
  const enter = (StoreID: number) => {
    SetStoreInfo({ StoreID } as StoreInfo)
    loadDeviceSettings()
  }
  enter(1)
  saveDeviceSettings(
    { ...defaultSysConfig(), IsPDA: true, CutLength: 9 },
    { Action: 'own.scan', StringExtra: 'text' },
  )
  enter(2)
  expect(store).toMatchObject({ IsMobile: true, SysConfig: defaultSysConfig() })
  expect(store.PdaDevice.PDA.Action).not.toBe('own.scan')
  enter(1)
  expect(store).toMatchObject({ IsMobile: false, SysConfig: { CutLength: 9 } })
  expect(store.PdaDevice.PDA).toEqual({ Action: 'own.scan', StringExtra: 'text' })
})
