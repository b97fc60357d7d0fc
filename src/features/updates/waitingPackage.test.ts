import { beforeEach, expect, test, vi } from 'vitest'
import { resources } from '@/platform/resources'
import { SetAuthHost } from '@/store'
import {
  checkWaitingPackage,
  isPackageWaiting,
  rememberTried,
  startWaitingPackage,
  startWaitingPackageIfNamed,
  storeWaitingPackage,
  triedFile,
} from './waitingPackage'

const updater = vi.hoisted(() => ({
  download: vi.fn(async ({ version }) => ({ id: `P-${version}` })),
  set: vi.fn(async () => {}),
  delete: vi.fn(async () => {}),
}))
vi.mock('@capacitor/core', async (original) => ({
  ...(await original<typeof import('@capacitor/core')>()),
  Capacitor: {
    isNativePlatform: () => true,
    isPluginAvailable: () => false,
    getPlatform: () => 'android',
  },
}))
vi.mock('@capgo/capacitor-updater', () => ({ CapacitorUpdater: updater }))
vi.mock('@/platform/storage', () => {
  const kept = new Map<string, unknown>()
  return {
    storage: {
      get: (key: string) => kept.get(key),
      set: (key: string, value: unknown) => kept.set(key, value),
      remove: (key: string) => kept.delete(key),
    },
  }
})
vi.mock('@/utils/device/FileLogger')
vi.spyOn(console, 'warn').mockReturnValue()

const server = vi.fn<typeof fetch>()
vi.stubGlobal('fetch', server)
const name = (Version: string) =>
  server.mockImplementation(async () =>
    Response.json({ ResCode: 0, ResDesc: '', ResData: { Version, Desc: '', Url: '' } }),
  )

const url = 'https://updates.example/package.zip'
async function take(checksum: string, version?: string) {
  await storeWaitingPackage(await resources.add(url, new Uint8Array(), checksum), version)
  rememberTried({ checksum })
}
/** Waits for a start that stays in the running package. */
async function passes(starting: Promise<void>) {
  await vi.runAllTimersAsync()
  await starting
}

beforeEach(() => {
  vi.clearAllMocks()
  vi.useFakeTimers()
  SetAuthHost('https://auth.example')
})

test('a phone only installs the file that was checked, and restarts in the latest one, once', async () => {
  await take('1')
  await take('2')
  expect(updater.download).toHaveBeenLastCalledWith({ url, version: '2', checksum: '2' })
  expect(updater.delete.mock.calls).toEqual([[{ id: 'P-1' }]])
  expect(updater.set).not.toHaveBeenCalled()
  await passes(startWaitingPackageIfNamed())
  await startWaitingPackage()
  expect(updater.set.mock.calls).toEqual([[{ id: 'P-2' }]])
  expect(triedFile()).toEqual({ checksum: '2' })
})

test("a package starts if the servers still name it, and waits if they don't answer", async () => {
  await take('3', 'res.3')
  server.mockReturnValue(new Promise(() => {}))
  await passes(startWaitingPackageIfNamed())
  expect(isPackageWaiting('res.3')).toBe(true)
  name('res.2')
  await startWaitingPackageIfNamed()
  expect(updater.delete.mock.calls).toEqual([[{ id: 'P-3' }]])
  expect(updater.set).not.toHaveBeenCalled()
  // Forgotten, so that it is downloaded again if the servers name it once more.
  expect(triedFile()).toBeUndefined()

  await take('3', 'res.3')
  name('res.3')
  await passes(startWaitingPackageIfNamed())
  expect(updater.set.mock.calls).toEqual([[{ id: 'P-3' }]])
})

test('a confirmed package starts on a slow line, unless the servers have withdrawn it', async () => {
  await take('5', 'res.5')
  await checkWaitingPackage('res.5')
  server.mockReturnValue(new Promise(() => {}))
  // A day has passed, and then the device lay empty in a drawer.
  for (const now of [Date.now() + 25 * 3600_000, new Date('2015-01-01')]) {
    vi.setSystemTime(now)
    await passes(startWaitingPackageIfNamed())
    expect(updater.set).not.toHaveBeenCalled()
  }
  await checkWaitingPackage('res.5')
  await passes(startWaitingPackageIfNamed())
  expect(updater.set.mock.calls).toEqual([[{ id: 'P-5' }]])

  await take('6', 'res.6')
  await checkWaitingPackage('res.6')
  await checkWaitingPackage('res.5')
  await passes(startWaitingPackageIfNamed())
  expect(updater.delete.mock.calls).toEqual([[{ id: 'P-6' }]])
  expect(updater.set).toHaveBeenCalledOnce()
})

test('a package that a new whole app has swept away may come again', async () => {
  await take('4')
  updater.set.mockRejectedValueOnce(new Error('No such package'))
  await startWaitingPackage()
  expect(triedFile()).toBeUndefined()
})
