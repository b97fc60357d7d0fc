import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { choose, pressBack, toast } from '@/screen'
import { staysInOrg } from '../currentOrg'
import { SqlHelper, sql } from '../device/SqlHelper'
import { ServerFailure } from '../servers/request'
import type { Booking } from './booking'
import type { Trace } from './evidence'
import { noteRequest, readRequestNote, readUnanswered, unanswered } from './requestNotes'
import { submitGoods } from './submitGoods'
import { traceInBackground } from './unansweredGoods'

vi.mock('@/platform/database')
vi.mock('../device/FileLogger')
vi.mock('../currentOrg', () => ({ staysInOrg: vi.fn(async () => true) }))
vi.mock('@/screen', async (original) => ({
  ...(await original<typeof import('@/screen')>()),
  choose: vi.fn(),
}))

interface Request {
  TaskID: string
  Count: number
}

const post = vi.fn<Booking<Request>['post']>()
const trace = vi.fn<Booking<Request>['trace']>()
const record = vi.fn<Booking<Request>['record']>(() => [])
const booking: Booking<Request> = {
  post,
  trace,
  record: (request) => record(request),
  reload() {},
  spoken: '',
}

beforeAll(() => SqlHelper.Init('1_1'))
beforeEach(async () => {
  vi.clearAllMocks()
  await readUnanswered()
  await SqlHelper.ExecuteSql(sql`DELETE FROM BookingAttempt`)
  await readUnanswered()
})
afterEach(() => void vi.useRealTimers())

const fail = (ResCode: number, Code?: string) =>
  new ServerFailure({ ResCode, ResDesc: '已销售', ResData: Code ? { Code } : null })
const noAnswer = fail(-4)
const found: Trace = { seen: '货物已发往江夏商行' }

const send = (Count: number, prepare?: () => unknown) =>
  submitGoods(booking, 't', async (book) => {
    await prepare?.()
    await book({ TaskID: 't', Count })
  })

test('goods that the servers show as moved after a lost answer are booked', async () => {
  post.mockRejectedValueOnce(noAnswer)
  trace.mockResolvedValueOnce(found)
  expect(await send(1)).toBe(true)
  expect(record).toHaveBeenCalledOnce()
  expect(await readRequestNote('t')).toBeUndefined()
  expect(unanswered.size).toBe(0)
})

test('a lost request is looked for before anything is checked again', async () => {
  post.mockRejectedValueOnce(noAnswer)
  trace.mockRejectedValue(noAnswer)
  expect(await send(1)).toBe(false)
  const check = vi.fn()
  expect(await send(2, check)).toBe(false)
  expect(unanswered.has('t')).toBe(true)

  trace.mockResolvedValueOnce(found)
  expect(await send(2, check)).toBe(true)
  expect(check).not.toHaveBeenCalled()
  expect(record).toHaveBeenCalledExactlyOnceWith({ TaskID: 't', Count: 1 })
})

test('without a connection nothing is sent, and the task stays open', async () => {
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  post.mockRejectedValue(noAnswer)
  expect(await send(1)).toBe(false)
  expect(await readRequestNote('t')).toBeUndefined()

  await noteRequest({ TaskID: 't', Count: 1 })
  trace.mockResolvedValue('notFound')
  expect(await send(2)).toBe(false)
  expect(unanswered.has('t')).toBe(true)
  expect((await readRequestNote<Request>('t'))?.request.Count).toBe(1)
  online.mockRestore()
  post.mockReset()
})

test('a request that a slow server books after the next check is recorded as it was sent', async () => {
  post.mockRejectedValueOnce(noAnswer)
  trace.mockResolvedValueOnce('notFound').mockResolvedValueOnce('notFound')
  await send(1)
  post.mockRejectedValueOnce(fail(-1))
  trace.mockResolvedValueOnce(found)
  expect(await send(2)).toBe(true)
  expect(record).toHaveBeenCalledExactlyOnceWith({ TaskID: 't', Count: 1 })
})

