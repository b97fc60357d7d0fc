import { choose, toast } from '@/screen'
import { ToUrl } from '@/utils/navigation'
import { staysInOrg } from '../currentOrg'
import { LONG_TOAST_MS } from '../servers/freshness'
import { within } from '../servers/http'
import { ServerFailure, waitForAnswer } from '../servers/request'
import { outcomeKnownFrom, wasSentLongAgo } from '../servers/slowServers'
import { recordBooking, recordFoundBooking, type Traceable } from './booking'
import { type Found, isFound, type Trace } from './evidence'
import { confirmGivingUp, describeFulfilment } from './fulfilment'
import {
  type RequestNote,
  readRequestNote,
  readUnanswered,
  reopenTask,
  type SentGoods,
  unanswered,
} from './requestNotes'
import { mustSwitchOrg } from './taskOrgs'

const CHECKING = '核验中...'
const LONGEST_LOOK = 10_000

/** Whether a task is done (`over`), can be submitted (`open`), or neither is certain. */
type TaskOutcome = 'over' | 'open' | 'unknown'

type LateAnswer = Found | 'refused'

/** The answers to requests whose users had stopped waiting, by note. Undefined if none has come. */
const lateAnswers = new Map<string, LateAnswer | undefined | Promise<LateAnswer | undefined>>()
const keyOf = ({ request, CreateTime }: RequestNote<SentGoods>) => `${request.TaskID} ${CreateTime}`

/** Traces a request, unless its answer has come. Waits for that if no operation can tell. */
async function traceRequest<Request extends SentGoods>(
  booking: Traceable<Request>,
  note: RequestNote<Request>,
): Promise<Trace | LateAnswer> {
  const late = lateAnswers.get(keyOf(note))
  if (isFound(late)) return late
  const trace = await booking.trace(note.request, note.CreateTime)
  return trace === 'untraceable' ? ((await late) ?? trace) : trace
}

/** Takes in the answer to a request whose user has stopped waiting. */
export async function receiveLateAnswer<Request extends SentGoods>(
  booking: Traceable<Request>,
  note: RequestNote<Request>,
  reply: Promise<unknown>,
) {
  const answer = reply.then(
    (): LateAnswer => ({ seen: '上次提交已生效' }),
    (failure) => {
      if (!(failure instanceof ServerFailure) || !failure.isRefusal) return undefined
      // Servers also refuse goods that another attempt has booked meanwhile.
      if (unanswered.has(note.request.TaskID))
        toast.bad(`上次提交未成功：${failure.reason}`, { duration: LONG_TOAST_MS })
      return 'refused'
    },
  )
  lateAnswers.set(keyOf(note), answer)
  lateAnswers.set(keyOf(note), await answer)
  traceInBackground(booking, [note.request])
}

/**
 * Finds out what became of a request, and tells the user. `refusal` is why the servers won't repeat it, and
 * `fulfilment` says who has fulfilled the bill.
 */
export async function findOutcome<Request extends SentGoods>(
  booking: Traceable<Request>,
  lost: RequestNote<Request>,
  refusal?: ServerFailure,
  fulfilment?: string,
): Promise<TaskOutcome> {
  const { request } = lost
  let trace: Trace | LateAnswer
  try {
    trace = await waitForAnswer(CHECKING, () => traceRequest(booking, lost))
  } catch (failure) {
    if (!(failure instanceof ServerFailure)) throw failure
    if (failure.isUnanswered) toast.bad(failure.reason)
    if (!failure.isRefusal) return 'unknown'
    trace = 'notFound'
  }
  if (isFound(trace))
    return (await recordFoundBooking(booking, request, trace)) ? 'over' : 'unknown'
  if (trace === 'untraceable') {
    // Users who said that nothing was booked are only asked again if the servers refuse a repeat.
    const isAsked = refusal || unanswered.has(request.TaskID)
    return isAsked ? askAboutGoods(booking, lost, refusal) : 'open'
  }
  if (fulfilment) return offerToGiveUp(booking, request.TaskID, fulfilment)
  const newFulfilment = await describeFulfilment(booking, request.TaskID)
  // Look again, as this very request may have fulfilled the bill meanwhile.
  if (newFulfilment) return findOutcome(booking, lost, refusal, newFulfilment)
  // What the servers refuse now won't be booked later.
  if (refusal || wasSentLongAgo(lost.CreateTime)) await reopenTask(request.TaskID)
  return 'open'
}

/** Tells the user if others have fulfilled the bill of a task, and offers to give up the task. */
export async function checkBill<Request extends SentGoods>(
  booking: Traceable<Request>,
  TaskID: string,
): Promise<TaskOutcome> {
  const fulfilment = await describeFulfilment(booking, TaskID)
  return fulfilment ? offerToGiveUp(booking, TaskID, fulfilment) : 'open'
}

