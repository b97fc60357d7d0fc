import { mount } from '@vue/test-utils'
import Vant from 'vant'
import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, nextTick } from 'vue'
import {
  agrees,
  checkScan,
  configurePages,
  deliverScan,
  frontPage,
  openPage,
  pressBack,
  restartAt,
  tell,
  usePage,
} from '.'
import { feedback } from './feedback'
import ScreenRoot from './ScreenRoot.vue'

let page: ReturnType<typeof usePage>
/** The user's choice on the page. */
let line = ''
const stored: string[] = []

const scanning = defineComponent(() => {
  page = usePage()
  page.onScan((text) => {
    const chosen = line
    return async () => {
      await new Promise((resolve) => setTimeout(resolve, 5))
      if (text === 'full') throw new Error('The device is full')
      if (text === 'hanging') {
        await checkScan(
          (givenUp) => new Promise((resolve) => givenUp.addEventListener('abort', resolve)),
        )
        tell({ message: text })
        return text
      }
      if (text === 'wrong') {
        tell({ message: 'wrong' })
        return text
      }
      if (text === 'whole box' && !(await agrees({ message: 'with all that it holds?' }))) return
      stored.push(chosen + text)
    }
  })
  return () => h('p')
})

configurePages({
  pages: { '/tasks': {}, '/scanning': {} },
  tabs: [],
  defaultTitle: '',
  load: async (path) => (path === '/scanning' ? scanning : defineComponent(() => () => h('p'))),
})
mount(ScreenRoot, { attachTo: document.body, global: { plugins: [Vant] } })

beforeEach(async () => {
  await restartAt('/tasks')
  await openPage('/scanning')
  await nextTick()
  line = 'A'
  stored.length = 0
})

test('a scan belongs to the page and line that were in front when it was read', async () => {
  const outcomes = ['1', 'wrong', '2'].map(deliverScan)
  line = 'B'
  outcomes.push(deliverScan('3'))
  tell({ message: 'the menu' })
  await nextTick()
  expect(await deliverScan('4')).toBe('refused')
  expect(await Promise.all(outcomes)).toEqual(['taken', 'taken', 'taken', 'taken'])
  expect(stored).toEqual(['A1', 'A2', 'B3'])
  await nextTick()
  pressBack()
  expect(await deliverScan('5')).toBe('refused')
  pressBack()
  expect(await deliverScan('6')).toBe('taken')
  page.close()
  expect(await deliverScan('7')).toBe('unwanted')
  expect(stored.slice(3)).toEqual(['B6'])
})

test('a scan for a page that is still opening is refused aloud', async () => {
  await restartAt('/tasks')
  const opening = openPage('/scanning')
  expect(await deliverScan('1')).toBe('refused')
  await opening
  await nextTick()
  expect(await deliverScan('2')).toBe('taken')
  expect(stored).toEqual(['A2'])
})

test("other work waits for its turn among the scans, and a failed scan doesn't block it", async () => {
  const failing = deliverScan('full').catch((error) => error.message)
  const work = page.betweenScans(async () => stored.push('deleted'))
  await Promise.all([deliverScan('1'), work])
  expect(await failing).toBe('The device is full')
  expect(stored).toEqual(['deleted', 'A1'])
})

test.each([
  ['Back', () => pressBack()],
  ['the page itself', () => page.close()],
])('%s leaves after the last scan, unless that was refused', async (_, leave) => {
  deliverScan('wrong')
  leave()
  expect(await deliverScan('1')).toBe('refused')
  await vi.waitFor(() => expect(feedback.masks).toHaveLength(0))
  expect(frontPage.value?.path).toBe('/scanning')
  pressBack()
  deliverScan('2')
  leave()
  expect(feedback.masks).toHaveLength(1)
  await vi.waitFor(() => expect(frontPage.value?.path).toBe('/tasks'))
  expect(stored).toEqual(['A2'])
})

test('users who stop waiting are told which scans had no answer, and can leave', async () => {
  deliverScan('1')
  deliverScan('hanging')
  deliverScan('2')
  pressBack()
  pressBack()
  await vi.waitFor(() => expect(page.lateScans.value).toBe(2), { timeout: 5000 })
  expect(stored).toEqual(['A1'])
  expect(feedback.masks.map(({ text }) => text)).toEqual(['2个码还在处理...'])
  pressBack()
  await vi.waitFor(() => expect(document.querySelector('[role=alertdialog]')).not.toBeNull())
  await vi.waitFor(() => expect(feedback.masks).toEqual([]))
  expect(stored).toEqual(['A1', 'A2'])
  expect(frontPage.value?.path).toBe('/scanning')
  pressBack()
  await vi.waitFor(() => expect(frontPage.value?.path).toBe('/tasks'))
})

test('a check ends 8 s after its scan, or after the last answer to an earlier one', async () => {
  vi.useFakeTimers()
  const start = Date.now()
  const seconds: Record<string, number> = {}
  /** Asks about a code that slow servers answer after so many seconds. */
  const ask = (code: string, answer: number) =>
    checkScan(
      (givenUp) =>
        new Promise((resolve) => {
          setTimeout(resolve, answer * 1000)
          givenUp.addEventListener('abort', resolve)
        }),
    ).then(() => {
      seconds[code] = (Date.now() - start) / 1000
    })
  const checks = [ask('1', 6), ask('hanging', 60), ask('2', 13), ask('3', 20), ask('4', 29)]
  await vi.advanceTimersByTimeAsync(60_000)
  await Promise.all(checks)
  vi.useRealTimers()
  expect(seconds).toEqual({ 1: 6, hanging: 14, 2: 13, 3: 20, 4: 28 })
})

test('a submission contains all scans read before it, and no later ones', async () => {
  deliverScan('1')
  const submission = page.afterAllScans(async () => {
    expect(await deliverScan('2')).toBe('refused')
    return [...stored]
  })
  expect(await submission).toEqual(['A1'])
  deliverScan('wrong')
  expect(await page.afterAllScans(async () => 'submitted')).toBeUndefined()
})

test('users who leave while a scan is about to ask something can still answer', async () => {
  deliverScan('whole box')
  pressBack()
  await vi.waitFor(() => expect(document.querySelector('[role=alertdialog]')).not.toBeNull())
  expect(document.querySelector('.mask')).toBeNull()
  pressBack()
  await vi.waitFor(() => expect(frontPage.value?.path).toBe('/tasks'))
})

test("a second tap doesn't submit again, but retries if the first one failed", async () => {
  const submit = (isBooked: boolean) =>
    page.afterAllScans(async () => {
      await new Promise((resolve) => setTimeout(resolve, 5))
      stored.push('sent')
      return isBooked
    })
  await Promise.all([submit(true), submit(true)])
  expect(stored).toEqual(['sent'])
  await Promise.all([submit(false), submit(true)])
  expect(stored).toEqual(['sent', 'sent', 'sent'])
})
