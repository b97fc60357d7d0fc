import { Filesystem } from '@capacitor/filesystem'
import { Share } from '@capacitor/share'
import { expect, test, vi } from 'vitest'
import { documents, fileName } from './documents'

vi.mock('@capacitor/core', async (load) => ({
  ...(await load<object>()),
  Capacitor: { isNativePlatform: () => true },
}))
vi.mock('@capacitor/share', () => ({ Share: { share: vi.fn(async () => ({})) } }))
vi.mock('@capacitor/filesystem', () => ({
  Directory: { Cache: 'CACHE' },
  Filesystem: {
    downloadFile: vi.fn(async () => ({})),
    deleteFile: vi.fn(async () => {}),
    getUri: vi.fn(async ({ path }) => ({ uri: `file:///cache/${path}` })),
  },
}))

test.each([
  ['https://t.example/codes/a-1.csv?x=1', 'a-1.csv'],
  ['https://t.example/%E6%B8%85%E5%8D%95%20(1).zip', '清单__1_.zip'],
  ['https://t.example/..%2F..%2Fapp.db', '__.._app.db'],
  ['https://t.example/', 'document'],
])('%s is stored as %s', (address, name) => {
  expect(fileName(address)).toBe(name)
})

test('a document reaches other apps whole or not at all', async () => {
  await documents.open('https://t.example/codes.csv')
  expect(Share.share).toHaveBeenCalledWith({ files: ['file:///cache/codes.csv'] })

  vi.mocked(Filesystem.downloadFile).mockRejectedValueOnce(new Error('404'))
  await expect(documents.open('https://t.example/gone.csv')).rejects.toThrow('404')
  expect(Filesystem.deleteFile).toHaveBeenCalledWith({ path: 'gone.csv', directory: 'CACHE' })
  expect(Share.share).toHaveBeenCalledTimes(1)
})
