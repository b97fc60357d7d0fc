import dayjs from 'dayjs'
import type { Notice } from '../src/records/notice'
import { applicationsBefore } from './company/goods'
import type { Member } from './company/staff'
import type { Handlers } from './handlers'
import { newNumber } from './kept'
import { page } from './paging'
import { type World, worldState } from './world'

const subjects: Pick<Notice, 'MsgTitle' | 'MsgContent' | 'MsgBillType'>[] = [
  {
    MsgTitle: '新的销售订单待审核',
    MsgContent: '客户提交了新的订货单，请在今日发车前完成审核。',
    MsgBillType: 'ProductDemandBill',
  },
  {
    MsgTitle: '产品调拨申请待处理',
    MsgContent: '南湖配货中心申请从成品常温库调拨产品。',
    MsgBillType: 'ProductTransferBill',
  },
  {
    MsgTitle: '销售订单已通过审核，请仓库安排拣货并在约定时间前发往客户指定的收货地点',
    MsgContent: '订单已审核，可以安排出库采集。',
    MsgBillType: 'ProductDemandBill',
  },
  {
    MsgTitle: '月度盘点提醒',
    MsgContent: '请各库房在月底前完成本月盘点。',
    MsgBillType: 'StorageCheckBill',
  },
]
const UNREAD = 3

/** Each member of the staff has notices of their own, the newest first. */
const received = worldState<Record<number, Notice[]>>('notices', () => ({}))

function noticesOf(world: World, member: Member): Notice[] {
  const all = received(world)
  all[member.StaffID] ??= Array.from({ length: 24 }, (_, index) => {
    const time = dayjs().subtract(index * 9 + 1, 'hour')
    const subject = subjects[index % subjects.length]
    const round = Math.floor(index / subjects.length)
    return {
      Id: 60001 + index,
      MsgTime: time.format('YYYY-MM-DD HH:mm'),
      MsgBillNo:
        subject.MsgBillType === 'ProductTransferBill'
          ? applicationsBefore[round % applicationsBefore.length]
          : `${time.format('YYYYMMDD')}${String(1001 + index)}`,
      MsgStatus: index < UNREAD ? 0 : 1,
      ...subject,
    }
  })
  return all[member.StaffID]
}

export function notify(
  world: World,
  member: Member,
  notice: Omit<Notice, 'Id' | 'MsgTime' | 'MsgStatus'>,
) {
  const MsgTime = dayjs().format('YYYY-MM-DD HH:mm')
  noticesOf(world, member).unshift({ Id: newNumber({ world }), MsgTime, MsgStatus: 0, ...notice })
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
