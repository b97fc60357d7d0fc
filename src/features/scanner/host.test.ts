import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick, type Ref } from 'vue'
import { listenToScanner } from '@/platform/scannerDevice'
import { LONGEST_ECHO } from '@/platform/typedScans'
import { listenToVolumeKeys } from '@/platform/volumeKeys'
import { events, frontPage, showView } from '@/screen'
import { SetIsMobile, store } from '@/store'
import { passOnScan, refuseScan } from '@/utils/QLib/feedback'
import { scanWithCamera, startScannerHost } from './host'

const stop = vi.hoisted(() => vi.fn())
vi.mock('@/platform/volumeKeys', () => ({ listenToVolumeKeys: vi.fn(() => stop) }))
vi.mock('@/platform/scannerDevice', () => ({ listenToScanner: vi.fn(() => () => {}) }))
vi.mock('@/platform/camera', () => ({ camera: { access: async () => 'granted' } }))
vi.mock('@/utils/device/FileLogger')
vi.mock('@/utils/QLib/feedback')
vi.mock('@/screen', async (original) => ({
  ...(await original<typeof import('@/screen')>()),
  showView: vi.fn(),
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

test('only a code that is repeated at once is dropped', () => {
  vi.useFakeTimers()
  store.DeviceInfo.platform = 'web'
  const end = startScannerHost()
  const [[, scan]] = vi.mocked(listenToScanner).mock.calls
  for (const [text, pause] of [
    ['a', 0],
    ['a', LONGEST_ECHO - 50],
    ['b', 20],
    ['c', 0],
    ['c\n', LONGEST_ECHO + 50],
  ] as const) {
    vi.advanceTimersByTime(pause)
    scan(text)
  }
  expect(vi.mocked(passOnScan).mock.calls.flat()).toEqual(['a', 'b', 'c', 'c'])
  end()
  vi.useRealTimers()
})

test('a code that no page takes is refused, and the user is told where they have scanned last', async () => {
  const refuse = vi.mocked(refuseScan)
  store.DeviceInfo.platform = 'web'
  const end = startScannerHost()
  const [[, scan]] = vi.mocked(listenToScanner).mock.calls
  const deliver = async (outcome: Awaited<ReturnType<typeof passOnScan>>, text: string) => {
    vi.mocked(passOnScan).mockResolvedValueOnce(outcome)
    scan(text)
    await nextTick()
  }
  await deliver('unwanted', '1')
  expect(refuse).toHaveBeenLastCalledWith('此码未采集，请先打开采集任务再扫码')
  front.value = { ...page(), title: '混扫出库销售' }
  await deliver('taken', '2')
  front.value = page()
  expect(refuse).toHaveBeenCalledOnce()
  await deliver('unwanted', '3')
  expect(refuse).toHaveBeenLastCalledWith('此码未采集，请先打开【混扫出库销售】再扫码')
  front.value = { ...page(), title: '混扫出库销售' }
  await deliver('unwanted', '4')
  expect(refuse).toHaveBeenLastCalledWith('此码未采集，请先打开采集任务再扫码')
  end()
})

test('a search gets the code of a printed address, as lists don’t find the address itself', async () => {
  store.DeviceInfo.platform = 'web'
  const end = startScannerHost()
  const [[, scan]] = vi.mocked(listenToScanner).mock.calls
  const search = Object.assign(document.createElement('input'), { type: 'search' })
  document.body.append(search)
  search.focus()
  vi.mocked(passOnScan).mockResolvedValueOnce('unwanted')
  scan('https://corvane.example/t/2001?c=K04100320000288W')
  await vi.waitFor(() => expect(search.value).toBe('K04100320000288W'))
  search.remove()
  end()
})

test('an iPhone reads trace codes in lower case, and the labels of packs as they are', async () => {
  store.DeviceInfo.platform = 'ios'
  for (const text of ['K041001000000Z91', 'B13-2']) {
    vi.mocked(showView).mockResolvedValueOnce({ text })
    await scanWithCamera()
  }
  expect(vi.mocked(passOnScan).mock.calls.flat()).toEqual(['k041001000000z91', 'B13-2'])
})

test('a handheld opens its camera only for a field that asks for a code', async () => {
  SetIsMobile(false)
  const end = startScannerHost()
  vi.mocked(showView).mockResolvedValue({ text: '8801' })
  const field = vi.fn()
  events.emit('StartScan', {})
  events.emit('StartScan', field)
  await vi.waitFor(() => expect(field).toHaveBeenCalledExactlyOnceWith('8801'))
  expect(showView).toHaveBeenCalledOnce()
  end()
  SetIsMobile(true)
})
