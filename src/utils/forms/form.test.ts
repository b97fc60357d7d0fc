import { mount } from '@vue/test-utils'
import Vant from 'vant'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Component, defineComponent, h, ref } from 'vue'
import {
  configurePages,
  deliverScan,
  frontPage,
  interruptAt,
  openPage,
  pressBack,
  restartAt,
  resumeAt,
} from '@/screen'
import { feedback } from '@/screen/feedback'
import ScreenRoot from '@/screen/ScreenRoot.vue'
import { SqlHelper } from '../device/SqlHelper'
import { reportUploads, type Uploads } from '../files/uploads'
import { ServerFailure } from '../servers/request'
import { useSending } from './attempts'
import { useDefaults } from './defaults'
import { useForm } from './form'
import { usePopupForm } from './popupForm'

vi.mock('@/platform/database')

type Bill = {
  ID?: number
  Name: string
  Count: string
  BillTime?: string
  Remark?: string
  StoreRemark?: string
  goods?: Goods[]
}
/** `left` changes by itself, and isn't the user's work. */
type Goods = { name: string; units: number; left?: number }

const save = vi.fn(async (_bill: Bill) => {})
const stored = { total: 0, ended: 0, failed: false }
const upload = ref<Uploads>(stored)
let load: (() => Promise<Bill>) | false = false
let latest: (() => Promise<Partial<Bill>>) | false = false
let closeAfter: false | undefined
let readFigures: (() => Promise<unknown>) | undefined
let hasWork: ((bill: Bill) => boolean) | undefined
let isDecision = false
let confirm = async (_bill: Bill): Promise<true | Partial<Bill>> => true
let form: ReturnType<typeof useForm<Bill>>
/** A default of new records, such as the time. */
let preset = ''
let popup: ReturnType<typeof usePopupForm<Bill>>
let kept: ReturnType<typeof usePopupForm<Bill>>

const UploadGrid = defineComponent(() => {
  reportUploads(upload)
  return () => null
})

const unansweredRecord = () => form.unanswered.value?.about

const lost = new ServerFailure({ ResCode: -4, ResDesc: 'Net Err', ResData: null })
const dialog = () => document.querySelector('[role=alertdialog]')?.textContent

const blank = { Name: '', Count: '' }
const options = () => ({
  checks: ({ Name, Count }: Bill): [unknown, string][] => [
    [Name, '请输入名称'],
    [Count, '请输入数量'],
  ],
  hasWork,
  isDecision,
  about: ({ Name }: Bill) => Name,
  confirm: (fields: Bill) => confirm(fields),
  save,
})
const views: Record<string, Component> = {
  '/list': () => h('p'),
  '/form': defineComponent(() => {
    const initial = () => ({ ...blank, Count: preset })
    form = useForm<Bill>(initial, { ...options(), load, latest, closeAfter, readFigures })
    return () => h(UploadGrid)
  }),
  '/bill': defineComponent(() => {
    const initial = () => ({ Name: '桃酥', Count: preset, BillTime: preset })
    form = useForm<Bill>(initial, options())
    return () => h('p')
  }),
  '/kept': defineComponent(() => {
    kept = usePopupForm<Bill>(() => blank, { save, latest: async () => ({ Name: '桃酥' }) })
    return () => h('p')
  }),
  '/goods': defineComponent(() => {
    form = useForm<Bill>(() => blank, {
      load,
      latest,
      save,
      lines: {
        goods: ({ name, units }: Goods) => ({ about: name, sent: units, text: `${units}袋` }),
      },
    })
    return () => h('p')
  }),
  '/choice': defineComponent(() => {
    const text = ({ Name, Count }: Bill) => `${Name}${Count}`.replace('T00:00', '')
    const choices = { 原料: { fields: ['Name' as const, 'Count' as const], text } }
    form = useForm<Bill>(() => blank, { load, latest, save, choices })
    return () => h('p')
  }),
  '/popup': defineComponent(() => {
    popup = usePopupForm<Bill>(() => ({ ...blank, Count: preset }), options())
    return () => h(UploadGrid)
  }),
}
/** A page without a form. */
const scans = { head: ref({ date: '' }), count: 0, reset: () => {} }
views['/scans'] = defineComponent(() => {
  scans.head.value = { date: preset }
  scans.reset = useDefaults(
    scans.head,
    () => ({ date: preset }),
    () => scans.count > 0,
  )
  return () => h('p')
})
let copyOnce: ReturnType<typeof useSending>
views['/copies'] = defineComponent(() => {
  copyOnce = useSending('复制', () => {})
  return () => h('p')
})
configurePages({
  pages: Object.fromEntries(Object.keys(views).map((path) => [path, {}])),
  tabs: [],
  defaultTitle: '',
  load: async (path) => views[path],
})

