import { strFromU8, unzipSync } from 'fflate'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { files } from '@/platform/files'
import { FileLogger } from './FileLogger'

const folder = vi.hoisted(() => new Map<string, string>())
vi.mock('@/platform/files', () => ({
  files: {
    append: vi.fn(async (path: string, text: string) => {
      folder.set(path, (folder.get(path) ?? '') + text)
    }),
    list: async () => [...folder.keys()].map((path) => path.replace('_doc/logs/', '')),
    read: async (path: string) => new TextEncoder().encode(folder.get(path)),
    write: vi.fn(),
    remove: async (path: string) => void folder.delete(path),
  },
}))

const written = () => vi.advanceTimersByTimeAsync(0)

beforeEach(() => {
  folder.clear()
  vi.useFakeTimers({ now: new Date(2025, 10, 2, 23, 59, 59) })
  vi.spyOn(console, 'log').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.mocked(files.append).mockClear()
})

test('a day has one file, a line holds its values between tabs', async () => {
  FileLogger.tag('【首页】', '菜单', { Count: 3 })
  const error = Object.assign(new Error('no camera'), { stack: 'open (camera.js:1)' })
  FileLogger.error('【首页】', '载入扫码组件异常', error)
  expect(folder.size).toBe(0)
  await written()
  expect(files.append).toHaveBeenCalledOnce()
  expect([...folder]).toEqual([
    [
      '_doc/logs/20251102.txt',
      '2025-11-02 23:59:59\t[TAG]\t\t【首页】\t菜单\t{"Count":3}\n' +
        '2025-11-02 23:59:59\t[ERROR]\t\t【首页】\t载入扫码组件异常\t' +
        '{"message":"no camera","stack":"open (camera.js:1)"}\n',
    ],
  ])
  expect(console.error).toHaveBeenCalledOnce()
})

test('lines logged while the file is busy are written together, into the file of their day', async () => {
  vi.mocked(files.append).mockImplementationOnce(async (path, text) => {
    await new Promise((resolve) => setTimeout(resolve, 1500))
    folder.set(path, text)
  })
  FileLogger.log('1')
  await written()
  FileLogger.log('2')
  FileLogger.log('3')
  await vi.advanceTimersByTimeAsync(1500)
  expect([...folder.keys()]).toEqual(['_doc/logs/20251102.txt', '_doc/logs/20251103.txt'])
  expect(folder.get('_doc/logs/20251103.txt')).toMatch(/\t2\n.*\t3\n$/)
})

test('a failure loses its lines and nothing else', async () => {
  vi.mocked(files.append).mockRejectedValueOnce(new Error('disk full'))
  FileLogger.log('lost')
  await written()
  FileLogger.log('kept')
  await written()
  expect([...folder.values()].join()).toMatch(/^[^\n]*\tkept\n$/)
})

test.each([
  [30, new Date(2026, 0, 1), ['20251215.txt', '20260101.txt', '20260121.txt', '备份.txt']],
  [30, new Date(2026, 0, 31), ['20260101.txt', '20260121.txt', '备份.txt']],
  [30, new Date(2026, 1, 1), ['20260121.txt', '备份.txt']],
  [-1, new Date(2026, 0, 31), ['20260121.txt', '备份.txt']],
])('keeping %i days on %s', async (days, now, kept) => {
  vi.setSystemTime(now)
  for (const name of ['20251215.txt', '20260101.txt', '20260121.txt', '备份.txt']) {
    folder.set(`_doc/logs/${name}`, '')
  }
  await FileLogger.removeFile(days)
  expect([...folder.keys()]).toEqual(kept.map((name) => `_doc/logs/${name}`))
})

test('purging a folder that does not exist yet', async () => {
  vi.spyOn(files, 'list').mockRejectedValueOnce(new Error('missing'))
  await expect(FileLogger.removeFile()).resolves.toBeUndefined()
})

test('all logs in one file', async () => {
  folder.set('_doc/logs/20251102.txt', '菜单')
  expect(await FileLogger.compress()).toBe('_doc/logs.zip')
  const [[path, archive]] = vi.mocked(files.write).mock.calls
  expect([path, strFromU8(unzipSync(archive)['20251102.txt'])]).toEqual(['_doc/logs.zip', '菜单'])
})
