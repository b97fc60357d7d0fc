import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick, type Ref } from 'vue'
import { listenToVolumeKeys } from '@/platform/volumeKeys'
import { frontPage } from '@/screen'
import { startScannerHost } from './host'

const stop = vi.hoisted(() => vi.fn())
vi.mock('@/platform/volumeKeys', () => ({ listenToVolumeKeys: vi.fn(() => stop) }))
vi.mock('@/screen', async (original) => ({
  ...(await original<typeof import('@/screen')>()),
  frontPage: (await import('vue')).shallowRef(),
}))

const front = frontPage as Ref<unknown>
const page = (scan?: () => void) => ({ handlers: { scan } })

beforeEach(() => vi.clearAllMocks())

test('the volume keys scan only where something is scanned, and set the volume elsewhere', async () => {
  front.value = page()
  const end = startScannerHost()
  expect(listenToVolumeKeys).not.toHaveBeenCalled()

  front.value = page(() => {})
  await nextTick()
  expect(listenToVolumeKeys).toHaveBeenCalledOnce()
  expect(stop).not.toHaveBeenCalled()

  front.value = page()
  await nextTick()
  expect(stop).toHaveBeenCalledOnce()

  front.value = page(() => {})
  await nextTick()
  end()
  expect(stop).toHaveBeenCalledTimes(2)
})