test('a task may be changed once no server can be at work on it, or one refuses a code', async () => {
  const leave = () => submitGoods(booking, 't', async () => {})
  await noteRequest({ TaskID: 't', Count: 1 })
  trace.mockResolvedValue('notFound')
  await leave()
  expect(unanswered.has('t')).toBe(true)
  vi.setSystemTime(Date.now() + 3 * 60_000)
  await leave()
  expect(unanswered.has('t')).toBe(false)
  vi.useRealTimers()

  await noteRequest({ TaskID: 't', Count: 1 })
  await submitGoods(booking, 't', () => Promise.reject(fail(-2, 'a')))
  expect(unanswered.has('t')).toBe(false)
  expect(await readRequestNote('t')).toBeDefined()
})

test('the user is only asked if no operation can tell, and once until a refusal', async () => {
  await noteRequest({ TaskID: 't', Count: 1 })
  trace.mockResolvedValue('untraceable')
  vi.mocked(choose).mockResolvedValueOnce('未生效，重新提交')
  await submitGoods(booking, 't', async () => {})
  post.mockRejectedValueOnce(fail(-1))
  vi.mocked(choose).mockResolvedValueOnce('已生效，标记为已提交')
  expect(await send(2)).toBe(true)
  expect(choose).toHaveBeenCalledTimes(2)
  expect(record).toHaveBeenCalledExactlyOnceWith({ TaskID: 't', Count: 1 })
})

test('users are told if others have fulfilled the bill, and can give up their task', async () => {
  const fulfilment = async () => ({ bill: '销售单1', staff: '韩大海', DeviceID: '' })
  const giveUp = vi.fn()
  const shipping = { ...booking, bills: { fulfilment, giveUp } }
  const check = () => submitGoods(shipping, 't', () => Promise.reject(fail(-1)))
  vi.mocked(choose).mockResolvedValueOnce('知道了').mockResolvedValueOnce('放弃任务')
  expect(await check()).toBe(false)
  expect(giveUp).not.toHaveBeenCalled()

  post.mockRejectedValueOnce(fail(-1))
  expect(await submitGoods(shipping, 't', (book) => book({ TaskID: 't', Count: 1 }))).toBe(true)
  expect(giveUp).toHaveBeenCalledExactlyOnceWith('t')
  const message = expect.stringContaining('销售单1已由韩大海完成')
  expect(choose).toHaveBeenLastCalledWith(expect.objectContaining({ message }))
})

test('a request that fulfils its bill while it is looked for is not called the work of others', async () => {
  await noteRequest({ TaskID: 't', Count: 1 })
  trace.mockResolvedValueOnce('notFound').mockResolvedValueOnce(found)
  const fulfilment = async () => ({ bill: '销售单1', staff: '韩大海', DeviceID: '' })
  const shipping = { ...booking, bills: { fulfilment, giveUp: vi.fn() } }
  expect(await submitGoods(shipping, 't', async () => {})).toBe(true)
  expect(choose).not.toHaveBeenCalled()
  expect(record).toHaveBeenCalledOnce()
})

test('lists find out about unanswered goods once there is a connection', async () => {
  const lists = ['t', 'other', 'gone']
  for (const TaskID of lists) await noteRequest({ TaskID, Count: 1 })
  trace.mockRejectedValue(noAnswer)
  const closed = { ...booking, runExclusively: async () => false }
  for (const TaskID of lists) traceInBackground(TaskID === 'gone' ? closed : booking, [{ TaskID }])
  await vi.waitFor(() => expect(trace).toHaveBeenCalledTimes(3))
  await submitGoods(booking, 'new', async () => {})

  trace.mockResolvedValue(found)
  dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(trace).toHaveBeenCalledTimes(6))
  await submitGoods(booking, 'new', async () => {})
  expect([...unanswered]).toEqual(['gone'])
})

test('a connection that returns during a look-up is not missed', async () => {
  await noteRequest({ TaskID: 't', Count: 1 })
  trace.mockImplementationOnce(async () => {
    dispatchEvent(new Event('online'))
    throw noAnswer
  })
  trace.mockResolvedValueOnce(found)
  traceInBackground(booking, [{ TaskID: 't' }])
  await vi.waitFor(() => expect(unanswered.size).toBe(0))
})