let screen: ReturnType<typeof mount>
let users = 0
beforeEach(async () => {
  vi.useFakeTimers()
  SqlHelper.Init(`7_${++users}`)
  save.mockReset()
  upload.value = stored
  screen = mount(ScreenRoot, { global: { plugins: [Vant] }, attachTo: document.body })
  await restartAt('/list')
  await openPage('/form')
  await vi.advanceTimersByTimeAsync(0)
  form.fields.value = { Name: '牛肉', Count: '2' }
})
afterEach(() => {
  screen.unmount()
  localStorage.clear()
  confirm = async () => true
  preset = ''
  vi.useRealTimers()
})

async function open(address: string) {
  await openPage(address)
  await vi.advanceTimersByTimeAsync(0)
  return form
}

async function lose(one: { submit(): Promise<unknown> }) {
  save.mockRejectedValueOnce(lost)
  await expect(one.submit()).rejects.toBe(lost)
}

async function tap(name: string) {
  await vi.advanceTimersByTimeAsync(0)
  ;[...document.querySelectorAll('button')].find((one) => one.textContent?.trim() === name)?.click()
  await vi.advanceTimersByTimeAsync(0)
}

/** Submits the form, closes the notice that something has changed, and returns its text. */
async function submitUntilNotice() {
  const calls = save.mock.calls.length
  const submitting = form.submit()
  await vi.advanceTimersByTimeAsync(0)
  const text = dialog()
  await tap('知道了')
  await submitting
  expect(save).toHaveBeenCalledTimes(calls)
  return text
}

const passTime = (now: string) => {
  preset = now
  document.dispatchEvent(new Event('visibilitychange'))
}

test('preset dates are those of today until the user begins, and then stay as shown', async () => {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(false)
  const countAfter = (date: string) => {
    passTime(date)
    return form.fields.value.Count
  }
  await open('/form')
  expect(countAfter('12-25')).toBe('12-25')
  preset = '12-26'
  await vi.advanceTimersByTimeAsync(60_000)
  expect(form.fields.value.Count).toBe('12-26')
  form.fields.value.Name = '牛肉'
  expect(countAfter('12-27')).toBe('12-26')
  await form.submit()
  expect(save.mock.calls).toEqual([[{ Name: '牛肉', Count: '12-26' }]])

  await open('/form')
  form.noteDate('12-27')
  expect(countAfter('12-28')).toBe('12-27')

  await open('/form')
  upload.value = { total: 1, ended: 0, failed: false }
  expect(countAfter('12-29')).toBe('12-28')
  upload.value = stored

  load = async () => ({ Name: '牛肉', Count: '12-28' })
  await open('/form')
  load = false
  expect(countAfter('12-30')).toBe('12-28')
  // Nothing was typed, but the user is being asked about what is shown.
  let answer = (_isSure: true) => {}
  confirm = () =>
    new Promise((resolve) => {
      answer = resolve
    })
  await open('/bill')
  const submitting = form.submit()
  await vi.advanceTimersByTimeAsync(0)
  expect(countAfter('12-31')).toBe('12-30')
  answer(true)
  await submitting
})

test('a page without a form begins again with the date of today', async () => {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(false)
  const dateAfter = (date: string) => {
    passTime(date)
    return scans.head.value.date
  }
  preset = '12-25'
  await open('/scans')
  expect(dateAfter('12-26')).toBe('12-26')
  scans.count = 1
  expect(dateAfter('12-27')).toBe('12-26')
  scans.count = 0
  scans.reset()
  expect(scans.head.value.date).toBe('12-27')
  expect(dateAfter('12-28')).toBe('12-28')
})

test('a bill is dated when it is sent, unless its time was chosen or may be known to the servers', async () => {
  const refused = new Error('refused')
  const begin = async () => {
    preset = '17:50'
    await open('/bill')
    form.fields.value.Name = '牛肉'
    preset = '08:50'
  }
  const sent = () => save.mock.lastCall?.[0].BillTime
  await begin()
  save.mockRejectedValueOnce(refused)
  await expect(form.submit()).rejects.toBe(refused)
  expect([sent(), form.fields.value.BillTime]).toEqual(['08:50', '08:50'])
  preset = '08:51'
  await lose(form)
  expect(sent()).toBe('08:51')
  preset = '08:55'
  await form.answer('open')
  await form.submit()
  expect(sent()).toBe('08:51')

  for (const chosen of ['17:50', '12:00']) {
    await begin()
    form.noteDate(chosen)
    form.fields.value.BillTime = chosen
    await form.submit()
    expect(sent()).toBe(chosen)
  }
})

