/*
 * Generates two lists for a world, 28 background tasks and 46 logged actions, by cycling through
 * small tables with the index of the row. A higher index lies further in the past, so both lists
 * are newest first without sorting. Names and stores come from the world's staff.
 */
import dayjs from 'dayjs'
import type { BackgroundTask, StoreActionLog } from '../../src/records/company'
import { daysAgo } from '../clock'
import { worldState } from '../world'
import { staff } from './staff'

const works: [type: string, desc: string, remark?: string][] = [
  ['数码生成', '生成核桃桃酥数码批次'],
  ['报表导出', '导出上月销售汇总'],
  ['数码文件', '打包数码批次文件', '文件已生成，等待下载'],
  ['库存核算', '重新核算成品库存成本'],
]
const states = [0, 1, 2, 2, -1, -2, 2, -3]

/** Background tasks of the servers, newest first. */
export const backgroundTasks = worldState('backgroundTasks', (world) =>
  Array.from({ length: 28 }, (_, index): BackgroundTask => {
    // The table covers the first eight tasks; from index 8 on, the lookup gives undefined and the
    // task gets 2. `??` keeps the 0 of the first task.
    const TaskStatus = states[index] ?? 2
    const [TaskType, TaskDesc, remark = ''] = works[index % works.length]
    // Counts minutes from a start 10 minutes before the task's slot. Even the newest task, which
    // could finish at minute 6, therefore stays 4 minutes in the past.
    const time = (minutes: number) =>
      dayjs()
        .subtract(index * 7, 'hour')
        .subtract(10 - minutes, 'minute')
        .format('YYYY-MM-DD HH:mm:ss')
    return {
      ID: 3001 + index,
      TaskDesc,
      CreaterName: staff(world)[index % 6].StaffName,
      TaskType,
      TaskStatus,
      CreateTime: time(0),
      StartTime: TaskStatus === 0 || TaskStatus === -3 ? null : time(1),
      FinishTime: TaskStatus === 0 || TaskStatus === 1 ? null : time(6),
      TaskRemark: TaskStatus === -1 ? '数据量过大，执行超时' : remark,
    }
  }),
)

const actions: [account: string, type: string, content: string][] = [
  ['xiaoshou', '登录', '登录系统'],
  ['cangguan', '库存盘点', '提交原料库存盘点单'],
  ['shengchan', '产品管理', '修改产品“红枣糕”的保质期'],
  ['xiaoshou', '客户管理', '新增客户“江夏区商行”'],
  ['caiwu', '销售管理', '审核通过销售订单'],
]
/**
 * Latest first, because four entries share a day. Index 5 falls 2 days ago at 14:05.
 */
const times = ['16:42:00', '14:05:00', '10:31:00', '08:12:00']

/** Log of the staff's actions, newest first. */
export const actionLogs = worldState('actionLogs', (world) =>
  Array.from({ length: 46 }, (_, index): StoreActionLog => {
    const [account, Type, Content] = actions[index % actions.length]
    // Takes the first match, and destructuring throws if there is none, so each account in
    // `actions` must exist among the staff.
    const [{ StaffName, CurrentStoreID }] = staff(world).filter(
      ({ Account }) => Account === account,
    )
    return {
      ID: 4001 + index,
      Type,
      Source: index % 3 ? '手机端' : '电脑端',
      Creater: StaffName,
      Content,
      LogTime: daysAgo(1 + Math.floor(index / times.length), times[index % times.length]),
      StoreID: CurrentStoreID,
    }
  }),
)
