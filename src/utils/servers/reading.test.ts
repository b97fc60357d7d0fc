import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { masked } from '@/screen'
import { feedback } from '@/screen/feedback'
import { SetServerHost } from '@/store'
import { useAnswer, useReading } from './reading'
import { Post, unlessRefused } from './request'

const reply = (envelope: object) => ({ ok: true, text: async () => JSON.stringify(envelope) })
const answer = vi.fn(async () => reply({ ResCode: 0, ResData: [] }))
const refusal = () => reply({ ResCode: -1, ResDesc: '库房已停用' })
const scope = effectScope()

beforeEach(async () => {
  vi.stubGlobal('fetch', answer)
  SetServerHost('http://company')
  // Loads the record shapes, which the first reply would wait for.
  await Post('/api/Store/StoreStaffs')
  vi.useFakeTimers()
  feedback.toast = '登记成功'
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

test('a reading that fails says so in its place, and tries again until it works', async () => {
  const reading = scope.run(() => useReading(() => Post('/api/Store/StoreStaffs')))
  await vi.advanceTimersByTimeAsync(0)
  expect([reading?.value, reading?.problem]).toEqual([[], ''])

  answer.mockRejectedValueOnce(new Error('offline')).mockResolvedValueOnce(refusal())
  await reading?.renew()
  expect([reading?.isOld, reading?.problem, feedback.toast]).toEqual([true, '网络错误', '登记成功'])
  await vi.advanceTimersByTimeAsync(3000)
  expect(reading?.problem).toBe('库房已停用')
  await vi.advanceTimersByTimeAsync(6000)
  expect([reading?.isOld, reading?.problem, feedback.toast]).toEqual([false, '', '登记成功'])

  // Failures of what a button asks for are still reported.
  answer.mockResolvedValueOnce(refusal())
  await masked('请求中...', () => reading?.read() as Promise<boolean>)
  expect(feedback.toast).toBe('库房已停用')
})

test('a slow answer never takes the place of a later one', async () => {
  const answers: ((count: number) => void)[] = []
  const load = () => new Promise<number>((resolve) => answers.push(resolve))
  const reading = effectScope().run(() => useReading(load))
  reading?.renew()
  answers[1](2)
  await vi.advanceTimersByTimeAsync(0)
  answers[0](1)
  await vi.advanceTimersByTimeAsync(0)
  expect([reading?.value, reading?.isOld]).toEqual([2, false])
})

test('what needs a fresh record does not go on if the page closes before it arrives', async () => {
  const page = effectScope()
  const reading = page.run(() => useReading(async () => 1))
  await vi.advanceTimersByTimeAsync(0)
  const isRead = reading?.read()
  page.stop()
  expect(await isRead).toBe(false)
})

test('a record that was promised and is not there is a failed reading', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const bill = async () => null as unknown as { lines: string[] }
  const reading = effectScope().run(() => useReading(async () => (await bill()).lines))
  await vi.advanceTimersByTimeAsync(0)
  expect([reading?.value, reading?.failed]).toEqual([undefined, true])
})

test('what was refused is asked again when a tap depends on it, but a default counts then', async () => {
  const ask = async () =>
    (await unlessRefused(() => Post('/api/Store/StoreStaffs'))).value ?? '默认'
  answer.mockResolvedValueOnce(refusal()).mockResolvedValueOnce(refusal())
  const setting = effectScope().run(() => useAnswer(ask))
  await vi.advanceTimersByTimeAsync(1000)
  expect([setting?.value, setting?.hasSeenRefusal]).toEqual(['默认', true])
  expect(await setting?.waitForValue()).toEqual([])
  const calls = answer.mock.calls.length
  expect(await setting?.waitForValue()).toEqual([])
  expect(answer).toHaveBeenCalledTimes(calls)
})

test.each([
  ['a setting that stays unknown is asked for with every tap', 1000, undefined, []],
  ['a default counts at the second tap, even if the first came early', 0, '默认', '默认'],
])('%s', async (_, firstTap, preset, atSecondTap) => {
  for (let call = 0; call < 4; call++) answer.mockResolvedValueOnce(refusal())
  const ask = async () =>
    (await unlessRefused(() => Post('/api/Store/StoreStaffs'))).value ?? preset
  const setting = effectScope().run(() => useAnswer<unknown>(ask))
  await vi.advanceTimersByTimeAsync(firstTap)
  const tap = setting?.waitForValue()
  await vi.advanceTimersByTimeAsync(1000)
  expect(await tap).toBe(preset)
  expect(await setting?.waitForValue()).toEqual(atSecondTap)
})

test('a setting is asked for until it is known, and at once where a tap depends on it', async () => {
  const heard = vi.fn()
  answer.mockRejectedValueOnce(new Error('offline')).mockRejectedValueOnce(new Error('offline'))
  const setting = effectScope().run(() => useAnswer(() => Post('/api/Store/StoreStaffs'), heard))
  await vi.advanceTimersByTimeAsync(0)
  expect([setting?.value, feedback.toast]).toEqual([undefined, '登记成功'])

  expect(await setting?.waitForValue()).toBeUndefined()
  expect(feedback.toast).toContain('网络错误')
  expect(await setting?.waitForValue()).toEqual([])
  await vi.advanceTimersByTimeAsync(60_000)
  expect(heard).toHaveBeenCalledExactlyOnceWith([])
})