test('saves once, however often it is tapped, and closes its page half a second later', async () => {
  await Promise.all([form.submit(), form.submit()])
  await form.submit()
  expect(save.mock.calls).toEqual([[{ Name: '牛肉', Count: '2' }]])
  expect(frontPage.value?.path).toBe('/form')
  await vi.advanceTimersByTimeAsync(500)
  expect(frontPage.value?.path).toBe('/list')
})

test('the second of two quick taps says nothing over the success of the first', async () => {
  closeAfter = false
  await openPage('/form')
  await vi.advanceTimersByTimeAsync(0)
  closeAfter = undefined
  form.fields.value = { Name: '牛肉', Count: '2' }
  feedback.toast = '登记成功'
  await form.submit()
  await form.submit()
  expect(feedback.toast).toBe('登记成功')
  await vi.advanceTimersByTimeAsync(1000)
  await form.submit()
  expect(feedback.toast).toBe('请输入名称')
  expect(save).toHaveBeenCalledOnce()
})

test('shows the message of the first check that fails', async () => {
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

test('reads the record to edit, and saves nothing before it has arrived', async () => {
  const record = { Name: '酸奶', Count: '1' }
  let answer = (_bill: Bill) => {}
  load = () =>
    new Promise((resolve) => {
      answer = resolve
    })
  await openPage('/form')
  await vi.advanceTimersByTimeAsync(0)
  load = false
  await form.submit()
  expect(save).not.toHaveBeenCalled()
  answer(record)
  await vi.advanceTimersByTimeAsync(0)
  form.fields.value.Count = '9'
  await form.submit()
  expect(save.mock.calls).toEqual([[{ Name: '酸奶', Count: '9' }]])
  expect(record.Count).toBe('1')
})

test('shows what colleagues have changed before anything is sent, and keeps what was typed', async () => {
  const debt = vi.fn(async () => '2')
  readFigures = async () => form.refresh({ Count: await debt() })
  await open('/form')
  readFigures = undefined
  form.refresh({ Count: '2' })
  form.fields.value.Name = '山楂汁'
  for (const [failure, reason] of [
    [lost, '网络错误'],
    [new ServerFailure({ ResCode: -1, ResDesc: '单据已作废', ResData: null }), '单据已作废'],
  ] as const) {
    debt.mockRejectedValueOnce(failure)
    await form.submit()
    expect(feedback.toast).toBe(`数据尚未更新，请稍后再提交\n${reason}`)
  }
  debt.mockResolvedValue('1')
  expect(await submitUntilNotice()).toContain('数据刚刚更新')
  expect(form.fields.value).toEqual({ Name: '山楂汁', Count: '1' })
  await form.submit()
  expect(save.mock.calls).toEqual([[{ Name: '山楂汁', Count: '1' }]])
})

test('waits for running uploads unless Back is pressed, and leaves out none that failed', async () => {
  const sending = { total: 2, ended: 1, failed: false }
  upload.value = sending
  const saved = form.submit()
  await vi.advanceTimersByTimeAsync(5000)
  expect(feedback.masks[0].text).toBe('图片上传中 2/2')
  pressBack()
  await saved
  upload.value = { total: 0, ended: 0, failed: true }
  await form.submit()
  expect(feedback.toast).toContain('上传失败')
  expect(save).not.toHaveBeenCalled()
  upload.value = sending
  const retried = form.submit()
  upload.value = stored
  await retried
  expect(save).toHaveBeenCalledOnce()
})

test('a form that is set aside while its pictures are uploaded covers no other page, and is not sent', async () => {
  form.fields.value = { Name: '牛肉', Count: '2' }
  upload.value = { total: 2, ended: 1, failed: false }
  const submitted = form.submit()
  await vi.advanceTimersByTimeAsync(0)
  await interruptAt('/list', 'shen')
  await submitted
  upload.value = stored
  await vi.advanceTimersByTimeAsync(0)
  expect(feedback.masks).toEqual([])
  expect(save).not.toHaveBeenCalled()
})

test("a form without an answer can't be changed until the user knows whether it was booked", async () => {
  feedback.toast = ''
  await lose(form)
  expect([form.isLocked.value, unansweredRecord(), feedback.toast]).toEqual([true, '牛肉', ''])
  expect(await deliverScan('1')).toBe('refused')
  await form.submit()
  pressBack()
  await vi.advanceTimersByTimeAsync(0)
  expect(dialog()).toContain('可能已经生效')
  expect(dialog()).not.toContain('继续填写')
  pressBack()
  await form.answer('open')
  expect([form.isLocked.value, unansweredRecord()]).toEqual([false, undefined])
  form.fields.value.Count = '3'
  save.mockRejectedValueOnce(new Error('refused'))
  await expect(form.submit()).rejects.toThrow('refused')
  // The refusal was an answer, so the outcome is known.
  await form.submit()
  expect(save.mock.calls.map(([{ Count }]) => Count)).toEqual(['2', '3', '3'])
})

test('an unanswered record that was booked ends like any success', async () => {
  await lose(form)
  await form.answer('booked')
  await form.submit()
  await vi.advanceTimersByTimeAsync(500)
  expect(frontPage.value?.path).toBe('/list')
  expect(save).toHaveBeenCalledOnce()
})

test('confirming a record in another copy of the form also ends the first one', async () => {
  const one = form
  await lose(one)
  const other = await open('/form')
  expect([other.unanswered.value?.about, other.isLocked.value]).toEqual(['牛肉', false])
  await other.answer('booked')
  expect(dialog()).toBeUndefined()
  pressBack()
  await vi.advanceTimersByTimeAsync(500)
  expect(frontPage.value?.path).toBe('/list')
  expect(save).toHaveBeenCalledOnce()
})

test('a record that was entered again in another copy is not sent from the first one', async () => {
  const one = form
  await lose(one)
  const other = await open('/form')
  other.fields.value = { Name: '牛肉', Count: '2' }
  await other.submit()
  expect(save).toHaveBeenCalledOnce()
  await other.answer('open')
  await other.submit()
  await vi.advanceTimersByTimeAsync(500)
  await one.submit()
  expect(save).toHaveBeenCalledTimes(2)
  expect(one.unanswered.value?.verdict).toBe('open')
  await one.answer('booked')
  await vi.advanceTimersByTimeAsync(500)
  expect(frontPage.value?.path).toBe('/list')
})

test.each([
  ['是，不再提交', '/list', 1],
  ['不是，保留', '/form', 2],
])('asks if the text typed since is the unanswered record: %s', async (answer, path, calls) => {
  await lose(form)
  await restartAt('/list')
  await open('/form')
  form.fields.value = { Name: '牛肉', Count: '2' }
  const answered = form.answer('booked')
  await tap(answer)
  await answered
  await vi.advanceTimersByTimeAsync(500)
  expect(frontPage.value?.path).toBe(path)
  if (path === '/form') await form.submit()
  expect(save).toHaveBeenCalledTimes(calls)
})

test('a decision that was booked is over in every copy of its form', async () => {
  isDecision = true
  await lose(form)
  await restartAt('/list')
  await open('/form')
  await form.answer('booked')
  isDecision = false
  await vi.advanceTimersByTimeAsync(500)
  expect(frontPage.value?.path).toBe('/list')
})

test("users who can't find out yet can enter the next record, and are reminded of the first", async () => {
  await lose(form)
  await restartAt('/list')
  await open('/form')
  form.fields.value = { Name: '酸奶', Count: '3' }
  await form.submit()
  form.startNext?.()
  await form.submit()
  expect(save.mock.calls.map(([{ Name }]) => Name)).toEqual(['牛肉', '酸奶'])
  await open('/form')
  expect(unansweredRecord()).toBe('牛肉')
})

test('one record in doubt hides no later one, even if the clock was set back in between', async () => {
  await lose(form)
  await restartAt('/list')
  vi.setSystemTime(Date.now() - 24 * 3600_000)
  await open('/form')
  form.startNext?.()
  form.fields.value = { Name: '酸奶', Count: '3' }
  await lose(form)
  await restartAt('/list')
  await open('/form')
  expect(unansweredRecord()).toBe('牛肉')
  form.startNext?.()
  expect(unansweredRecord()).toBe('酸奶')
})

test('old answers are forgotten, but no record in doubt', async () => {
  const key = `Attempts_${SqlHelper.dbName}`
  const noted = () => JSON.parse(localStorage.getItem(key) ?? '[]')
  await lose(form)
  const [first] = noted()
  const answered = Array.from({ length: 100 }, (_, id) => ({ ...first, id, verdict: 'open' }))
  const last = { ...first, id: 'last', about: '酸奶' }
  localStorage.setItem(key, JSON.stringify([first, ...answered, last]))
  await restartAt('/list')
  await open('/form')
  form.startNext?.()
  expect(unansweredRecord()).toBe('酸奶')
  await form.answer('open')
  expect(noted().length).toBeLessThan(30)
  await open('/form')
  expect(unansweredRecord()).toBe('牛肉')
})

test('another window shows a running attempt until it is answered', async () => {
  const key = `Attempts_${SqlHelper.dbName}`
  const sent = await lose(form).then(() => JSON.parse(localStorage.getItem(key) ?? '')[0])
  await form.answer('open')
  const note = (attempts: object[]) => {
    localStorage.setItem(key, JSON.stringify(attempts))
    dispatchEvent(new Event('storage'))
  }
  note([{ ...sent, id: 'other', about: '酸奶' }])
  expect(unansweredRecord()).toBe('酸奶')
  note([])
  expect(unansweredRecord()).toBeUndefined()
})

test('users only see their own attempts, even if the clock was years behind', async () => {
  await lose(form)
  const mine = SqlHelper.dbName
  SqlHelper.Init(`7_${++users}`)
  await open('/form')
  expect(unansweredRecord()).toBeUndefined()
  SqlHelper.Init(mine)
  await open('/form')
  expect(unansweredRecord()).toBe('牛肉')
  vi.setSystemTime(Date.now() + 11 * 365 * 24 * 3600_000)
  await open('/form')
  expect(unansweredRecord()).toBe('牛肉')
})

test("a form without an answer can't be changed, even if the storage is full", async () => {
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError')
  })
  await lose(form)
  full.mockRestore()
  expect(form.isLocked.value).toBe(true)
  await form.answer('open')
  expect(form.isLocked.value).toBe(false)
})

