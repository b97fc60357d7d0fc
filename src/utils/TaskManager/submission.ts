import type { Statement } from '@/platform/database'
import type { FromDevice } from '@/records/saleOut'
import { ask, choose, masked, tell, toast } from '@/screen'
import { store } from '@/store'
import { action } from '../action'
import { TOLD_FOR } from '../freshness'
import { within } from '../http'
import { ToUrl } from '../pageFunctions'
import { say } from '../QLib/feedback'
import { ServerFailure } from '../request'
import { SqlHelper } from '../SqlHelper'
import {
  forgetNote,
  isOver,
  type Note,
  note,
  readNote,
  readUnanswered,
  reopen,
  type Sent,
  settled,
  unanswered,
} from './notes'
import { type Removal, refusedCode, tellFailure, tellRefusal } from './refusals'

const BUSY = '提交中...'
const CHECKING = '核验中...'

/** By which every submission names this device. */
export const fromDevice = (): FromDevice => ({
  IsSyncDevice: 1,
  SyncDeviceID: store.DeviceInfo.deviceId ?? '',
})

/** How the servers book scanned goods of one kind, and what this device makes of it. */
export interface Booking<Request extends Sent> {
  post(request: Request): Promise<unknown>
  /**
   * Looks for what a request without an answer would have done, and says what it sees. `false` when
   * nothing shows that it was booked, undefined when no operation can tell.
   */
  trace(request: Request): Promise<string | false | undefined>
  /** Where the user can look himself, then. */
  listPage?: string
  /** What this device keeps of its success, all or nothing. */
  record(request: Request, reply: unknown): Statement[]
  reload(request: Request, reply: unknown): unknown
  /** Told once it is done, aloud and until the user has read it, as far as the screen doesn't. */
  spoken?: string
  notice?: Parameters<typeof tell>[0]
}

/** Has a confirmed result booked. False when that was refused, and may be tried again. */
export type Book = () => Promise<boolean>

/**
 * The whole life of a submission. What became of an earlier one without an answer is found out first;
 * `prepare` then has the servers check the goods and the user confirm the result, who books it. True
 * once that is done and he has read it.
 */
export async function submit<Request extends Sent>(
  booking: Booking<Request>,
  TaskID: string,
  prepare: (book: (request: Request) => ReturnType<Book>) => Promise<unknown>,
  /** Takes what the servers refuse out of the task. */
  removal?: Removal,
): Promise<boolean> {
  running++
  try {
    const [before, lost] = await masked(CHECKING, async () => {
      await readUnanswered()
      const notes = [await readNote<Request>(TaskID)]
      await looking
      return [...notes, await readNote<Request>(TaskID)]
    })
    // It has just been found to be booked.
    if (before && !lost) return true
    const end = lost && (await findEnd(booking, lost))
    if (end && end !== 'open') return end === 'booked'
    return await submitAnew(booking, lost, prepare, removal)
  } finally {
    running--
  }
}

/** Submissions under way: while there are any, the app finds nothing out by itself. */
let running = 0

async function submitAnew<Request extends Sent>(
  booking: Booking<Request>,
  /** The request that nothing has shown to be booked yet. */
  lost: Note<Request> | undefined,
  prepare: (book: (request: Request) => ReturnType<Book>) => Promise<unknown>,
  removal?: Removal,
): Promise<boolean> {
  let isBooked = false
  let refusal: ServerFailure | undefined
  async function book(request: Request) {
    try {
      isBooked = await send(booking, request)
    } catch (failure) {
      if (!(failure instanceof ServerFailure) || (!lost && !refusedCode(failure))) {
        await tellFailure(failure)
        return false
      }
      refusal = failure
    }
    return true
  }
  try {
    await prepare(book)
  } catch (failure) {
    if (!(failure instanceof ServerFailure)) throw failure
    refusal = failure
  }
  if (!refusal) return isBooked
  // Slow servers may have booked the earlier request since: that is then what they refuse to repeat.
  if (lost && !refusal.isUnanswered && !refusal.isExpiry) {
    const end = await findEnd(booking, lost, refusal)
    if (end !== 'open') return end === 'booked'
  }
  await tellRefusal(refusal, removal)
  return false
}

/** What became of a request: booked, not so that it could be seen, or still unknown. */
type End = 'booked' | 'open' | 'unknown'

async function findEnd<Request extends Sent>(
  booking: Booking<Request>,
  lost: Note<Request>,
  refusal?: ServerFailure,
): Promise<End> {
  const { request } = lost
  let seen: string | false | undefined
  try {
    seen = await masked(CHECKING, () => booking.trace(request))
  } catch (failure) {
    if (!(failure instanceof ServerFailure)) throw failure
    if (failure.isUnanswered) toast.bad(failure.reason)
    if (failure.isUnanswered || failure.isExpiry) return 'unknown'
    seen = false
  }
  if (seen === undefined) {
    // Who has said that it was not booked is not asked again, until the servers refuse to repeat it.
    const isAsked = refusal || unanswered.has(request.TaskID)
    return isAsked ? askForEnd(booking, lost, refusal) : 'open'
  }
  if (seen) return (await keepFound(booking, request, seen)) ? 'booked' : 'unknown'
  // What the servers refuse now, they don't book later.
  if (refusal || isOver(lost)) await reopen(request.TaskID)
  return 'open'
}

