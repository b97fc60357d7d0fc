import { flushPromises, mount } from '@vue/test-utils'
import Vant from 'vant'
import { expect, test, vi } from 'vitest'

/** Each upload waits here until the test answers it. */
const uploads: { name: string; store(): void; fail(): void }[] = []

vi.mock('@/utils/QLib/pictures', () => ({ ShowImg: vi.fn() }))
vi.mock('@/utils/QLib/files', () => ({
  fileUrl: (address: string) => `http:${address}`,
  UploadFilePromise: ({ name }: File) =>
    new Promise((resolve, reject) => {
      uploads.push({
        name,
        store: () => resolve(`//files/${name}`),
        fail: () => reject(new Error('no connection')),
      })
    }),
}))
const { default: QUpload } = await import('./q-upload.vue')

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

test('fills itself from a record that arrives later, and takes no more than its count', async () => {
  const { grid } = openGrid('', 1)
  const isFull = () =>
    (grid.find('.van-uploader__upload').element as HTMLElement).style.display === 'none'
  expect(isFull()).toBe(false)
  await grid.setProps({ modelValue: '//files/a.jpg' })
  expect(grid.find('img').attributes('src')).toBe('http://files/a.jpg')
  expect(isFull()).toBe(true)
})