test('a record that failed without a network can be sent again at once', async () => {
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  save.mockRejectedValueOnce(lost)
  await expect(form.submit()).rejects.toBe(lost)
  expect(feedback.toast).toContain('没有网络')
  network.mockRestore()
  await form.submit()
  expect(save).toHaveBeenCalledTimes(2)
})

test('a popup takes one record after the other, each as it was given', async () => {
  await openPage('/popup')
  await vi.advanceTimersByTimeAsync(0)
  popup.open({ Name: '桃酥' })
  await popup.submit()
  expect(popup.isOpen.value).toBe(true)
  expect(feedback.toast).toBe('请输入数量')
  popup.open({ Name: '桃酥', Count: '1' })
  await popup.submit()
  popup.open({ Name: '米饼', Count: '2' })
  await popup.submit()
  expect(save.mock.calls.map(([{ Name }]) => Name)).toEqual(['桃酥', '米饼'])
  await vi.advanceTimersByTimeAsync(1000)
  expect(frontPage.value?.path).toBe('/popup')
})

test('Back asks before it discards input, but not if there is none or it was saved', async () => {
  const isAsking = () => document.querySelector('[role=alertdialog]') !== null
  const back = async () => {
    pressBack()
    await vi.advanceTimersByTimeAsync(0)
    return isAsking()
  }
  expect(await back()).toBe(true)
  await tap('继续填写')
  expect([frontPage.value?.path, isAsking()]).toEqual(['/form', false])
  await back()
  await tap('仍然离开')
  expect(frontPage.value?.path).toBe('/list')

  await openPage('/form')
  await vi.advanceTimersByTimeAsync(0)
  form.fields.value = { Name: '牛肉', Count: '2' }
  await form.submit()
  expect(await back()).toBe(false)
  expect(frontPage.value?.path).toBe('/list')

  await openPage('/form')
  await vi.advanceTimersByTimeAsync(0)
  upload.value = { total: 1, ended: 0, failed: false }
  expect(await back()).toBe(true)
  await tap('继续填写')
  upload.value = { total: 0, ended: 0, failed: false }
  expect(await back()).toBe(false)
  expect(frontPage.value?.path).toBe('/list')
})

