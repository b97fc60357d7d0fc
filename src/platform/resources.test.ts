import { expect, test, vi } from 'vitest'
import { resources, TRIED_VERSION } from './resources'

const updater = vi.hoisted(() => ({
  download: vi.fn(async ({ version }) => ({ id: `P-${version.slice(0, 4)}` })),
  set: vi.fn(async () => {}),
  delete: vi.fn(async () => {}),
}))
vi.mock('@capacitor/core', () => ({ Capacitor: { isNativePlatform: () => true } }))
vi.mock('@capgo/capacitor-updater', () => ({ CapacitorUpdater: updater }))
const kept = vi.hoisted(() => new Map<string, unknown>())
vi.mock('./storage', () => ({
  storage: {
    get: (key: string) => kept.get(key),
    set: (key: string, value: unknown) => kept.set(key, value),
    remove: (key: string) => kept.delete(key),
  },
}))

const url = 'https://updates.example/package.zip'
const add = (text: string) => resources.add(url, new TextEncoder().encode(text))

test('a phone takes no other file than the one that was checked, and starts anew in the last one, once', async () => {
  await add('older')
  await add('abc')
  const checksum = 'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad'
  expect(updater.download).toHaveBeenLastCalledWith(expect.objectContaining({ url, checksum }))
  expect(updater.delete).toHaveBeenCalledOnce()
  expect(updater.set).not.toHaveBeenCalled()

  vi.useFakeTimers()
  const restarting = resources.restart()
  // A start that has led nowhere goes on.
  await vi.runAllTimersAsync()
  await restarting
  await resources.restart()
  expect(updater.set.mock.calls).toEqual([[{ id: 'P-ba78' }]])
})

test('a package that a new whole app has swept away may come again', async () => {
  kept.set(TRIED_VERSION, 'res.2')
  await add('abc')
  updater.set.mockRejectedValueOnce(new Error('No such package'))
  await resources.restart()
  expect(kept.size).toBe(0)
})
