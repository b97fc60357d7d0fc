import { expect, test, vi } from 'vitest'
import { resources } from './resources'

const updater = vi.hoisted(() => ({ download: vi.fn(async () => ({ id: 'P1' })), set: vi.fn() }))
vi.mock('@capacitor/core', () => ({ Capacitor: { isNativePlatform: () => true } }))
vi.mock('@capgo/capacitor-updater', () => ({ CapacitorUpdater: updater }))

test('a phone takes no other file than the one that was checked, and restarts in it when told to', async () => {
  const url = 'https://updates.example/package.zip'
  const restart = await resources.add(url, new TextEncoder().encode('abc'))
  const checksum = 'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad'
  expect(updater.download).toHaveBeenCalledWith(expect.objectContaining({ url, checksum }))
  expect(updater.set).not.toHaveBeenCalled()
  await restart()
  expect(updater.set).toHaveBeenCalledWith({ id: 'P1' })
})