test('a stored record that was only looked at is left without a question', async () => {
  hasWork = ({ Count }) => Count !== ''
  load = async () => ({ Name: '酸奶', Count: '1' })
  const leave = async (change: Partial<Bill>) => {
    await openPage('/form')
    await vi.advanceTimersByTimeAsync(0)
    Object.assign(form.fields.value, change)
    pressBack()
    await vi.advanceTimersByTimeAsync(0)
    return document.querySelector('[role=alertdialog]') === null
  }
  expect(await leave({})).toBe(true)
  expect(await leave({ Count: '' })).toBe(true)
  expect(await leave({ Count: '2' })).toBe(false)
  hasWork = undefined
  load = false
})

test('a popup keeps what was typed for a new record, and asks before it drops changes to a stored one', async () => {
  await openPage('/popup')
  await vi.advanceTimersByTimeAsync(0)
  const close = async () => {
    popup.isOpen.value = false
    await vi.advanceTimersByTimeAsync(0)
    return !popup.isOpen.value
  }
  popup.open()
  popup.fields.value.Name = '桃酥'
  expect(await close()).toBe(true)
  popup.edit({ Name: '米饼' })
  expect(await close()).toBe(true)
  popup.edit({ Name: '米饼' })
  popup.fields.value.Count = '3'
  expect(await close()).toBe(false)
  await tap('仍然离开')
  expect([popup.isOpen.value, frontPage.value?.path]).toEqual([false, '/popup'])
  preset = '11:00'
  popup.open()
  expect(popup.fields.value).toEqual({ Name: '桃酥', Count: '' })
  await close()
  pressBack()
  await tap('继续填写')
  expect([popup.isOpen.value, popup.fields.value.Name]).toEqual([true, '桃酥'])
  await close()
  pressBack()
  await tap('仍然离开')
  expect(frontPage.value?.path).toBe('/form')
})

