import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/settings'
import { fileUrl, UploadFilePromise } from './fileServer'

const server = vi.fn(async (_url: string, _request: RequestInit) => Response.json({}))

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', server)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

async function upload(name: string, reply: object) {
  server.mockResolvedValueOnce(Response.json(reply))
  const stored = UploadFilePromise(new File(['x'], name))
  stored.catch(() => {})
  await vi.advanceTimersByTimeAsync(500)
  return stored
}

test.each([
  ['a.b.JPG', '/img/upload'],
  ['bill.zip', '/file/upload'],
  ['bill', '/file/upload'],
])('%s is uploaded to %s', async (name, path) => {
  expect(await upload(name, { ResData: '//files/1' })).toBe('//files/1')
  expect(server.mock.lastCall?.[0]).toBe(settings.fileHost + path)
})

test('a reply without an address is a failure', async () => {
  await expect(upload('a.jpg', { ResCode: -1, ResData: null })).rejects.toThrow()
})

test('a stored address has no scheme, or its own', () => {
  expect(fileUrl('//files.example/a.jpg')).toBe('http://files.example/a.jpg')
  expect(fileUrl('https://files.example/a.jpg')).toBe('https://files.example/a.jpg')
})
