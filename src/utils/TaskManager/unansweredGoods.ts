import { choose, toast } from '@/screen'
import { ToUrl } from '@/utils/navigation'
import { staysInOrg } from '../currentOrg'
import { TOLD_FOR } from '../servers/freshness'
import { within } from '../servers/http'
import { checking, ServerFailure } from '../servers/request'
import { knownFrom, wasSentLongAgo } from '../servers/slowServers'
import { keepBooked, keepFound, type Sending } from './booking'
import { givesUp, toldFulfilment } from './fulfilment'
import {
  type GoodsNote,
  readGoodsNote,
  readUnanswered,
  reopenTask,
  type SentGoods,
  unanswered,
} from './goodsNotes'
import { mustSwitchOrg } from './taskOrgs'

const CHECKING = '核验中...'
const LONGEST_LOOK = 10_000

/** Whether a task is done (`over`), can be submitted (`open`), or neither is certain. */
type End = 'over' | 'open' | 'unknown'

/** A message if a request was booked, `false` if it was refused, and undefined if no answer came. */
type LateAnswer = string | false | undefined

/** The answers to requests whose users had stopped waiting, by note. */
const lateAnswers = new Map<string, LateAnswer | Promise<LateAnswer>>()
const keyOf = ({ request, CreateTime }: GoodsNote<SentGoods>) => `${request.TaskID} ${CreateTime}`

/** Traces a request, unless its answer has come. Waits for that if no operation can tell. */
async function look<Request extends SentGoods>(
  booking: Sending<Request>,
  note: GoodsNote<Request>,
): Promise<LateAnswer> {
  const late = lateAnswers.get(keyOf(note))
  return typeof late === 'string'
    ? late
    : ((await booking.trace(note.request, note.CreateTime)) ?? late)
}

/** Takes in the answer to a request whose user has stopped waiting. */
export async function awaitAnswer<Request extends SentGoods>(
  booking: Sending<Request>,
  note: GoodsNote<Request>,
  reply: Promise<unknown>,
) {
  const answer = reply.then(
    () => '上次提交已生效',
    (failure) => {
      if (!(failure instanceof ServerFailure) || !failure.isRefusal) return undefined
      // Servers also refuse goods that another attempt has booked meanwhile.
      if (unanswered.has(note.request.TaskID))
        toast.bad(`上次提交未成功：${failure.reason}`, { duration: TOLD_FOR })
      return false
    },
  )
  lateAnswers.set(keyOf(note), answer)
  lateAnswers.set(keyOf(note), await answer)
  lookAfter(booking, [note.request])
}

/**
 * Finds out what became of a request, and tells the user. `refusal` is why the servers won't repeat it, and
 * `told` says who has fulfilled the bill.
 */
export async function findEnd<Request extends SentGoods>(
  booking: Sending<Request>,
  lost: GoodsNote<Request>,
  refusal?: ServerFailure,
  told?: string,
): Promise<End> {
  const { request } = lost
  let seen: string | false | undefined
  try {
    seen = await checking(CHECKING, () => look(booking, lost))
  } catch (failure) {
    if (!(failure instanceof ServerFailure)) throw failure
    if (failure.isUnanswered) toast.bad(failure.reason)
    if (!failure.isRefusal) return 'unknown'
    seen = false
  }
  if (seen) return (await keepFound(booking, request, seen)) ? 'over' : 'unknown'
  if (seen === undefined) {
    // Users who said that nothing was booked are only asked again if the servers refuse a repeat.
    const isAsked = refusal || unanswered.has(request.TaskID)
    return isAsked ? askAboutGoods(booking, lost, refusal) : 'open'
  }
  if (told) return tellEnd(booking, request.TaskID, told)
  const toldNow = await toldFulfilment(booking, request.TaskID)
  // Look again, as this very request may have fulfilled the bill meanwhile.
  if (toldNow) return findEnd(booking, lost, refusal, toldNow)
  // What the servers refuse now won't be booked later.
  if (refusal || wasSentLongAgo(lost.CreateTime)) await reopenTask(request.TaskID)
  return 'open'
}

/** Tells the user if others have fulfilled the bill of a task, and offers to give up the task. */
export async function endOfBill<Request extends SentGoods>(
  booking: Sending<Request>,
  TaskID: string,
): Promise<End> {
  const told = await toldFulfilment(booking, TaskID)
  return told ? tellEnd(booking, TaskID, told) : 'open'
}

async function tellEnd<Request extends SentGoods>(
  booking: Sending<Request>,
  TaskID: string,
  told: string,
): Promise<End> {
  // Keep the codes: they show which goods have to be fetched back.
  await reopenTask(TaskID)
  if (!(await givesUp(told))) return 'unknown'
  await booking.bills?.giveUp(TaskID)
  return 'over'
}

