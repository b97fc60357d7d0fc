import { beforeEach, expect, test, vi } from 'vitest'
import type { Org } from '@/records/account'
import { interruptAt, masked, showLoading, tell, toast } from '@/screen'
import { feedback } from '@/screen/feedback'
import { SetAppActions, SetAuthHost, SetOrgs, SetServerHost, SetToken, store } from '@/store'
import { FileLogger } from '../device/FileLogger'
import { noToast, Post, quietly, type ServerFailure, unlessRefused, waitForAnswer } from './request'

vi.mock('@/screen', async (original) => ({
  ...(await original<typeof import('@/screen')>()),
  toast: { bad: vi.fn() },
  tell: vi.fn(async () => {}),
  interruptAt: vi.fn(async () => {}),
}))
vi.mock('../device/FileLogger')
vi.spyOn(console, 'warn').mockReturnValue()

const server = vi.fn<typeof fetch>()
vi.stubGlobal('fetch', server)
const answer = (body: unknown, status = 200) =>
  server.mockImplementation(async () => Response.json(body, { status }))

beforeEach(() => {
  vi.clearAllMocks()
  SetAuthHost('https://auth.example')
  SetServerHost('https://terminal.example')
  SetToken('T')
})

test('a call goes to its server, and only the terminal server gets the token', async () => {
  answer({ ResCode: 0, ResDesc: '', ResData: null })
  showLoading('...')
  expect(await Post('/api/store/StaffMenuActions')).toEqual([])
  expect(feedback.indicator).toBe('')
  const login = { AccountName: 'a', AccountPwd: 'b', DeviceID: '', DeviceName: '' }
  await Post('/api/StoreAccount/login', login, { custom: { auth: true } })
  const source = { 'Content-Type': 'application/json', 'X-Source': 'APP' }
  expect(server.mock.calls.map(([url, init]) => [url, init?.headers, init?.body])).toEqual([
    ['https://terminal.example/api/store/StaffMenuActions', { ...source, 'X-Token': 'T' }, '{}'],
    ['https://auth.example/api/StoreAccount/login', source, JSON.stringify(login)],
  ])
})

const UNTOLD = '请求失败，服务器没有说明原因'

test.each([
  ['refuses', { ResCode: 7, ResDesc: '库存不足', ResData: { Code: '1' } }, 200, 7, '库存不足'],
  ['refuses without a word', { ResCode: 7, ResDesc: null }, 200, 7, UNTOLD],
  ['answers with the text "0"', { ResCode: '0', ResDesc: 'odd' }, 200, -4, '网络错误'],
  ['leaves the answer to a gateway', {}, 200, -4, '网络错误'],
  ['breaks down', { ResCode: 0 }, 500, -4, '网络错误'],
  ['answers something else', 'hello', 200, -4, '网络错误'],
])(
  'shows a message if a server %s, unless the caller does',
  async (_, body, status, code, text) => {
    answer(body, status)
    const failure = { ResCode: code, ResDesc: code === -4 ? 'Net Err' : text }
    await expect(Post('/api/store/StaffMenuActions')).rejects.toMatchObject(failure)
    expect(toast.bad).toHaveBeenCalledExactlyOnceWith(text)
    const silent = Post('/api/store/StaffMenuActions', {}, { custom: { hideToast: true } })
    await expect(silent).rejects.toMatchObject(failure)
    expect(toast.bad).toHaveBeenCalledOnce()
  },
)

test.each([
  ['HTTP 500', new Response('', { status: 500 })],
  ['No JSON, but 18 characters of text/plain;charset=UTF-8', new Response('{"Token": secret 1')],
])('a call that failed by %s is logged without secrets', async (message, reply) => {
  server.mockResolvedValue(reply)
  const login = { AccountName: 'a', AccountPwd: 'secret 2', DeviceID: '', DeviceName: '' }
  const path = '/api/StoreAccount/login'
  await expect(Post(path, login, { custom: { auth: true } })).rejects.toThrow('Net Err')
  const reason = expect.objectContaining({ message, stack: expect.any(String) })
  expect(FileLogger.error).toHaveBeenCalledExactlyOnceWith('【网络】', path, reason)
  expect(JSON.stringify(vi.mocked(FileLogger.error).mock.calls)).not.toContain('secret')
})