/** The app's own look-ups, one after the other. */
let looking = Promise.resolve()

/** Finds out by itself which of a list's tasks are booked though their answer was lost. */
export function lookAfter<Request extends Sent>(
  booking: Omit<Booking<Request>, 'post'>,
  tasks: Sent[],
) {
  const lost = tasks.filter(({ TaskID }) => unanswered.has(TaskID))
  if (lost.length === 0) return
  looking = looking
    .then(async () => {
      for (const { TaskID } of lost) await lookOnce(booking, TaskID)
    })
    .catch((failure) => {
      console.warn(failure)
      addEventListener('online', () => lookAfter(booking, lost), { once: true })
    })
}

async function lookOnce<Request extends Sent>(
  booking: Omit<Booking<Request>, 'post'>,
  TaskID: string,
) {
  const lost = running ? undefined : await readNote<Request>(TaskID)
  const seen = lost && (await within(LONGEST_LOOK, booking.trace(lost.request)))
  if (seen && (await keep(booking, lost.request, Date.now())))
    toast.good(`已登记：${seen}`, { duration: TOLD_FOR })
}

async function askForEnd<Request extends Sent>(
  booking: Booking<Request>,
  { request }: Note<Request>,
  refusal?: ServerFailure,
): Promise<End> {
  const reason = refusal ? `${refusal.ResDesc}。\n` : ''
  const { listPage } = booking
  const way = await choose({
    title: '上次提交未收到答复',
    message: `${reason}上次提交可能已经生效，服务器无法告知结果。请先核对库存或单据，避免重复提交。`,
    buttons: [
      ...(listPage ? ['去核对'] : []),
      '已生效，标记为已提交',
      ...(refusal ? [] : ['未生效，重新提交']),
      '取消',
    ],
  })
  if (way === '去核对' && listPage) ToUrl(listPage)
  if (way === '未生效，重新提交') {
    await reopen(request.TaskID)
    return 'open'
  }
  if (way !== '已生效，标记为已提交') return 'unknown'
  return (await keep(booking, request, Date.now())) ? 'booked' : 'unknown'
}

/** The answer, or what the servers showed right after it was lost. */
type Outcome = { reply: unknown } | { seen: string }

const LONGEST_LOOK = 10_000

/** Fails when the request was refused, or nobody can say yet what became of it. */
const post = action(
  BUSY,
  async (work: () => Promise<unknown>, trace: () => Promise<unknown>): Promise<Outcome> => {
    try {
      return { reply: await work() }
    } catch (failure) {
      if (!(failure instanceof ServerFailure) || !failure.isUnanswered) throw failure
      const seen = await within(LONGEST_LOOK, trace()).catch(() => false)
      if (typeof seen !== 'string') throw failure
      return { seen }
    }
  },
)

/** False when the servers may have booked the request, or may yet, while this device doesn't know it. */
async function send<Request extends Sent>(
  booking: Booking<Request>,
  request: Request,
): Promise<boolean> {
  const { TaskID } = request
  let earlier: Note<Request> | undefined
  try {
    earlier = await readNote(TaskID)
    await note(request)
  } catch (error) {
    toast.bad('本机存储异常，未提交任务')
    throw error
  }
  let outcome: Outcome | undefined
  try {
    outcome = await post(
      () => booking.post(request),
      () => booking.trace(request),
    )
  } catch (failure) {
    if (!(failure instanceof ServerFailure)) throw failure
    if (failure.isUnanswered) return false
    if (earlier) await note(earlier.request, earlier.CreateTime)
    else await SqlHelper.ExecuteSql(forgetNote(TaskID))
    if (!earlier) settled(TaskID)
    throw failure
  }
  if (!outcome) return false
  if ('seen' in outcome) return keepFound(booking, request, outcome.seen)
  if (!(await keep(booking, request, outcome.reply))) return false
  const { spoken, notice = spoken && { title: '恭喜', message: `${spoken}!` } } = booking
  if (spoken) say(spoken)
  if (notice) await tell({ tone: 'good', ...notice })
  return true
}

async function keepFound<Request extends Sent>(
  booking: Booking<Request>,
  request: Request,
  seen: string,
) {
  // The answer would have named what was booked.
  if (!(await keep(booking, request, Date.now()))) return false
  say('已登记，无需再次提交')
  await tell({ title: '已登记，无需再次提交', tone: 'good', message: seen })
  return true
}

/** Notes on this device that the servers have booked a request. */
async function keep<Request extends Sent>(
  booking: Omit<Booking<Request>, 'post'>,
  request: Request,
  reply: unknown,
): Promise<boolean> {
  const { TaskID } = request
  const isKept = await recordSuccess([...forgetNote(TaskID), ...booking.record(request, reply)])
  if (!isKept) return false
  settled(TaskID)
  await booking.reload(request, reply)
  return true
}

/** The server has the task; the device must know it too, or the user would submit it again. */
async function recordSuccess(statements: Statement[]): Promise<boolean> {
  try {
    return await masked(BUSY, () => SqlHelper.ExecuteSql(statements))
  } catch {
    const answer = await ask({
      title: '任务已提交成功',
      message: '服务器已接收此任务，但本机未能记录提交状态。请重试记录，不要再次提交此任务！',
      confirmText: '重试记录',
      cancelText: '稍后处理',
    })
    return answer === 'confirmed' && recordSuccess(statements)
  }
}