async function askAboutGoods<Request extends SentGoods>(
  booking: Sending<Request>,
  { request, CreateTime }: GoodsNote<Request>,
  refusal?: ServerFailure,
): Promise<End> {
  const { listPage } = booking
  const from = refusal ? '' : knownFrom(CreateTime)
  const way = await choose({
    title: '上次提交未收到答复',
    message: `${refusal ? `${refusal.ResDesc}。\n` : ''}上次提交可能已经生效，服务器无法告知结果。请先核对库存或单据，避免重复提交。${from && `\n${from} 后可选“未生效”`}`,
    buttons: [
      ...(listPage ? ['去核对'] : []),
      '已生效，标记为已提交',
      ...(refusal || from ? [] : ['未生效，重新提交']),
      '取消',
    ],
  })
  if (way === '去核对' && listPage) ToUrl(listPage)
  if (way === '已生效，标记为已提交')
    return (await keepBooked(booking, request)) ? 'over' : 'unknown'
  if (way !== '未生效，重新提交') return 'unknown'
  await reopenTask(request.TaskID)
  return 'open'
}

/** Looks for a request right after its answer was lost. The servers may still be working on it. */
export const lookAtOnce = <Request extends SentGoods>(
  booking: Sending<Request>,
  { request, CreateTime }: GoodsNote<Request>,
) => within(LONGEST_LOOK, booking.trace(request, CreateTime)).catch(() => undefined)

/** The app's own lookups, which run one after the other. */
let looking = Promise.resolve()
const beingSubmitted = new Set<string>()
/** Lookups to start once nothing is being submitted. */
const postponed: (() => void)[] = []

/** Checks in the background which of these tasks were booked though their answer was lost. */
export function lookAfter<Request extends SentGoods>(
  booking: Sending<Request>,
  tasks: SentGoods[],
) {
  const lost = tasks.filter(({ TaskID }) => unanswered.has(TaskID))
  if (lost.length === 0) return
  looking = looking.then(async () => {
    const before = reconnections
    try {
      for (const { TaskID } of lost) await lookOnce(booking, TaskID)
    } catch (failure) {
      console.warn(failure)
      for (const { TaskID } of lost) waiting.set(TaskID, booking)
      // The connection may have come back long before this lookup failed.
      if (reconnections > before) lookAgain()
    }
  })
}

/** Tasks to look up once there is a connection. */
const waiting = new Map<string, Sending<SentGoods>>()
let reconnections = 0
addEventListener('online', () => {
  reconnections++
  lookAgain()
})

function lookAgain() {
  const tasks = [...waiting]
  waiting.clear()
  for (const [TaskID, booking] of tasks) lookAfter(booking, [{ TaskID }])
}

async function lookOnce<Request extends SentGoods>(booking: Sending<Request>, TaskID: string) {
  if (beingSubmitted.size > 0) {
    postponed.push(() => lookAfter(booking, [{ TaskID }]))
    return
  }
  const lost = await readGoodsNote<Request>(TaskID)
  const seen = lost && (await within(LONGEST_LOOK, look(booking, lost)))
  if (!seen) return
  const { inTurn = (record) => record() } = booking
  if (await inTurn(() => keepBooked(booking, lost.request)))
    toast.good(`已登记：${seen}`, { duration: TOLD_FOR })
}

/**
 * Handles a tap on "提交": runs `work` with the earlier request, if its outcome is unknown. The app's own
 * lookups wait meanwhile. Returns true at once if one of them has just found the task booked, and false while
 * an earlier tap for it is being handled, or if the task belongs to another organisation.
 */
export async function followSubmission<Request extends SentGoods>(
  TaskID: string,
  work: (lost?: GoodsNote<Request>) => Promise<boolean>,
): Promise<boolean> {
  if (beingSubmitted.has(TaskID)) return false
  beingSubmitted.add(TaskID)
  try {
    // Read it first, as a lookup may find the task booked while the organisation is checked.
    const before = await readGoodsNote<Request>(TaskID)
    if (!(await staysInOrg()) || (await mustSwitchOrg([{ TaskID }]))) return false
    const now = await checking(CHECKING, async () => {
      await readUnanswered()
      await looking
      return readGoodsNote<Request>(TaskID)
    })
    const isBooked = before && !now && lateAnswers.get(keyOf(before)) !== false
    return isBooked || (await work(now))
  } finally {
    beingSubmitted.delete(TaskID)
    for (const lookNow of postponed.splice(0)) lookNow()
  }
}
