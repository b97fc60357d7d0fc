import { flushPromises, mount } from '@vue/test-utils'
import Vant from 'vant'
import { expect, test, vi } from 'vitest'
import { feedback } from '@/screen/feedback'

/** Uploads that wait for the test to answer them. */
const uploads: { name: string; store(): void; fail(): void }[] = []

vi.mock('@/utils/files/pictures', () => ({ BrowseImgs: vi.fn() }))
vi.mock('@/utils/files/fileServer', () => ({
  fileUrl: (address: string) => `http:${address}`,
  UploadFilePromise: ({ name }: File, signal: AbortSignal) =>
    new Promise((resolve, reject) => {
      signal.addEventListener('abort', reject)
      uploads.push({
        name,
        store: () => resolve(`//files/${name}`),
        fail: () => reject(new Error('no connection')),
      })
    }),
}))
const { default: QUpload } = await import('./q-upload.vue')
const { BrowseImgs } = await import('@/utils/files/pictures')

function openGrid(modelValue = '', maxCount = 5) {
  uploads.length = 0
  const grid = mount(QUpload, { props: { modelValue, maxCount }, global: { plugins: [Vant] } })
  const values = () => grid.emitted('update:modelValue')?.map(([value]) => value) ?? []
  return { grid, values }
}

type Grid = ReturnType<typeof openGrid>['grid']

async function pick(grid: Grid, ...names: string[]) {
  const input = grid.find('input')
  const files = names.map((name) => new File(['x'], name, { type: 'image/jpeg' }))
  Object.defineProperty(input.element, 'files', { value: files, configurable: true })
  await input.trigger('change')
  await flushPromises()
}

async function answer(how: 'store' | 'fail') {
  uploads.shift()?.[how]()
  await flushPromises()
}

test('a batch is handed over once; a failed picture stays out until its retry succeeds', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { grid, values } = openGrid('//files/a.jpg')
  await pick(grid, 'b.jpg', 'c.jpg', 'd.jpg')
  expect(uploads.map(({ name }) => name)).toEqual(['b.jpg'])
  await answer('store')
  await answer('fail')
  expect(values()).toEqual([])
  await answer('store')
  expect(values()).toEqual(['//files/a.jpg,//files/b.jpg,//files/d.jpg'])

  await grid.findAll('.van-uploader__preview')[2].trigger('click')
  expect(uploads.map(({ name }) => name)).toEqual(['c.jpg'])
  await answer('store')
  expect(values()[1]).toBe('//files/a.jpg,//files/b.jpg,//files/c.jpg,//files/d.jpg')
})

test('a deletion during an upload moves no address to another picture', async () => {
  const { grid, values } = openGrid('//files/a.jpg,//files/b.jpg')
  await pick(grid, 'c.jpg')
  await grid.find('.van-uploader__preview-delete').trigger('click')
  expect(values()).toEqual(['//files/b.jpg'])
  await answer('store')
  expect(values()[1]).toBe('//files/b.jpg,//files/c.jpg')
})

test('a hanging upload can be deleted, and lets the next one go', async () => {
  const { grid, values } = openGrid()
  await pick(grid, 'a.jpg', 'b.jpg')
  await grid.find('.van-uploader__preview-delete').trigger('click')
  await flushPromises()
  expect(uploads.map(({ name }) => name)).toEqual(['a.jpg', 'b.jpg'])
  uploads.shift()
  await answer('store')
  expect(values().pop()).toBe('//files/b.jpg')
})

test('shows the pictures of a new record, and keeps running uploads', async () => {
  const { grid, values } = openGrid('//files/a.jpg', 2)
  const shown = () => grid.findAll('img').map((picture) => picture.attributes('src'))
  const isFull = () =>
    (grid.find('.van-uploader__upload').element as HTMLElement).style.display === 'none'
  expect(isFull()).toBe(false)
  await pick(grid, 'b.jpg')
  await grid.setProps({ modelValue: '//files/c.jpg' })
  expect(shown()).toEqual(['http://files/c.jpg', expect.stringContaining('blob:')])
  expect(isFull()).toBe(true)
  await answer('store')
  expect(values()).toEqual(['//files/c.jpg,//files/b.jpg'])
  await grid.setProps({ modelValue: '' })
  expect(shown()).toHaveLength(1)
})

test('says how many of the picked pictures it takes', async () => {
  const { grid } = openGrid('//files/a.jpg', 2)
  await pick(grid, 'b.jpg', 'c.jpg')
  expect(feedback.toast).toBe('最多2张图片，只添加了前1张')
  expect(grid.findAll('img')).toHaveLength(2)
})

test('a picture can be deleted from where it is shown full screen', async () => {
  const { grid, values } = openGrid('//files/a.jpg,//files/b.jpg,//files/c.jpg')
  await grid.find('.van-uploader__preview').trigger('click')
  const [, , remove] = vi.mocked(BrowseImgs).mock.lastCall ?? []
  remove?.(1)
  expect(values()).toEqual(['//files/a.jpg,//files/c.jpg'])
})