test('a popup that keeps a new record waits for its pictures, and leaves out none that failed', async () => {
  await open('/popup')
  popup.open()
  const close = async () => {
    popup.isOpen.value = false
    await vi.advanceTimersByTimeAsync(0)
    return !popup.isOpen.value
  }
  upload.value = { total: 1, ended: 0, failed: false }
  expect([await close(), feedback.masks[0].text]).toEqual([false, '图片上传中 1/1'])
  upload.value = { total: 0, ended: 0, failed: true }
  await vi.advanceTimersByTimeAsync(0)
  expect([popup.isOpen.value, feedback.toast]).toEqual([true, '有图片上传失败，请重新上传或删除'])
  upload.value = stored
  expect(await close()).toBe(true)
})

test('a popup takes the next record although one is in doubt, which stays noted', async () => {
  await open('/popup')
  popup.open()
  popup.fields.value = { Name: '桃酥', Count: '1' }
  await lose(popup)
  popup.isOpen.value = false
  popup.open()
  expect([popup.isLocked.value, popup.fields.value.Name]).toEqual([true, '桃酥'])
  popup.startNext?.()
  expect([popup.isLocked.value, popup.fields.value.Name]).toEqual([false, ''])
  popup.fields.value = { Name: '米饼', Count: '1' }
  await popup.submit()
  popup.open()
  expect(popup.unanswered.value?.about).toBe('桃酥')
  await popup.answer('booked')
  expect([popup.isOpen.value, popup.unanswered.value, dialog()]).toEqual([
    true,
    undefined,
    undefined,
  ])
  expect(save).toHaveBeenCalledTimes(2)
})

test('Back leads to the popup that holds the work, as it was opened', async () => {
  await open('/popup')
  let title = ''
  const show = (ID: number) =>
    popup.open({ ID }, () => {
      title = `账户${ID}`
    })
  show(1)
  popup.fields.value.Name = '桃酥'
  popup.isOpen.value = false
  show(2)
  popup.isOpen.value = false
  pressBack()
  await tap('继续填写')
  expect([popup.isOpen.value, popup.fields.value.Name, title]).toEqual([true, '桃酥', '账户1'])
})

test('the answer to the last question is saved with the fields, but not kept if that fails', async () => {
  confirm = async ({ Count }) => ({ Count: `${Count}0` })
  save.mockRejectedValueOnce(new Error('refused'))
  await expect(form.submit()).rejects.toThrow('refused')
  expect(form.fields.value.Count).toBe('2')
  await form.submit()
  expect(save.mock.calls.map(([{ Count }]) => Count)).toEqual(['20', '20'])
})

test('a popup only shows unanswered attempts for its own record', async () => {
  await open('/popup')
  popup.edit({ ID: 1, Name: '桃酥', Count: '1' })
  popup.fields.value.Count = '5'
  await lose(popup)
  popup.isOpen.value = false
  await tap('仍然离开')

  popup.edit({ ID: 2, Name: '米饼', Count: '1' })
  await popup.submit()
  popup.open({ ID: 2 })
  expect(popup.unanswered.value).toBeUndefined()
  popup.edit({ ID: 1, Name: '桃酥', Count: '1' })
  expect(popup.unanswered.value?.about).toBe('桃酥')
  // It is shown as it was sent, so that nothing is lost if it has to be sent again.
  expect(popup.fields.value.Count).toBe('5')
  expect(save.mock.calls.map(([{ ID }]) => ID)).toEqual([1, 2])
})