async function offerToGiveUp<Request extends SentGoods>(
  booking: Traceable<Request>,
  TaskID: string,
  fulfilment: string,
): Promise<TaskOutcome> {
  // Keep the codes: they show which goods have to be fetched back.
  await reopenTask(TaskID)
  if (!(await confirmGivingUp(fulfilment))) return 'unknown'
  await booking.bills?.giveUp(TaskID)
  return 'over'
}

async function askAboutGoods<Request extends SentGoods>(
  booking: Traceable<Request>,
  { request, CreateTime }: RequestNote<Request>,
  refusal?: ServerFailure,
): Promise<TaskOutcome> {
  const { listPage } = booking
  const from = refusal ? '' : outcomeKnownFrom(CreateTime)
  const chosen = await choose({
    title: '上次提交未收到答复',
    message: `${refusal ? `${refusal.ResDesc}。\n` : ''}上次提交可能已经生效，服务器无法告知结果。请先核对库存或单据，避免重复提交。${from && `\n${from} 后可选“未生效”`}`,
    buttons: [
      ...(listPage ? ['去核对'] : []),
      '已生效，标记为已提交',
      ...(refusal || from ? [] : ['未生效，重新提交']),
      '取消',
    ],
  })
  if (chosen === '去核对' && listPage) ToUrl(listPage)
  if (chosen === '已生效，标记为已提交')
    return (await recordBooking(booking, request)) ? 'over' : 'unknown'
  if (chosen !== '未生效，重新提交') return 'unknown'
  await reopenTask(request.TaskID)
  return 'open'
}

/** Looks for a request right after its answer was lost. The servers may still be working on it. */
export const traceImmediately = <Request extends SentGoods>(
  booking: Traceable<Request>,
  { request, CreateTime }: RequestNote<Request>,
) => within(LONGEST_LOOK, booking.trace(request, CreateTime)).catch(() => undefined)

/** The app's own lookups, which run one after the other. */
let looking = Promise.resolve()
const beingSubmitted = new Set<string>()
/** Lookups to start once nothing is being submitted. */
const postponed: (() => void)[] = []

/** Checks in the background which of these tasks were booked though their answer was lost. */
export function traceInBackground<Request extends SentGoods>(
  booking: Traceable<Request>,
  tasks: SentGoods[],
) {
  const lost = tasks.filter(({ TaskID }) => unanswered.has(TaskID))
  if (lost.length === 0) return
  looking = looking.then(async () => {
    const before = reconnections
    try {
      for (const { TaskID } of lost) await traceTask(booking, TaskID)
    } catch (failure) {
      console.warn(failure)
      for (const { TaskID } of lost) waiting.set(TaskID, booking)
      // The connection may have come back long before this lookup failed.
      if (reconnections > before) traceWaiting()
    }
  })
}

/** Tasks to look up once there is a connection. */
const waiting = new Map<string, Traceable<SentGoods>>()
let reconnections = 0
addEventListener('online', () => {
  reconnections++
  traceWaiting()
})

function traceWaiting() {
  const tasks = [...waiting]
  waiting.clear()
  for (const [TaskID, booking] of tasks) traceInBackground(booking, [{ TaskID }])
}

async function traceTask<Request extends SentGoods>(booking: Traceable<Request>, TaskID: string) {
  if (beingSubmitted.size > 0) {
    postponed.push(() => traceInBackground(booking, [{ TaskID }]))
    return
  }
  const lost = await readRequestNote<Request>(TaskID)
  if (!lost) return
  const trace = await within(LONGEST_LOOK, traceRequest(booking, lost))
  if (!isFound(trace)) return
  const { runExclusively = (record) => record() } = booking
  if (await runExclusively(() => recordBooking(booking, lost.request)))
    toast.good(`已登记：${trace.seen}`, { duration: LONG_TOAST_MS })
}

/**
 * Handles a tap on "提交": runs `work` with the earlier request, if its outcome is unknown. The app's own
 * lookups wait meanwhile. Returns true at once if one of them has just found the task booked, and false while
 * an earlier tap for it is being handled, or if the task belongs to another organisation.
 */
export async function runSubmission<Request extends SentGoods>(
  TaskID: string,
  work: (lost?: RequestNote<Request>) => Promise<boolean>,
): Promise<boolean> {
  if (beingSubmitted.has(TaskID)) return false
  beingSubmitted.add(TaskID)
  try {
    // Read it first, as a lookup may find the task booked while the organisation is checked.
    const before = await readRequestNote<Request>(TaskID)
    if (!(await staysInOrg()) || (await mustSwitchOrg([{ TaskID }]))) return false
    const now = await waitForAnswer(CHECKING, async () => {
      await readUnanswered()
      await looking
      return readRequestNote<Request>(TaskID)
    })
    const isBooked = before && !now && lateAnswers.get(keyOf(before)) !== 'refused'
    return isBooked || (await work(now))
  } finally {
    beingSubmitted.delete(TaskID)
    for (const lookNow of postponed.splice(0)) lookNow()
  }
}
