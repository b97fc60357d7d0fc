import { Filesystem } from '@capacitor/filesystem'
import sqlite3InitModule from '@sqlite.org/sqlite-wasm'
import { expect, test, vi } from 'vitest'
import { sqlitePlugin } from './__mocks__/sqlitePlugin'
import { nativeDatabases } from './nativeSqlite'

vi.mock('@capacitor/filesystem', () => ({ Filesystem: { deleteFile: vi.fn() } }))

const sqlite3 = await sqlite3InitModule()

test.each([false, true])('a phone keeps its databases (iOS: %s)', async (isIos) => {
  const plugin = sqlitePlugin(sqlite3, isIos)
  const first = nativeDatabases(plugin, isIos)
  expect(await first.names()).toEqual([])
  const tables = [{ sql: 'CREATE TABLE Codes (Code TEXT)' }]
  expect(await first.open('1_2', tables)).toBe(true)
  await first.run('1_2', [{ sql: `INSERT INTO Codes VALUES ('a')` }])

  // The app's screens restart, while its connections stay.
  const next = nativeDatabases(plugin, isIos)
  expect(await next.open('1_2', tables)).toBe(false)
  expect(await next.select('1_2', { sql: 'SELECT * FROM Codes' })).toEqual([{ Code: 'a' }])
  expect(await next.names()).toEqual(['1_2'])

  const load = vi.fn(async (_: string) => new Response(new Uint8Array([1, 2])))
  vi.stubGlobal('fetch', load)
  expect(await next.read('1_2')).toEqual(new Uint8Array([1, 2]))
  expect(load.mock.lastCall?.[0]).toMatch(/^file:.*\.db$/)
})

test('a phone also reads and deletes a database that it can no longer open', async () => {
  const plugin = sqlitePlugin(sqlite3, false)
  const fail = () => Promise.reject(new Error('file is not a database'))
  const damaged = nativeDatabases({ ...plugin, open: fail, deleteDatabase: fail }, false)
  await expect(damaged.open('1_2')).rejects.toThrow('not a database')
  vi.stubGlobal('fetch', async () => new Response(new Uint8Array([1, 2])))
  expect(await damaged.read('1_2')).toEqual(new Uint8Array([1, 2]))
  await damaged.remove('1_2')
  expect(Filesystem.deleteFile).toHaveBeenCalledWith({ path: expect.stringMatching(/^file:/) })
})
