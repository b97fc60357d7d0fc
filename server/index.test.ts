import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Envelope, Path } from '../src/records'
import { demoCodes } from './company/goods'
import { servers } from './index'
import type { Control, ControlReply } from './testing/control'

const http = createServer((request, response) =>
  servers(request, response, (error?: unknown) => {
    response.statusCode = error ? 500 : 404
    response.end(String(error))
  }),
)
let origin = ''
beforeAll(async () => {
  await new Promise<void>((listening) => http.listen(0, listening))
  origin = `http://localhost:${(http.address() as AddressInfo).port}`
})
afterAll(() => http.close())

/** Returns a phone with a world of its own. */
function phone(world: string) {
  const headers: Record<string, string> = { Cookie: `theme=dark; world=${world}` }
  const send = async (path: string, body: unknown) => {
    const response = await fetch(origin + path, {
      method: 'POST',
      headers,
      body: body instanceof FormData ? body : JSON.stringify(body),
    })
    return response.json()
  }
  const post = (path: Path | Lowercase<Path>, body: object = {}): Promise<Envelope> =>
    send(path, body)
  const login = async (AccountName = 'demo', AccountPwd = 'demo') => {
    const reply = await post('/api/StoreAccount/login', { AccountName, AccountPwd })
    if (reply.ResCode === 0) headers['X-Token'] = (reply.ResData as { Token: string }).Token
    return reply
  }
  const control = (order: Control): Promise<ControlReply> => send('/stand-in/control', order)
  return { send, post, login, control, headers }
}

test('the right password is required, and paths may be in any case', async () => {
  const { post, login, headers } = phone('login')
  for (headers['X-Token'] of ['', 'constructor'])
    expect(await post('/api/store/StaffMenuActions')).toMatchObject({ ResCode: -1001 })
  expect(await login('demo', 'wrong')).toMatchObject({ ResCode: -202 })
  expect(await login()).toMatchObject({ ResCode: 0, ResData: { TSHost: origin } })
  expect(await post('/api/store/storeandaccountinfo')).toMatchObject({
    ResCode: 0,
    ResData: { AccountInfo: { IsSuper: 1 } },
  })
})

test('knows trace codes in lower case, as some phones read them', async () => {
  const { post, login } = phone('case')
  await login()
  const { ResData } = await post('/api/TraceCode/QueryCodeInfo', {
    Code: demoCodes.carton.toLowerCase(),
  })
  expect(ResData).toMatchObject({ Code: { Code: demoCodes.carton } })
})

test('keeps worlds apart', async () => {
  const [one, two] = [phone('one'), phone('two')]
  await Promise.all([one.login(), two.login()])
  const divide = await one.control({ settings: { EnableStoreOrg: '1' }, state: 'settings' })
  expect(divide.state).toMatchObject({ EnableStoreOrg: '1' })
  const setting = { SKey: 'EnableStoreOrg' }
  expect((await one.post('/api/store/StoreSettingByKey', setting)).ResData).toMatchObject({
    SValue: '1',
  })
  expect((await two.post('/api/store/StoreSettingByKey', setting)).ResData).toMatchObject({
    SValue: '0',
  })
  expect((await two.control({})).calls.map(({ path }) => path)).toEqual([
    '/api/StoreAccount/login',
    '/api/store/StoreSettingByKey',
  ])
})

test('refuses, loses and expires the next calls as ordered', async () => {
  const { post, login, control } = phone('faults')
  await login()
  const path = '/api/Store/DelStoreStaffAccount'
  await control({
    faults: [
      { path, refuse: { code: -2, text: '核验未通过', data: { Code: 'A1' } } },
      { path, loseReply: true },
      { path, loseRequest: true },
      { path, postpone: true },
      { path: '/api/store/StaffMenuActions', calls: 2, expire: true },
    ],
  })
  expect(await post(path, { StaffID: 302 })).toEqual({
    ResCode: -2,
    ResDesc: '核验未通过',
    ResData: { Code: 'A1' },
  })
  for (const StaffID of [303, 304, 305]) await expect(post(path, { StaffID })).rejects.toThrow()
  const accounts = async (order: Control = {}) => {
    const { state } = await control({ ...order, state: 'staff' })
    return (state as { Account: string | null }[]).slice(1, 5).map(({ Account }) => Account)
  }
  expect(await accounts()).toEqual(['caiwu', null, 'caigou', 'shengchan'])
  expect(await accounts({ runPostponed: true })).toEqual(['caiwu', null, 'caigou', null])

  expect(await post('/api/store/StaffMenuActions')).toMatchObject({ ResCode: -1001 })
  await login()
  expect(await post('/api/store/StaffMenuActions')).toMatchObject({ ResCode: -1001 })
  await login()
  expect(await post('/api/store/StaffMenuActions')).toMatchObject({ ResCode: 0 })
})

test('gives an uploaded file back under the address it answers', async () => {
  const { send, headers } = phone('files')
  const form = new FormData()
  form.set('file', new File(['picture'], '门头.PNG', { type: 'image/png' }))
  form.set('user', 'test')
  const { ResData } = await send('/img/upload', form)
  expect(ResData).toMatch(/^\/\/localhost:\d+\/.+\.png$/)
  const stored = await fetch(`http:${ResData}?w=37&h=37`, { headers })
  expect(stored.headers.get('Content-Type')).toBe('image/png')
  expect(await stored.text()).toBe('picture')
})

test('shows consumers a product, unless the company keeps it to itself', async () => {
  const { post, login, headers } = phone('public')
  await login()
  const host = (await post('/api/store/StoreSettingByKey', { SKey: 'H5Host' })).ResData
  const { SValue } = host as { SValue: string }
  const visit = async () => (await fetch(`${SValue}/t/HXG001?p=1001`, { headers })).text()
  expect(await visit()).toContain('核桃桃酥')
  await post('/api/product/ModifyProduct', { ProductID: 'P1001', H5Show: 0 })
  expect(await visit()).not.toContain('核桃桃酥')
})

test('reads a licence from a picture that shows one', async () => {
  const { send, post } = phone('licences')
  const read = async (size: number) => {
    const form = new FormData()
    form.set('file', new File(['x'.repeat(size)], '1.jpg'))
    const { ResData: ImgUrl } = await send('/img/upload', form)
    return post('/api/Data/BizLicenseOCR', { ImgUrl })
  }
  expect(await read(5000)).toMatchObject({ ResCode: 0, ResData: { Name: '北泉杂粮加工有限公司' } })
  expect(await read(10)).toMatchObject({ ResCode: -1 })
})
