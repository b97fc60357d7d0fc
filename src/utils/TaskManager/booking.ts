import type { Statement } from '@/platform/database'
import type { FromDevice } from '@/records/saleOut'
import { ask, events, masked, tell, toast } from '@/screen'
import { store } from '@/store'
import { action } from '../action'
import { formatTime } from '../QLib/dates'
import { ServerFailure } from '../request'
import { createTable, insert, SqlHelper, sql } from '../SqlHelper'

const BUSY = '提交中...'

/** By which every submission names this device. */
export const fromDevice = (): FromDevice => ({
  IsSyncDevice: 1,
  SyncDeviceID: store.DeviceInfo.deviceId ?? '',
})

export const say = (txt: string) => events.emit('tts', { txt })

const send = action(BUSY, async (post: () => Promise<unknown>) => ({ reply: await post() }))

/** A submission that ends the work on a task. */
interface Booking<Reply> {
  post: () => Promise<Reply>
  /** What this device keeps of its success, all or nothing. */
  record: (reply: Reply) => Statement[]
  reload: (reply: Reply) => void
  spoken: string
  message?: string
}

/**
 * True once the user has closed the notice of its success; false when the servers may have booked
 * the task while this device does not know it. A refusal fails.
 */
async function book<Reply>({
  post,
  record,
  reload,
  spoken,
  message = `${spoken}!`,
}: Booking<Reply>): Promise<boolean | undefined> {
  let sent: { reply: Reply } | undefined
  try {
    sent = (await send(post)) as typeof sent
  } catch (error) {
    if (error instanceof ServerFailure && error.isUnanswered) return false
    throw error
  }
  if (!sent) return undefined
  if (!(await recordSuccess(record(sent.reply)))) return false
  reload(sent.reply)
  say(spoken)
  await tell({ title: '恭喜', message })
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

/** A submission that the servers must not book twice. */
interface NotedBooking<Request> extends Pick<Booking<unknown>, 'spoken' | 'message'> {
  post: (request: Request) => Promise<unknown>
  /** What this device keeps of its success. */
  record: (request: Request, reply: unknown) => Statement[]
  reload: (request: Request, reply: unknown) => void
}

/**
 * The attempt is noted first, and the note stays until an answer has come and has been recorded:
 * whoever tries again learns of it.
 */
export function notedBooking<Request extends { TaskID: string }>(booking: NotedBooking<Request>) {
  const record = (request: Request, reply: unknown) => [
    ...forgetAttempt(request.TaskID),
    ...booking.record(request, reply),
  ]
  return {
    /** As `book` does; the caller tells a refusal. */
    submit: (request: Request): Promise<boolean | undefined> =>
      book({
        post: () => postNoted(request, () => booking.post(request)),
        record: (reply) => record(request, reply),
        reload: (reply) => booking.reload(request, reply),
        spoken: booking.spoken,
        message: booking.message,
      }),
    /** Records that the last attempt, whose answer was lost, has booked the task. */
    async recordAttempt(TaskID: string) {
      const request = await openAttempt<Request>(TaskID)
      if (!request) return
      // The answer would have named what was booked.
      const name = Date.now()
      await SqlHelper.ExecuteSql(record(request, name))
      booking.reload(request, name)
    },
  }
}

async function postNoted<Reply>(
  request: { TaskID: string },
  post: () => Promise<Reply>,
): Promise<Reply> {
  const { TaskID } = request
  let isRepeated: boolean
  try {
    isRepeated = await hasOpenAttempt(TaskID)
    const CreateTime = formatTime(new Date())
    await SqlHelper.ExecuteSql([
      ...forgetAttempt(TaskID),
      insert('BookingAttempt', { TaskID, CreateTime, Request: JSON.stringify(request) }),
    ])
  } catch (error) {
    toast('本机存储异常，未提交任务')
    throw error
  }
  try {
    return await post()
  } catch (error) {
    const isRefused = error instanceof ServerFailure && !error.isUnanswered
    // What was booked before is refused, too.
    if (isRefused && !isRepeated) await SqlHelper.ExecuteSql(forgetAttempt(TaskID))
    throw error
  }
}

export const forgetAttempt = (TaskID: string): Statement[] => [
  ...createTable('BookingAttempt'),
  sql`DELETE FROM BookingAttempt WHERE TaskID = ${TaskID}`,
]

/** The user says that it booked nothing. A slow server may do so yet: the note stays. */
export const denyAttempt = (TaskID: string) =>
  SqlHelper.ExecuteSql(sql`UPDATE BookingAttempt SET IsDenied = 1 WHERE TaskID = ${TaskID}`)

/** The servers show that it did, whatever the user has said. */
export const affirmAttempt = (TaskID: string) =>
  SqlHelper.ExecuteSql(sql`UPDATE BookingAttempt SET IsDenied = NULL WHERE TaskID = ${TaskID}`)

/** What has been sent for this task and nobody knows the end of. */
export async function openAttempt<Request>(TaskID: string): Promise<Request | undefined> {
  await SqlHelper.ExecuteSql(createTable('BookingAttempt'))
  const sent = sql`SELECT Request FROM BookingAttempt WHERE TaskID = ${TaskID}`
  const request = await SqlHelper.QuerySqlScalar<string>(sent)
  return request === null ? undefined : JSON.parse(request)
}

export const hasOpenAttempt = async (TaskID: string) => (await openAttempt(TaskID)) !== undefined

/** The tasks with such an attempt, unless it was denied: they must stay as they were sent. */
export async function unansweredTasks(): Promise<Set<string>> {
  await SqlHelper.ExecuteSql(createTable('BookingAttempt'))
  const rows = await SqlHelper.QuerySql<{ TaskID: string }>(
    sql`SELECT TaskID FROM BookingAttempt WHERE IsDenied IS NULL`,
  )
  return new Set(rows.map(({ TaskID }) => TaskID))
}