test('a stored record whose answer was lost is saved again without a question', async () => {
  await openPage('/kept')
  await vi.advanceTimersByTimeAsync(0)
  kept.edit({ Name: '桃酥', Count: '1' })
  kept.fields.value.Count = '2'
  save.mockRejectedValueOnce(lost)
  await expect(kept.submit()).rejects.toBe(lost)
  await kept.submit()
  expect(save.mock.calls.map(([{ Count }]) => Count)).toEqual(['2', '2'])
  expect(kept.isOpen.value).toBe(false)
})

test.each([
  ['while a form was open', async () => {}],
  [
    'while its user had to sign in again',
    async () => {
      await interruptAt('/list', 'shen')
      await resumeAt('/list', 'shen')
      await vi.advanceTimersByTimeAsync(0)
    },
  ],
])('lines that a colleague has changed %s are shown beside those of the user', async (_, pass) => {
  const stored = { Name: '面粉', Count: '', goods: [{ name: '面粉', units: 200, left: 9 }] }
  load = latest = async () => structuredClone(stored)
  await open('/goods')
  load = latest = false
  const { fields } = form
  const [line] = fields.value.goods as Goods[]
  line.units = 201
  stored.goods[0].units = 202
  await pass()
  await submitUntilNotice()
  expect(form.conflict.value).toEqual({
    before: { 面粉: '200袋' },
    stored: { 面粉: '202袋' },
    typed: { 面粉: '201袋' },
  })
  await form.submit()
  expect(save.mock.calls[0][0].goods).toMatchObject([{ units: 201 }])
})

test('each of two people keeps the lines that only they have changed', async () => {
  const [flour, sugar, salt] = ['面粉', '白糖', '盐'].map((name) => ({ name, units: 1 }))
  const stored = { Name: '面粉', Count: '', goods: [flour, sugar, salt] }
  load = latest = async () => structuredClone(stored)
  await open('/goods')
  load = latest = false
  const { fields } = form
  fields.value.goods = [{ name: '水', units: 3 }, { ...flour, units: 2 }, sugar]
  stored.goods = [flour, { ...sugar, units: 5 }, salt, { name: '油', units: 4 }]
  await submitUntilNotice()
  expect(form.conflict.value?.stored).toEqual({ 面粉: '1袋', 白糖: '5袋', 盐: '1袋', 油: '4袋' })
  await form.submit()
  expect(save.mock.calls[0][0].goods).toEqual([
    { name: '水', units: 3 },
    { name: '面粉', units: 2 },
    { name: '白糖', units: 5 },
    { name: '油', units: 4 },
  ])
})

test.each([
  ['Remark', '', '送冷库', true],
  ['Remark', '周五送', '送冷库', true],
  ['Remark', '送冷库', '送冷库', false],
  ['Remark', '周五送', '急', false],
  ['StoreRemark', '周五送', '送冷库', true],
] as const)(
  'a %s "%s" beside a colleague\'s "%s" is a conflict: %s',
  async (field, own, now, isConflict) => {
    const stored = { Name: '面粉', Count: '1', [field]: '急' }
    load = latest = async () => ({ ...stored })
    await open('/form')
    load = latest = false
    form.fields.value[field] = own
    stored[field] = now
    if (isConflict) {
      await submitUntilNotice()
      expect(form.conflict.value?.stored).toEqual({ 备注信息: now })
    }
    await form.submit()
    expect(save.mock.calls).toMatchObject([[{ [field]: own }]])
  },
)

test('changes that arrive after a login are noticed before a form is sent', async () => {
  const stored = { Name: '牛肉', Count: '' }
  load = () => new Promise((resolve) => setTimeout(() => resolve({ ...stored }), 1000))
  await open('/form')
  load = false
  await vi.advanceTimersByTimeAsync(1000)
  form.fields.value.Count = '2'
  form.reading?.renew()
  await interruptAt('/list', 'shen')
  stored.Name = '羊肉'
  await resumeAt('/list', 'shen')
  await vi.advanceTimersByTimeAsync(1000)
  // The login may expire again before anybody has noticed.
  await interruptAt('/list', 'shen')
  await resumeAt('/list', 'shen')
  expect(form.fields.value).toEqual({ Name: '羊肉', Count: '2' })
  await submitUntilNotice()
  await form.submit()
  expect(save).toHaveBeenCalledOnce()
})

