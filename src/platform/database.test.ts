import { expect, test, vi } from 'vitest'
import { databases, type SqlValue } from './database'

vi.mock('./database')

test.each<[string, SqlValue[], unknown]>([
  ['a whole number', [5], { type: 'integer', kept: '5', counted: 0 }],
  ['a count', [1], { type: 'integer', kept: '1', counted: 1 }],
  ['a negative number', [-2], { type: 'integer', kept: '-2', counted: 0 }],
  ['a fraction', [0.5], { type: 'real', kept: '0.5', counted: 0 }],
  ['a flag', [true], { type: 'integer', kept: '1', counted: 1 }],
  ['a text of digits', ['1'], { type: 'text', kept: '1', counted: 0 }],
  ['nothing', [null], { type: 'null', kept: null, counted: null }],
  ['nothing, left out', [undefined], { type: 'null', kept: null, counted: null }],
])('%s means the same on every system', async (_, [value], row) => {
  await databases.open('values')
  await databases.run('values', [
    { sql: 'DROP TABLE IF EXISTS Texts' },
    { sql: 'CREATE TABLE Texts (Kept TEXT)' },
    { sql: `INSERT INTO Texts VALUES (?)`, values: [value] },
  ])
  const sql = `SELECT typeof(?) AS type, Kept AS kept, count(*) = ? AS counted FROM Texts WHERE '?' <> ?`
  expect(await databases.select('values', { sql, values: [value, value, 'a'] })).toEqual([row])
})

test('a list without statements does nothing, and a closed database refuses queries', async () => {
  await databases.open('closed')
  await databases.run('closed', [])
  await databases.close('closed')
  await databases.close('closed')
  await expect(databases.select('closed', { sql: 'SELECT 1' })).rejects.toThrow('not opened')
  await databases.remove('closed')
  expect(await databases.names()).not.toContain('closed')
})

test.each([
  ['Chrome', 1],
  ['Firefox', 0],
])('%s is asked %i times to keep the data', async (userAgent, times) => {
  const persist = vi.fn()
  vi.stubGlobal('navigator', { userAgent, storage: { persist } })
  vi.stubGlobal(
    'Worker',
    class {
      postMessage() {}
    },
  )
  vi.resetModules()
  const { databases } = await vi.importActual<typeof import('./database')>('./database')
  databases.names()
  databases.names()
  expect(persist).toHaveBeenCalledTimes(times)
})

test('a worker whose script gets lost is started again by the next call', async () => {
  let isConnected = false
  class Lossy {
    isLoaded = isConnected
    onmessage?: (event: { data: unknown[] }) => void
    onerror?: (event: { message: string }) => void
    async postMessage() {
      await Promise.resolve()
      if (this.isLoaded) this.onmessage?.({ data: [['45']] })
      else this.onerror?.({ message: 'Lost' })
    }
    terminate() {}
  }
  vi.stubGlobal('Worker', Lossy)
  vi.resetModules()
  const { databases } = await vi.importActual<typeof import('./database')>('./database')
  await expect(databases.names()).rejects.toThrow('Lost')
  isConnected = true
  expect(await databases.names()).toEqual(['45'])
})
