import { mount } from '@vue/test-utils'
import Vant from 'vant'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, nextTick } from 'vue'
import {
  configurePages,
  deliverScan,
  frontPage,
  masked,
  pressBack,
  restartAt,
  usePage,
} from '@/screen'
import { feedback } from '@/screen/feedback'
import ScreenRoot from '@/screen/ScreenRoot.vue'
import { passOnTyped, untakenCode } from './actions'
import { useCorrections } from './corrections'
import { oneAtATime } from './refusals'
import ScanScreen from './ScanScreen.vue'

vi.mock('@/utils/device/FileLogger')

const wrong = (number: number) => `K041002100000${number}00`

const moment = () => new Promise((resolve) => setTimeout(resolve, 5))

const taken: string[] = []

/** Takes every code but those of another product. */
const take = (code: string) => async () => {
  taken.push(code)
  if (!code.startsWith('K041002')) return
  await moment()
  return '非当前任务产品码'
}

const page = defineComponent(() => () => h(ScanScreen, { take }))

const asked: string[] = []
const askingPage = defineComponent(() => {
  usePage().betweenScans(moment)
  function question(code: string) {
    asked.push(code)
    return masked('查询中...', moment)
  }
  return () => h(ScanScreen, { take: oneAtATime(question) })
})

let corrections: ReturnType<typeof useCorrections>
const correctedPage = defineComponent(() => {
  corrections = useCorrections({ find: async () => null } as never)
  return () => h(ScanScreen, { take, interceptor: corrections })
})

const views: Record<string, typeof page> = {
  '/scan': page,
  '/ask': askingPage,
  '/correct': correctedPage,
}
configurePages({
  pages: { '/scan': {}, '/ask': {}, '/correct': {} },
  tabs: [],
  defaultTitle: '',
  load: async (path) => views[path],
})
const screen = mount(ScreenRoot, { global: { plugins: [Vant], stubs: { DragButton: true } } })

test('a refusal is a toast, or a dialog that names the code if others were scanned since', async () => {
  await restartAt('/scan')
  await nextTick()
  await deliverScan(wrong(1))
  expect(feedback.toast).toBe('非当前任务产品码')
  await deliverScan('K041001100000100')
  expect(feedback.toast).toBe('')

  const scans = [wrong(2), 'K041001100000200', wrong(3), 'is.200000001000'].map(deliverScan)
  await Promise.all(scans)
  await nextTick()
  expect(screen.get('[role=alertdialog] p').text()).toBe(
    [
      '2个码：非当前任务产品码',
      '1个码：此码不是产品包装码，无法录入！',
      '',
      wrong(2),
      wrong(3),
      '',
      'is.200000001000',
    ].join('\n'),
  )
  pressBack()
  expect(frontPage.value?.views).toEqual([])
})

test('a code that is scanned again while it waits is taken once', async () => {
  await restartAt('/scan')
  await nextTick()
  taken.length = 0
  const [first, second] = ['K041001100000500', 'K041001100000600']
  await Promise.all([first, second, first].map(deliverScan))
  await deliverScan(first)
  expect(taken).toEqual([first, second, first])
})

test('a typed code that could not be deleted can be corrected', async () => {
  await restartAt('/correct')
  await nextTick()
  const code = 'K041001100000700'
  const field = async () => {
    corrections.DeleteCodeAction()
    await nextTick()
    return screen.get<HTMLInputElement>('[role=alertdialog] input')
  }
  await passOnTyped(wrong(5))
  expect(untakenCode()).toBe(wrong(5))
  const first = await field()
  expect(first.element.value).toBe('')
  await first.setValue(code)
  const buttons = screen.findAll('[role=alertdialog] button')
  await buttons.find((one) => one.text() === '手动录入删除')?.trigger('click')
  await vi.waitFor(() => expect(screen.text()).toContain('当前任务没有扫描过此数码'))
  pressBack()
  expect((await field()).element.value).toBe(code)
  pressBack()
  // Nobody wants to collect the code that they couldn't delete.
  corrections.end()
  expect(untakenCode()).toBeUndefined()
})

test('a refused typed code can be corrected, even if the one before it was taken since', async () => {
  await restartAt('/scan')
  await nextTick()
  await Promise.all(['K041001100000800', wrong(4)].map((code) => passOnTyped(code)))
  expect(untakenCode()).toBe(wrong(4))
})

test('of two codes that have waited for their page, one leads to a question, and the other is refused', async () => {
  await restartAt('/ask')
  await nextTick()
  await Promise.all(['K041001100000100', 'K041001100000200'].map(deliverScan))
  expect(asked).toEqual(['K041001100000100'])
  expect(feedback.toast).toBe('上一个码还在处理，请重新扫描')
})
