import type { Statement } from '@/platform/database'
import type { FromDevice } from '@/records/saleOut'
import { ask, masked, tell } from '@/screen'
import { store } from '@/store'
import { SqlHelper } from '../device/SqlHelper'
import { say } from '../QLib/feedback'
import type { Found, Trace } from './evidence'
import type { TaskBills } from './fulfilment'
import { markAnswered, type SentGoods, taskNotesDeletion } from './requestNotes'

/** How one kind of scanned goods is booked by the servers and recorded on this device. */
export interface Booking<Request extends SentGoods> {
  post(request: Request): Promise<unknown>
  /** Looks for the effects of an unanswered request. `CreateTime` is when it was sent. */
  trace(request: Request, CreateTime: string): Promise<Trace>
  /** The page on which users can check for themselves if no operation can tell. */
  listPage?: string
  /** The bills from which tasks for these goods can be made. */
  bills?: TaskBills
  /** Statements that record the booking on this device, in one transaction. */
  record(request: Request, reply?: unknown): Statement[]
  reload(request: Request, reply: unknown): unknown
  /** Runs `record` when nothing else changes the same data, as the app's own lookups may end at any time. */
  runExclusively?(record: () => Promise<boolean>): Promise<boolean>
  /** Announce the success, aloud and in a notice, where the screen doesn't. */
  spoken?: string
  notice?: Parameters<typeof tell>[0]
}

/** A booking without `post`: enough to find out what became of an earlier request. */
export type Traceable<Request extends SentGoods> = Omit<Booking<Request>, 'post'>

/** Returns the fields by which every submission identifies this device. */
export const fromDevice = (): FromDevice => ({
  IsSyncDevice: 1,
  SyncDeviceID: store.DeviceInfo.deviceId ?? '',
})

/** Records on this device that a request was booked. Returns false if that can't be stored. */
export async function recordBooking<Request extends SentGoods>(
  booking: Traceable<Request>,
  request: Request,
  reply?: unknown,
): Promise<boolean> {
  const { TaskID } = request
  const isKept = await keepAll([...taskNotesDeletion(TaskID), ...booking.record(request, reply)])
  if (!isKept) return false
  markAnswered(TaskID)
  await booking.reload(request, reply)
  return true
}

/** Lets the user retry, as they would submit the task again if the device didn't know of its success. */
async function keepAll(statements: Statement[]): Promise<boolean> {
  try {
    return await masked('提交中...', () => SqlHelper.ExecuteSql(statements))
  } catch {
    const answer = await ask({
      title: '任务已提交成功',
      message: '服务器已接收此任务，但本机未能记录提交状态。请重试记录，不要再次提交此任务！',
      confirmText: '重试记录',
      cancelText: '稍后处理',
    })
    return answer === 'confirmed' && keepAll(statements)
  }
}

/** Records a booking whose answer was lost, and tells the user where it was found. */
export async function recordFoundBooking<Request extends SentGoods>(
  booking: Traceable<Request>,
  request: Request,
  { seen }: Found,
): Promise<boolean> {
  if (!(await recordBooking(booking, request))) return false
  const title = '已登记，无需再次提交'
  say(title)
  await tell({ title, tone: 'good', message: seen })
  return true
}
