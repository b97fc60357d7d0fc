import { mount } from '@vue/test-utils'
import Vant from 'vant'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Component, defineComponent, h, ref } from 'vue'
import type { StoreInfo } from '@/records/account'
import { configurePages, frontPage, openPage, pressBack, restartAt } from '@/screen'
import { feedback } from '@/screen/feedback'
import ScreenRoot from '@/screen/ScreenRoot.vue'
import { SetStoreInfo } from '@/store'
import { useAttempts } from './attempts'
import { useForm } from './form'
import { usePopupForm } from './popupForm'
import { ServerFailure } from './request'
import { SqlHelper } from './SqlHelper'
import { reportUploads, type Uploads } from './uploads'

vi.mock('@/platform/database')

type Bill = { ID?: number; Name: string; Count: string; goods?: Goods[] }
/** What is left of them is nobody's work. */
type Goods = { name: string; units: number; left?: number }

const save = vi.fn(async (_bill: Bill) => {})
const stored = { total: 0, ended: 0, failed: false }
const upload = ref<Uploads>(stored)
let load: (() => Promise<Bill>) | false = false
let latest: (() => Promise<Partial<Bill>>) | false = false
let closeAfter: false | undefined
let hasWork: ((bill: Bill) => boolean) | undefined
let confirm = async (_bill: Bill): Promise<true | Partial<Bill>> => true
let form: ReturnType<typeof useForm<Bill>>
let popup: ReturnType<typeof usePopupForm<Bill>>
let kept: ReturnType<typeof usePopupForm<Bill>>

const UploadGrid = defineComponent(() => {
  reportUploads(upload)
  return () => null
})

const lost = new ServerFailure({ ResCode: -4, ResDesc: 'Net Err', ResData: null })
const dialog = () => document.querySelector('[role=alertdialog]')?.textContent

const blank = { Name: '', Count: '' }
const options = () => ({
  checks: ({ Name, Count }: Bill): [unknown, string][] => [
    [Name, '请输入名称'],
    [Count, '请输入数量'],
  ],
  hasWork,
  about: ({ Name }: Bill) => Name,
  confirm: (fields: Bill) => confirm(fields),
  save,
})
const views: Record<string, Component> = {
  '/list': () => h('p'),
  '/form': defineComponent(() => {
    form = useForm<Bill>(blank, { ...options(), load, latest, closeAfter })
    return () => h(UploadGrid)
  }),
  '/kept': defineComponent(() => {
    kept = usePopupForm<Bill>(blank, { save, latest: async () => ({ Name: '桃酥' }) })
    return () => h('p')
  }),
  '/goods': defineComponent(() => {
    form = useForm<Bill>(blank, {
      load,
      latest,
      save,
      lines: {
        goods: ({ name, units }: Goods) => ({ about: name, sent: units, text: `${units}袋` }),
      },
      rest: () => undefined,
    })
    return () => h('p')
  }),
  '/popup': defineComponent(() => {
    popup = usePopupForm<Bill>(blank, options())
    return () => h('p')
  }),
}
let copyOnce: ReturnType<typeof useAttempts>
views['/copies'] = defineComponent(() => {
  copyOnce = useAttempts('复制', () => {})
  return () => h('p')
})
configurePages({
  pages: { '/list': {}, '/form': {}, '/popup': {}, '/kept': {}, '/goods': {}, '/copies': {} },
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
  vi.useRealTimers()
})

async function open(address: string) {
  await openPage(address)
  await vi.advanceTimersByTimeAsync(0)
  return form
}

/** Nothing is left but what the device keeps. */
async function restart(database = SqlHelper.dbName) {
  SqlHelper.Init('other')
  await restartAt('/popup')
  popup.open()
  await vi.advanceTimersByTimeAsync(0)
  SqlHelper.Init(database)
  await restartAt('/list')
}

async function tap(name: string) {
  await vi.advanceTimersByTimeAsync(0)
  ;[...document.querySelectorAll('button')].find((one) => one.textContent?.trim() === name)?.click()
  await vi.advanceTimersByTimeAsync(0)
}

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

