import dayjs from 'dayjs'
import type { Notice } from '../src/records/notice'
import { applicationsBefore } from './company/goods'
import type { Member } from './company/staff'
import type { Handlers } from './handlers'
import { newNumber } from './kept'
import { page } from './paging'
import { type World, worldState } from './world'

/** How the transfers that were applied for before stand, the newest first. */
const applications = [
  ['产品调拨申请待处理', '南湖配货中心申请从成品常温库调拨产品。'],
  [
    '产品调拨申请已通过审核，请仓库安排拣货并在约定时间前发往申请组织指定的收货库房',
    '可以扫码调拨出库。',
  ],
  ['产品调拨申请审核被拒绝', '库存不足，请减少数量后重新申请。'],
]
const REMINDERS = 21

/** Each member of the staff has notices of their own, the newest first. */
const received = worldState<Record<number, Notice[]>>('notices', () => ({}))

function noticesOf(world: World, member: Member): Notice[] {
  const all = received(world)
  all[member.StaffID] ??= [
    ...applications.map(([MsgTitle, MsgContent], index) => ({
      MsgTitle,
      MsgContent,
      MsgTime: hoursAgo(index * 24 + 1),
      MsgStatus: 0,
      MsgBillType: 'ProductTransferBill',
      MsgBillNo: applicationsBefore(world)[index],
    })),
    ...Array.from({ length: REMINDERS }, (_, week) => ({
      MsgTitle: '每周盘点提醒',
      MsgContent: '请各库房在周五下班前完成本周盘点。',
      MsgTime: hoursAgo((week * 7 + 3) * 24),
      MsgStatus: 1,
      MsgBillType: '',
      MsgBillNo: '',
    })),
  ].map((notice, index) => ({ Id: 60001 + index, ...notice }))
  return all[member.StaffID]
}

const hoursAgo = (hours: number) => dayjs().subtract(hours, 'hour').format('YYYY-MM-DD HH:mm')

export function notify(
  world: World,
  member: Member,
  notice: Omit<Notice, 'Id' | 'MsgTime' | 'MsgStatus'>,
) {
  const record = { Id: newNumber({ world }), MsgTime: hoursAgo(0), MsgStatus: 0, ...notice }
  noticesOf(world, member).unshift(record)
}

export const notices: Handlers = {
  '/api/Customer/QueryStoreNotics': (query, { world, member }) =>
    page(noticesOf(world, member), query, ['MsgTitle', 'MsgBillNo', 'MsgContent']),
  '/api/Customer/QueryStoreUnReadNoticTitles': (_, { world, member }) =>
    noticesOf(world, member)
      .filter(({ MsgStatus }) => MsgStatus === 0)
      .map(({ MsgTitle }) => MsgTitle),
  '/api/Customer/ReadStoreNotic': ({ Id }, { world, member }) => {
    const notice = noticesOf(world, member).find((other) => other.Id === Id)
    if (notice) notice.MsgStatus = 1
    return null
  },
}
