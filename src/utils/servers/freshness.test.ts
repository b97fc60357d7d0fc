import { mount } from '@vue/test-utils'
import Vant from 'vant'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import {
  configurePages,
  events,
  interruptAt,
  openPage,
  pressBack,
  restartAt,
  resumeAt,
  usePage,
} from '@/screen'
import ScreenRoot from '@/screen/ScreenRoot.vue'
import { LONG_TOAST_MS, readAfterFailure } from './freshness'

const SLOW = 5000
const read = vi.fn(() => new Promise<void>((resolve) => setTimeout(resolve, SLOW)))

configurePages({
  pages: { '/list': {}, '/form': {}, '/login': {} },
  tabs: [],
  defaultTitle: '',
  load: async (path) =>
    defineComponent(() => {
      if (path === '/list') readAfterFailure(read)
      usePage().guardInput(
        () => path === '/list',
        () => {},
      )
      return () => h('p')
    }),
})

let screen: ReturnType<typeof mount>
beforeEach(async () => {
  vi.useFakeTimers()
  read.mockClear()
  screen = mount(ScreenRoot, { global: { plugins: [Vant] }, attachTo: document.body })
  await restartAt('/list')
  await vi.advanceTimersByTimeAsync(0)
})
afterEach(() => {
  screen.unmount()
  vi.useRealTimers()
})

test('a slow answer is waited for, not asked for again', async () => {
  await openPage('/form')
  events.emit('SubmissionFailed', { isUnanswered: true })
  pressBack()
  await vi.advanceTimersByTimeAsync(LONG_TOAST_MS + SLOW)
  expect(read).toHaveBeenCalledOnce()
})

test('if a submission fails while the records are read, they are read again', async () => {
  events.emit('SubmissionFailed', { isUnanswered: true })
  await vi.advanceTimersByTimeAsync(LONG_TOAST_MS + SLOW - 1000)
  events.emit('SubmissionFailed', { isUnanswered: true })
  await vi.advanceTimersByTimeAsync(LONG_TOAST_MS)
  expect(read).toHaveBeenCalledTimes(2)
})

test('reading goes on when its user is back, but not for other users, nor once it has ended', async () => {
  events.emit('SubmissionFailed', { isUnanswered: false })
  read.mockClear()
  await interruptAt('/login', 'shen')
  await resumeAt('/form', 'han')
  await vi.advanceTimersByTimeAsync(600_000)
  expect(read).not.toHaveBeenCalled()
  await resumeAt('/form', 'shen')
  await vi.advanceTimersByTimeAsync(SLOW)
  await interruptAt('/login', 'shen')
  await resumeAt('/form', 'shen')
  await vi.advanceTimersByTimeAsync(600_000)
  expect(read).toHaveBeenCalledOnce()
})