test('a slow answer neither takes the place of a later one nor lets old figures be sent', async () => {
  const answers: ((bill: Bill) => void)[] = []
  load = () => new Promise((resolve) => answers.push(resolve))
  await openPage('/form')
  await vi.advanceTimersByTimeAsync(0)
  load = false
  const answer = async (question: number) => {
    answers[question]({ Name: '酸奶', Count: `${question}` })
    await vi.advanceTimersByTimeAsync(0)
  }
  await answer(0)
  form.reading?.renew()
  const submitting = form.submit()
  await vi.advanceTimersByTimeAsync(0)
  form.reading?.renew()
  await answer(2)
  await submitting
  expect(save).not.toHaveBeenCalled()
  await answer(3)
  await answer(1)
  expect(form.fields.value.Count).toBe('3')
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

test('asks before it saves again what may have been saved already', async () => {
  save.mockRejectedValueOnce(lost)
  await expect(form.submit()).rejects.toBe(lost)
  pressBack()
  await vi.advanceTimersByTimeAsync(0)
  expect(document.querySelector('[role=alertdialog]')?.textContent).toContain('可能已经生效')
  pressBack()
  save.mockRejectedValueOnce(new Error('refused'))
  const refused = expect(form.submit()).rejects.toThrow('refused')
  await tap('未生效，再次提交')
  await refused
  // That one was answered.
  await form.submit()
  expect(save).toHaveBeenCalledTimes(3)
})

test.each<[string, string, Partial<Bill>, Partial<Bill> | undefined, string]>([
  ['ends the other copy of the form', '已生效', {}, undefined, ''],
  ['keeps the next one there', '已生效', { Name: '酸奶', Count: '' }, { Name: '酸奶' }, '尚未提交'],
  ['leaves the other copy to be sent', '未生效，重新填写', {}, { Name: '牛肉' }, ''],
])('an answer %s', async (_, answer, changed, left, said) => {
  const one = form
  save.mockRejectedValueOnce(lost)
  await expect(one.submit()).rejects.toBe(lost)
  Object.assign(one.fields.value, changed)
  await open('/form')
  expect(dialog()).toContain('牛肉')
  await tap(answer)
  pressBack()
  await vi.advanceTimersByTimeAsync(0)
  expect(feedback.toast ?? '').toContain(said)
  await vi.advanceTimersByTimeAsync(500)
  expect(frontPage.value?.path).toBe(left ? '/form' : '/list')
  if (left) expect(one.fields.value).toMatchObject(left)
  await one.submit()
  expect(dialog()).toBeUndefined()
  expect(save).toHaveBeenCalledTimes(left?.Name === '牛肉' ? 2 : 1)
})

test('a colleague hears of no attempt but his own, and of what earlier versions noted for all', async () => {
  save.mockRejectedValueOnce(lost)
  await expect(form.submit()).rejects.toBe(lost)
  const [mine, other] = [SqlHelper.dbName, `7_${++users}`]
  await restart(other)
  await open('/form')
  expect(dialog()).toBeUndefined()

  const old = {
    id: 'a',
    form: '/form Name,Count',
    params: {},
    time: Date.now() - 1000,
    about: '收款',
  }
  SetStoreInfo({ StoreID: 7 } as StoreInfo)
  localStorage.setItem('7_Attempts', JSON.stringify([old]))
  for (const user of [other, mine]) {
    await restart(user)
    await open('/form')
    expect(dialog()).toContain('收款')
    await tap('未生效，重新填写')
    await vi.advanceTimersByTimeAsync(0)
  }
  expect(dialog()).toContain('牛肉')
  await restart(mine)
  vi.setSystemTime(Date.now() + 31 * 24 * 3600_000)
  await open('/form')
  expect(dialog()).toBeUndefined()
  SetStoreInfo(null)
})

test('asks nothing about what was sent without any network', async () => {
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

test('Back asks before it drops work, but not what was saved or never typed', async () => {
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
  popup.open()
  expect(popup.fields.value.Name).toBe('桃酥')
  await close()
  pressBack()
  await tap('继续填写')
  expect([popup.isOpen.value, popup.fields.value.Name]).toEqual([true, '桃酥'])
  await close()
  pressBack()
  await tap('仍然离开')
  expect(frontPage.value?.path).toBe('/form')
})

test('a doubt about a new record outlives its popup, and ends with an empty form', async () => {
  await openPage('/popup')
  await vi.advanceTimersByTimeAsync(0)
  save.mockRejectedValueOnce(lost)
  popup.open()
  popup.fields.value = { Name: '桃酥', Count: '1' }
  await expect(popup.submit()).rejects.toBe(lost)
  popup.isOpen.value = false
  popup.open()
  const submitted = popup.submit()
  await tap('已生效，关闭')
  await submitted
  expect([popup.isOpen.value, save.mock.calls.length]).toEqual([false, 1])
  popup.open()
  expect(popup.fields.value).toEqual({ Name: '', Count: '' })
})

test('what the last question answers is saved with the fields, and not kept when that fails', async () => {
  confirm = async ({ Count }) => ({ Count: `${Count}0` })
  save.mockRejectedValueOnce(new Error('refused'))
  await expect(form.submit()).rejects.toThrow('refused')
  expect(form.fields.value.Count).toBe('2')
  await form.submit()
  expect(save.mock.calls.map(([{ Count }]) => Count)).toEqual(['20', '20'])
})

test('what was sent and never answered is asked about when the form opens again, also after a restart', async () => {
  save.mockRejectedValueOnce(lost)
  await expect(form.submit()).rejects.toBe(lost)
  await restart()
  await openPage('/form')
  await vi.advanceTimersByTimeAsync(0)
  expect(dialog()).toContain('牛肉')
  pressBack()
  await vi.advanceTimersByTimeAsync(0)
  const submitted = form.submit()
  await vi.advanceTimersByTimeAsync(0)
  expect(dialog()).toContain('牛肉')
  await tap('已生效')
  await submitted
  expect(save).toHaveBeenCalledOnce()

  await restart()
  await openPage('/form')
  await vi.advanceTimersByTimeAsync(0)
  expect(dialog()).toBeUndefined()
})

test('who taps before the question is there hears it once', async () => {
  save.mockRejectedValueOnce(lost)
  await expect(form.submit()).rejects.toBe(lost)
  await restart()
  await openPage('/form')
  form.fields.value = { Name: '牛肉', Count: '2' }
  const submitted = form.submit()
  await vi.advanceTimersByTimeAsync(0)
  expect(document.querySelectorAll('[role=alertdialog]')).toHaveLength(1)
  await tap('已生效')
  await submitted
  expect(dialog()).toBeUndefined()
  expect(save).toHaveBeenCalledOnce()
})

test('a popup tells only of unanswered attempts at the record that it shows', async () => {
  const isAsked = async () => {
    await vi.advanceTimersByTimeAsync(0)
    return document.querySelector('[role=alertdialog]') !== null
  }
  await openPage('/popup')
  await vi.advanceTimersByTimeAsync(0)
  popup.edit({ ID: 1, Name: '桃酥', Count: '1' })
  save.mockRejectedValueOnce(lost)
  await expect(popup.submit()).rejects.toBe(lost)
  popup.isOpen.value = false
  await tap('仍然离开')

  popup.edit({ ID: 2, Name: '米饼', Count: '1' })
  await popup.submit()
  popup.open({ ID: 2 })
  expect(await isAsked()).toBe(false)
  popup.edit({ ID: 1, Name: '桃酥', Count: '1' })
  expect(await isAsked()).toBe(true)
  await tap('已生效')
  expect(save.mock.calls.map(([{ ID }]) => ID)).toEqual([1, 2])
})

test('a record that is corrected after a lost answer becomes no second one, and its user hears so', async () => {
  save.mockRejectedValueOnce(lost)
  await expect(form.submit()).rejects.toBe(lost)
  form.fields.value.Count = '3'
  const submitted = form.submit()
  await tap('已生效，关闭')
  await submitted
  expect(feedback.toast).toBe('上次提交已生效，之后的修改没有保存')
  await vi.advanceTimersByTimeAsync(500)
  expect(frontPage.value?.path).toBe('/list')
  expect(save).toHaveBeenCalledOnce()
})

test('the next record that is typed after a lost answer stays, and only that is saved', async () => {
  save.mockRejectedValueOnce(lost)
  await expect(form.submit()).rejects.toBe(lost)
  form.fields.value.Count = ''
  form.fields.value.Name = '酸奶'
  const submitted = form.submit()
  await tap('已生效，保留其余内容')
  await submitted
  expect(form.fields.value).toEqual({ Name: '酸奶', Count: '' })
  form.fields.value.Count = '3'
  await form.submit()
  expect(save.mock.calls.map(([bill]) => bill)).toEqual([
    { Name: '牛肉', Count: '2' },
    { Name: '酸奶', Count: '3' },
  ])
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

test('lines that two people have changed are shown side by side before one of them goes over the other', async () => {
  const stored = { Name: '面粉', Count: '', goods: [{ name: '面粉', units: 200, left: 9 }] }
  load = latest = async () => structuredClone(stored)
  await open('/goods')
  load = latest = false
  const { fields } = form
  const [line] = fields.value.goods as Goods[]
  line.units = 201
  stored.goods[0].units = 202
  await form.submit()
  expect(save).not.toHaveBeenCalled()
  expect(form.conflict.value).toEqual({ stored: { 面粉: '202袋' }, typed: { 面粉: '201袋' } })
  // Two quick taps go over nothing that nobody has read.
  await form.submit()
  expect(save).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1000)
  await form.submit()
  expect(save.mock.calls[0][0].goods).toMatchObject([{ units: 201 }])
})

test('what was corrected after a lost answer, but not what others have changed, is said to be lost', async () => {
  const submitted = async (change: Partial<Goods>) => {
    await open('/goods')
    form.fields.value = { ...blank, goods: [{ name: '面粉', units: 200, left: 300 }] }
    save.mockRejectedValueOnce(lost)
    await expect(form.submit()).rejects.toBe(lost)
    Object.assign(form.fields.value.goods?.[0] ?? {}, change)
    const submitting = form.submit()
    await tap('已生效，关闭')
    await submitting
    return feedback.toast
  }
  expect(await submitted({ left: 100 })).not.toContain('没有保存')
  expect(await submitted({ units: 199 })).toContain('之后的修改没有保存')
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
  expect(await copy('1', '桃酥四', '已生效')).toBe(false)
  expect(await copy('1', '桃酥四')).toBe(true)
  expect(save.mock.calls.map(([{ Name }]) => Name)).toEqual([
    '桃酥二',
    '米饼二',
    '桃酥三',
    '桃酥四',
  ])
})