test('choices that depend on each other are never mixed from those of two people', async () => {
  const stored = { Name: '面粉', Count: '5千克', BillTime: '8:00' }
  load = latest = async () => structuredClone(stored)
  await open('/choice')
  load = latest = false
  form.fields.value.Count = '25千克'
  Object.assign(stored, { Name: '白糖', BillTime: '9:00' })
  await submitUntilNotice()
  expect(form.conflict.value).toEqual({
    before: { 原料: '面粉5千克' },
    stored: { 原料: '白糖5千克' },
    typed: { 原料: '面粉25千克' },
  })
  await form.submit()
  expect(save.mock.calls[0][0]).toEqual({ Name: '面粉', Count: '25千克', BillTime: '9:00' })
})

test("a choice that only reads as before doesn't overwrite that of a colleague unseen", async () => {
  const stored = { Name: '面粉', Count: '' }
  load = latest = async () => ({ ...stored })
  await open('/choice')
  load = latest = false
  form.fields.value.Count = 'T00:00'
  stored.Name = '白糖'
  await submitUntilNotice()
  expect(form.conflict.value).toMatchObject({ stored: { 原料: '白糖' }, typed: { 原料: '面粉' } })
})

test('a date that this user has saved without an answer is not taken for a change by others', async () => {
  const stored = { Name: '', Count: '2026-03-05' }
  load = latest = async () => structuredClone(stored)
  await open('/choice')
  load = latest = false
  form.fields.value.Count = '2026-03-07'
  await lose(form)
  stored.Count = '2026-03-07T00:00'
  form.fields.value.Count = '2026-03-08'
  await form.submit()
  expect(save.mock.calls.at(-1)).toMatchObject([{ Count: '2026-03-08' }])
})

test('lines that this user has saved without an answer are not taken for a change by others', async () => {
  const stored = { Name: '面粉', Count: '', goods: [{ name: '面粉', units: 200 }] }
  load = latest = async () => structuredClone(stored)
  await open('/goods')
  load = latest = false
  const [line] = form.fields.value.goods as Goods[]
  line.units = stored.goods[0].units = 201
  await lose(form)
  const [typed] = form.fields.value.goods as Goods[]
  typed.units = 202
  await form.submit()
  expect(save.mock.calls.map(([{ goods }]) => goods?.[0].units)).toEqual([201, 202])
})

test.each([3, 5])(
  'what this user puts back after a lost answer is saved, with %i bags of a colleague',
  async (sugar) => {
    const goods = (units: number, sugar: number) => [
      { name: '面粉', units },
      { name: '糖', units: sugar },
    ]
    const stored = { Name: '面粉', Count: '1', goods: goods(200, 3) }
    load = latest = async () => structuredClone(stored)
    await open('/goods')
    load = latest = false
    const { fields } = form
    Object.assign(fields.value, { Count: '2', goods: goods(201, 3) })
    save.mockImplementationOnce(async (bill) => {
      Object.assign(stored, bill, { goods: goods(201, sugar) })
      throw lost
    })
    await expect(form.submit()).rejects.toBe(lost)
    Object.assign(fields.value, { Count: '1', goods: goods(200, 3) })
    if (sugar === 5) await submitUntilNotice()
    await form.submit()
    expect(save.mock.calls.at(-1)).toMatchObject([{ Count: '1', goods: goods(200, sugar) }])
  },
)

test('after two lost answers, a field that the servers never return still counts as unsaved', async () => {
  load = async () => ({ Name: '仓管', Count: '1' })
  latest = async () => ({ Name: '仓管' })
  await open('/form')
  load = latest = false
  form.fields.value.Count = '2'
  for (const _ of [1, 2]) await lose(form)
  pressBack()
  await vi.advanceTimersByTimeAsync(0)
  expect(dialog()).toContain('离开后将丢失')
})

test('a copy of one record says nothing about that of another, nor about another copy of it', async () => {
  await open('/copies')
  const copy = async (ID: string | number, name: string, answer?: string) => {
    const sending = copyOnce({ ID }, name, () => save({ ...blank, Name: name }))
    if (answer) await tap(answer)
    return sending
  }
  save.mockRejectedValueOnce(lost)
  await expect(copy(1, '桃酥二')).rejects.toBe(lost)
  expect(await copy('2', '米饼二')).toBe(true)
  expect(await copy('1', '桃酥二', '去核对')).toBe(false)
  expect(await copy('1', '桃酥二', '已生效')).toBe(true)
  save.mockRejectedValueOnce(lost)
  await expect(copy('1', '桃酥三')).rejects.toBe(lost)
  expect(await copy('1', '桃酥四', '已生效')).toBe(true)
  expect(save.mock.calls.map(([{ Name }]) => Name)).toEqual([
    '桃酥二',
    '米饼二',
    '桃酥三',
    '桃酥四',
  ])
})