test('a task that turns out to be booked while the organisation is checked is not submitted again', async () => {
  await noteRequest({ TaskID: 't', Count: 1 })
  let find: (found: Trace) => void = () => {}
  trace.mockReturnValueOnce(
    new Promise((resolve) => {
      find = resolve
    }),
  )
  traceInBackground(booking, [{ TaskID: 't' }])
  await vi.waitFor(() => expect(trace).toHaveBeenCalled())
  vi.mocked(staysInOrg).mockImplementationOnce(async () => {
    find(found)
    await vi.waitFor(() => expect(unanswered.size).toBe(0))
    return true
  })
  const check = vi.fn()
  expect(await send(1, check)).toBe(true)
  expect(check).not.toHaveBeenCalled()
})

/** Sends a request whose user stops waiting. Returns how to answer it. */
async function leaveWhileSending() {
  let answer: (failure?: Error) => void = () => {}
  post.mockImplementationOnce(
    () =>
      new Promise((resolve, reject) => {
        answer = (failure) => (failure ? reject(failure) : resolve(null))
      }),
  )
  const sending = send(1)
  await vi.waitFor(() => expect(post).toHaveBeenCalledOnce())
  expect(pressBack()).toBe(true)
  expect(await sending).toBe(false)
  expect(unanswered.has('t')).toBe(true)
  return answer
}

test.each([
  ['a success', undefined, { records: 1, isLocked: false }],
  ['a refusal', fail(-1), { records: 0, isLocked: false }],
  ['a lost answer', noAnswer, { records: 0, isLocked: true }],
])('%s after its user has stopped waiting is taken in', async (_, failure, expected) => {
  trace.mockResolvedValue('untraceable')
  const answer = await leaveWhileSending()
  answer(failure)
  await vi.waitFor(async () => {
    if (expected.isLocked) expect(trace).toHaveBeenCalledTimes(2)
    expect(unanswered.has('t')).toBe(expected.isLocked)
  })
  expect(record).toHaveBeenCalledTimes(expected.records)
  expect(!!(await readRequestNote('t'))).toBe(expected.isLocked)
})

test('a success that comes while another task is submitted is taken in after that', async () => {
  trace.mockResolvedValue('untraceable')
  const answer = await leaveWhileSending()
  await submitGoods(booking, 'other', async () => {
    answer()
    await new Promise((resolve) => setTimeout(resolve, 20))
    expect(unanswered.has('t')).toBe(true)
  })
  await vi.waitFor(() => expect(unanswered.size).toBe(0))
  expect(record).toHaveBeenCalledOnce()
})

test('a late refusal is not shown if another attempt has booked the goods', async () => {
  const tell = vi.spyOn(toast, 'bad')
  trace.mockResolvedValue('notFound')
  const answer = await leaveWhileSending()
  post.mockResolvedValueOnce(null)
  expect(await send(1)).toBe(true)
  tell.mockClear()
  answer(fail(-1))
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(tell).not.toHaveBeenCalled()
})

test('if no operation can tell, the next attempt waits for the answer to the first', async () => {
  trace.mockResolvedValue('untraceable')
  const answer = await leaveWhileSending()
  const check = vi.fn()
  const next = send(1, check)
  await vi.waitFor(() => expect(trace).toHaveBeenCalled())
  answer()
  expect(await next).toBe(true)
  expect(check).not.toHaveBeenCalled()
  expect(choose).not.toHaveBeenCalled()
  expect(record).toHaveBeenCalledOnce()
})

test('a second tap sends nothing and leaves the result open', async () => {
  post.mockResolvedValue(null)
  const isBooked = await submitGoods(booking, 't', async (book) => {
    const taps = [1, 1].map((Count) => book({ TaskID: 't', Count }))
    const ends = await Promise.allSettled(taps)
    expect(ends.map(({ status }) => status)).toEqual(['fulfilled', 'rejected'])
  })
  expect(isBooked).toBe(true)
  expect(post).toHaveBeenCalledOnce()

  const confirmLater = () => new Promise((resolve) => setTimeout(resolve, 20))
  expect(await Promise.all([send(1), send(1, confirmLater)])).toEqual([true, false])
  expect(post).toHaveBeenCalledTimes(2)
})
