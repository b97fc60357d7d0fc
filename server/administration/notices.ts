import dayjs from 'dayjs'
import type { Notice } from '../../src/records/notice'
import { applicationNumbers } from '../company/goods'
import type { Member } from '../company/staff'
import type { Handlers } from '../handlers'
import { page } from '../paging'
import { newNumber } from '../storedRecords'
import { type World, worldState } from '../world'

/** Notices about earlier transfer applications, newest first. */
const applications = [
  ['产品调拨申请待处理', '南湖配货中心申请从成品常温库调拨产品。'],
  [
    '产品调拨申请已通过审核，请仓库安排拣货并在约定时间前发往申请组织指定的收货库房',
    '可以扫码调拨出库。',
  ],
  ['产品调拨申请审核被拒绝', '库存不足，请减少数量后重新申请。'],
]
const REMINDERS = 21

/** A notice to the staff members in `recipients`, or to everyone. */
interface StoredNotice extends Omit<Notice, 'MsgStatus'> {
  recipients?: number[]
  readBy: number[]
  /** The notice asks for an action. */
  isTask?: boolean
  /** The action was taken or is no longer needed. */
  isDone?: boolean
}

const hoursAgo = (hours: number) => dayjs().subtract(hours, 'hour').format('YYYY-MM-DD HH:mm')

/** All notices, newest first. */
const storedNotices = worldState('notices', (world): StoredNotice[] =>
  [
    ...applications.map(([MsgTitle, MsgContent], index) => ({
      MsgTitle,
      MsgContent,
      MsgTime: hoursAgo(index * 24 + 1),
      MsgBillType: 'ProductTransferBill',
      MsgBillNo: applicationNumbers(world)[index],
      isTask: index === 0,
    })),
    ...Array.from({ length: REMINDERS }, (_, week) => ({
      MsgTitle: '每周盘点提醒',
      MsgContent: '请各库房在周五下班前完成本周盘点。',
      MsgTime: hoursAgo((week * 7 + 3) * 24),
      MsgBillType: '',
      MsgBillNo: '',
      isDone: true,
    })),
  ].map((notice, index) => ({ Id: 60001 + index, readBy: [], ...notice })),
)

const noticesOf = (world: World, { StaffID }: Member): Notice[] =>
  storedNotices(world)
    .filter(({ recipients }) => !recipients || recipients.includes(StaffID))
    .map(({ recipients, readBy, isTask, isDone, ...notice }) => ({
      ...notice,
      MsgStatus: isDone || readBy.includes(StaffID) ? 1 : 0,
    }))

/** Notifies staff members that a bill needs an action. */
export function notify(
  world: World,
  members: Member[],
  notice: Omit<Notice, 'Id' | 'MsgTime' | 'MsgStatus'>,
) {
  const recipients = members.map(({ StaffID }) => StaffID)
  storedNotices(world).unshift({
    ...notice,
    ...{ Id: newNumber({ world }), MsgTime: hoursAgo(0), recipients, readBy: [], isTask: true },
  })
}

/** Marks the notices of a bill as done, because someone has acted or nobody needs to any more. */
export function endNotices(
  world: World,
  { BillType, BillNo }: { BillType: string; BillNo: string },
) {
  for (const notice of storedNotices(world))
    if (notice.isTask && notice.MsgBillType === BillType && notice.MsgBillNo === BillNo)
      notice.isDone = true
}

export const notices: Handlers = {
  '/api/Customer/QueryStoreNotics': (query, { world, member }) =>
    page(noticesOf(world, member), query, ['MsgTitle', 'MsgBillNo', 'MsgContent']),
  '/api/Customer/QueryStoreUnReadNoticTitles': (_, { world, member }) =>
    noticesOf(world, member)
      .filter(({ MsgStatus }) => MsgStatus === 0)
      .map(({ MsgTitle }) => MsgTitle),
  '/api/Customer/ReadStoreNotic': ({ Id }, { world, member }) => {
    const notice = storedNotices(world).find((other) => other.Id === Id)
    if (notice) notice.readBy.push(member.StaffID)
    return null
  },
}
