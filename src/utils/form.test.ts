import { mount } from '@vue/test-utils'
import Vant from 'vant'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Component, defineComponent, h, ref } from 'vue'
import { configurePages, frontPage, openPage, restartAt } from '@/screen'
import { feedback } from '@/screen/feedback'
import ScreenRoot from '@/screen/ScreenRoot.vue'
import { reportUploads, type UploadState, useForm } from './form'

type Bill = { Name: string; Count: string }

const save = vi.fn(async (_bill: Bill) => {})
const upload = ref<UploadState>('done')
let form: ReturnType<typeof useForm<Bill>>

const UploadGrid = defineComponent(() => {
  reportUploads(upload)
  return () => null
})

const views: Record<string, Component> = {
  '/list': () => h('p'),
  '/form': defineComponent(() => {
    form = useForm<Bill>(
      { Name: '', Count: '' },
      {
        checks: ({ Name, Count }) => [
          [Name, '请输入名称'],
          [Count, '请输入数量'],
        ],
        save,
      },
    )
    return () => h(UploadGrid)
  }),
}
configurePages({
  pages: { '/list': {}, '/form': {} },
  tabs: [],
  defaultTitle: '',
  load: async (path) => views[path],
})

beforeEach(async () => {
  vi.useFakeTimers()
  save.mockReset()
  upload.value = 'done'
  mount(ScreenRoot, { global: { plugins: [Vant] } })
  await restartAt('/list')
  await openPage('/form')
  await vi.advanceTimersByTimeAsync(0)
  form.fields.value = { Name: '牛肉', Count: '2' }
})
afterEach(() => vi.useRealTimers())

test('saves once, however often it is tapped, and closes its page half a second later', async () => {
  await Promise.all([form.submit(), form.submit()])
  await form.submit()
  expect(save.mock.calls).toEqual([[{ Name: '牛肉', Count: '2' }]])
  expect(frontPage.value?.path).toBe('/form')
  await vi.advanceTimersByTimeAsync(500)
  expect(frontPage.value?.path).toBe('/list')
})

test('tells the first check that fails', async () => {
  form.fields.value = { Name: '', Count: '' }
  await form.submit()
  expect(feedback.toast).toBe('请输入名称')
  expect(save).not.toHaveBeenCalled()
})

test('stays as it was typed after a refusal', async () => {
  save.mockRejectedValueOnce(new Error('refused'))
  await expect(form.submit()).rejects.toThrow('refused')
  await vi.advanceTimersByTimeAsync(1000)
  expect(frontPage.value?.path).toBe('/form')
  expect(form.fields.value.Name).toBe('牛肉')
  await form.submit()
  expect(save).toHaveBeenCalledTimes(2)
})

test('edits a copy of a record, and saves nothing before it has arrived', async () => {
  const stored = { Name: '酸奶', Count: '1' }
  const loading = form.load(Promise.resolve(stored))
  await form.submit()
  expect(save).not.toHaveBeenCalled()
  await loading
  form.fields.value.Count = '9'
  expect(stored.Count).toBe('1')
})

test('waits for a running upload, and refuses to leave out one that failed', async () => {
  upload.value = 'uploading'
  const saved = form.submit()
  await vi.advanceTimersByTimeAsync(5000)
  expect(save).not.toHaveBeenCalled()
  upload.value = 'failed'
  await saved
  expect(feedback.toast).toContain('上传失败')
  expect(save).not.toHaveBeenCalled()
  upload.value = 'uploading'
  const retried = form.submit()
  upload.value = 'done'
  await retried
  expect(save).toHaveBeenCalledOnce()
})
