import type { Statement } from '@/platform/database'
import type { FromDevice } from '@/records/saleOut'
import { ask, masked, tell } from '@/screen'
import { store } from '@/store'
import { say } from '../QLib/feedback'
import { SqlHelper } from '../SqlHelper'
import type { TaskBills } from './fulfilment'
import { answered, forgetGoodsNote, type SentGoods } from './goodsNotes'

/** How the servers book scanned goods of one kind, and what this device makes of it. */
export interface Booking<Request extends SentGoods> {
  post(request: Request): Promise<unknown>
  /**
   * Looks for what a request without an answer would have done, and says what it sees. `false` when
   * nothing shows that it was booked, undefined when no operation can tell.
   */
  trace(request: Request): Promise<string | false | undefined>
  /** Where the user can look himself when no operation can tell. */
  listPage?: string
  /** The bills from which tasks for such goods may be made. */
  bills?: TaskBills
  /** What this device stores once the goods are booked, all or nothing. */
  record(request: Request): Statement[]
  reload(request: Request, reply: unknown): unknown
  /** Runs `record` when nobody is changing the same records: the app finds out by itself, at any time. */
  inTurn?(record: () => Promise<boolean>): Promise<boolean>
  /** Tell of the success, aloud and in a notice, where the screen doesn't. */
  spoken?: string
  notice?: Parameters<typeof tell>[0]
}

/** A booking without its sending: enough to find out what became of goods that were sent before. */
export type Sending<Request extends SentGoods> = Omit<Booking<Request>, 'post'>

/** By which every submission names this device. */
export const fromDevice = (): FromDevice => ({
  IsSyncDevice: 1,
  SyncDeviceID: store.DeviceInfo.deviceId ?? '',
})

/** Notes on this device that the servers have booked a request. False when the device can't store that. */
export async function keepBooked<Request extends SentGoods>(
  booking: Sending<Request>,
  request: Request,
  reply?: unknown,
): Promise<boolean> {
  const { TaskID } = request
  const isKept = await keepAll([...forgetGoodsNote(TaskID), ...booking.record(request)])
  if (!isKept) return false
  answered(TaskID)
  await booking.reload(request, reply)
  return true
}

/** The server has the task; the device must know it too, or the user would submit it again. */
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

/** Keeps what the servers have booked without an answer, and says where it was seen. */
export async function keepFound<Request extends SentGoods>(
  booking: Sending<Request>,
  request: Request,
  seen: string,
): Promise<boolean> {
  if (!(await keepBooked(booking, request))) return false
  const title = '已登记，无需再次提交'
  say(title)
  await tell({ title, tone: 'good', message: seen })
  return true
}