test('`unlessRefused` asks twice, and reports lost answers, but no refusals', async () => {
  const read = () => unlessRefused(() => Post('/api/store/StaffMenuActions', {}, noToast))
  server.mockResolvedValueOnce(Response.json({ ResCode: 7, ResDesc: '服务繁忙' }))
  answer({ ResCode: 0, ResDesc: '', ResData: [] })
  expect(await read()).toEqual({ value: [], refusal: '' })
  answer({ ResCode: 7, ResDesc: '无权查看' })
  expect(await masked('', read)).toEqual({ refusal: '无权查看' })
  answer({}, 500)
  await expect(read()).rejects.toThrow()
  expect(toast.bad).not.toHaveBeenCalled()
  await expect(masked('', read)).rejects.toThrow()
  expect(toast.bad).toHaveBeenCalledExactlyOnceWith('网络错误')
})

test('what is read quietly fails silently, and other calls only if somebody catches them', async () => {
  answer({ ResCode: 7, ResDesc: '服务繁忙' })
  const call = () => Post('/api/store/StaffMenuActions')
  const failureOf = (work: Promise<unknown>) => work.catch((failure: ServerFailure) => failure)
  const failures = await quietly(() => Promise.all([failureOf(quietly(call)), failureOf(call())]))
  expect(toast.bad).not.toHaveBeenCalled()
  // The app calls this for failures that nobody has caught.
  for (const failure of failures) (failure as ServerFailure).tellUser?.()
  expect(toast.bad).toHaveBeenCalledExactlyOnceWith('服务繁忙')
})

test('nothing is sent before a login has named the server', async () => {
  SetServerHost(null)
  await expect(Post('/api/store/StaffMenuActions')).rejects.toMatchObject({ isUnanswered: true })
  expect(server).not.toHaveBeenCalled()
})

test('an expired login shows one notice, however many calls fail until it is closed', async () => {
  answer({ ResCode: -1001, ResDesc: 'expired', ResData: null })
  const now = vi.spyOn(performance, 'now')
  let close = () => {}
  vi.mocked(tell).mockImplementation(
    () =>
      new Promise((closed) => {
        close = () => closed(undefined)
      }),
  )
  SetAppActions([{ MenuName: '使用手册', Platform: '' }])
  SetOrgs([{ StoreID: 1, OrgName: '南湖' }] as Org[])
  for (const [time, dialogs] of [
    [5000, 1],
    [6500, 1],
    [9000, 1],
    [9300, 1],
    [10_500, 2],
  ]) {
    now.mockReturnValue(time)
    const call = Post('/api/store/StaffMenuActions', {}, { custom: { hideToast: true } })
    await expect(call).rejects.toMatchObject({ ResCode: -1001 })
    expect(tell).toHaveBeenCalledTimes(dialogs)
    if (time < 9000) continue
    close()
    await vi.waitFor(() => expect(interruptAt).toHaveBeenCalledTimes(dialogs))
    SetServerHost('https://terminal.example')
  }
  expect(interruptAt).toHaveBeenLastCalledWith('/pages/Login', expect.anything())
  expect(store).toMatchObject({ AuthToken: null, AccountInfo: null, StoreInfo: null, Orgs: [] })
  expect(store.AppActions).toHaveLength(1)
})

test.each([0, -1001])(
  'the answer %i to an earlier login leaves the present one alone',
  async (ResCode) => {
    server.mockImplementation(async () => {
      SetToken('next')
      return Response.json({ ResCode, ResDesc: '', ResData: [{ MenuName: '企业资料' }] })
    })
    await expect(Post('/api/store/StaffMenuActions')).rejects.toMatchObject({ isUnanswered: true })
    expect(tell).not.toHaveBeenCalled()
  },
)

test('users who stop waiting are not told that the network has failed', async () => {
  const answer = waitForAnswer('核验中...', () => new Promise(() => {}))
  feedback.masks[0].leave?.()
  await expect(answer).rejects.toMatchObject({ isUnanswered: true, reason: '已停止等待' })
})
