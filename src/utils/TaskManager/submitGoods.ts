import { tell, toast } from '@/screen'
import { SqlHelper } from '../device/SqlHelper'
import { action } from '../forms/action'
import { formatTime } from '../QLib/dates'
import { say } from '../QLib/feedback'
import { watchForNetwork } from '../servers/connection'
import { LONG_TOAST_MS } from '../servers/freshness'
import { ServerFailure, waitForAnswer } from '../servers/request'
import { type Booking, recordBooking, recordFoundBooking } from './booking'
import { type Found, isFound } from './evidence'
import { describeFulfilment } from './fulfilment'
import { type Removal, refusedCode, tellFailure, tellRefusedGoods } from './refusedGoods'
import {
  markAnswered,
  noteRequest,
  type RequestNote,
  readRequestNote,
  reopenTask,
  requestNoteDeletion,
  type SentGoods,
  unanswered,
} from './requestNotes'
import {
  checkBill,
  findOutcome,
  receiveLateAnswer,
  runSubmission,
  traceImmediately,
} from './unansweredGoods'

/** Books the goods that the user has confirmed. Returns false if that failed, and can be tried again. */
export type Book = () => Promise<boolean>

/**
 * Runs a submission from start to finish. First finds out what became of an earlier, unanswered one. Then
 * `prepare` has the servers check the goods and the user confirm the result, and calls `book`. Returns true
 * once the goods are booked and the user has read that, or once they have given up the task.
 */
export const submitGoods = <Request extends SentGoods>(
  booking: Booking<Request>,
  TaskID: string,
  prepare: (book: (request: Request) => ReturnType<Book>) => Promise<unknown>,
  removal?: Removal,
): Promise<boolean> =>
  runSubmission<Request>(TaskID, async (earlier) => {
    const outcome = earlier ? await findOutcome(booking, earlier) : 'open'
    if (outcome !== 'open') return outcome === 'over'

    let isBooked = false
    let refusal: ServerFailure | undefined

    /** Whether a refusal can't be overcome by confirming the same goods again. */
    async function endsSubmission(failure: ServerFailure) {
      if (earlier || refusedCode(failure)) return true
      if (failure.isLoginExpired) return false
      return !!(await describeFulfilment(booking, TaskID))
    }

    async function book(request: Request) {
      try {
        const state = await sendGoods(booking, request)
        isBooked ||= state === 'booked'
        return state !== 'unsent'
      } catch (failure) {
        if (!(failure instanceof ServerFailure) || !(await endsSubmission(failure))) {
          await tellFailure(failure)
          return false
        }
        refusal = failure
        return true
      }
    }
    try {
      await prepare(book)
    } catch (failure) {
      if (!(failure instanceof ServerFailure)) throw failure
      refusal = failure
    }
    if (!refusal) return isBooked
    if (refusal.isRefusal) {
      // The servers may refuse because they have booked the earlier request meanwhile.
      const outcome = await (earlier
        ? findOutcome(booking, earlier, refusal)
        : checkBill(booking, TaskID))
      if (outcome !== 'open') return outcome === 'over'
    }
    await tellRefusedGoods(refusal, removal)
    return false
  })

/** The reply, or what the servers showed after it was lost, or `unsent` if there was no connection. */
type PostResult = { reply: unknown } | Found | 'unsent'

/** One request at a time, however often the button is tapped. */
const once = action('提交中...', (work: () => Promise<PostResult>) => work())

/**
 * Returns `unknown` if the request may be booked without this device knowing it, and `unsent` if there is no
 * connection. Throws on a refusal, or if an earlier request is running.
 */
async function sendGoods<Request extends SentGoods>(
  booking: Booking<Request>,
  request: Request,
): Promise<'booked' | 'unknown' | 'unsent'> {
  let result: PostResult
  try {
    result = await once(() => postGoods(booking, request))
  } catch (failure) {
    if (failure instanceof ServerFailure && failure.isUnanswered) return 'unknown'
    throw failure
  }
  if (result === 'unsent') {
    toast.bad('没有网络，尚未提交。\n采集记录保存在本机，请联网后提交', { duration: LONG_TOAST_MS })
    return result
  }
  if (isFound(result))
    return (await recordFoundBooking(booking, request, result)) ? 'booked' : 'unknown'
  if (!(await recordBooking(booking, request, result.reply))) return 'unknown'
  const { spoken, notice = spoken && { title: '恭喜', message: `${spoken}!` } } = booking
  if (spoken) say(spoken)
  if (notice) await tell({ tone: 'good', ...notice })
  return 'booked'
}

/**
 * Notes the request before sending it. The note stays until the outcome is known, even if the user stops
 * waiting for that.
 */
async function postGoods<Request extends SentGoods>(
  booking: Booking<Request>,
  request: Request,
): Promise<PostResult> {
  const { TaskID } = request
  const hadNoNetwork = watchForNetwork()
  const wasOpen = !unanswered.has(TaskID)
  const note = { request, CreateTime: formatTime(new Date()) }
  let earlier: RequestNote<Request> | undefined
  try {
    earlier = await readRequestNote(TaskID)
    await noteRequest(request, note.CreateTime)
  } catch (error) {
    toast.bad('本机存储异常，未提交任务')
    throw error
  }
  let reply: Promise<unknown>
  async function post(): Promise<PostResult> {
    reply = booking.post(request)
    try {
      return { reply: await reply }
    } catch (failure) {
      if (!(failure instanceof ServerFailure)) throw failure
      if (failure.isUnanswered && hadNoNetwork()) {
        await revertNote(note, earlier)
        // Users who are offline all day must be able to go on collecting.
        if (wasOpen) await reopenTask(TaskID)
        return 'unsent'
      }
      if (failure.isUnanswered) {
        const trace = await traceImmediately(booking, note)
        if (isFound(trace)) return trace
      } else await revertNote(note, earlier)
      throw failure
    }
  }
  return waitForAnswer('提交中...', post, () => receiveLateAnswer(booking, note, reply))
}

/** Removes the note of a request that was refused or never sent, or restores the unanswered one before. */
async function revertNote<Request extends SentGoods>(
  { request: { TaskID }, CreateTime }: RequestNote<Request>,
  earlier?: RequestNote<Request>,
) {
  // The user may have stopped waiting for this one, and sent another.
  if ((await readRequestNote(TaskID))?.CreateTime !== CreateTime) return
  if (earlier) return noteRequest(earlier.request, earlier.CreateTime)
  await SqlHelper.ExecuteSql(requestNoteDeletion(TaskID))
  markAnswered(TaskID)
}
