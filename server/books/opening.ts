import type {
  ClearningLog,
  ComplaintLog,
  FoodSelfCheckLog,
  MicrobialDetectionLog,
  RehearseLog,
  SanitationCheckLog,
  StaffExamineLog,
  StaffHealthDoc,
  StaffTrainingLog,
  StaffTrainingPlan,
  WasteDisposalLog,
} from '../../src/records/books'
import type { THLog } from '../../src/records/produce'
import { daysAgo } from '../clock'
import { cleaningTime, DISINFECTANT, cleanings as past } from '../company/cleaning'
import { persons } from '../company/staff'
import type { World } from '../world'
import { pictureOf } from './pictures'

type Opening<Row> = (world: World) => Omit<Row, 'ID'>[]

const find = (world: World, role: string) =>
  persons(world).find(({ RoleNames }) => RoleNames === role) ?? persons(world)[0]

/** Returns the person responsible, and the fields that most records leave empty. */
function by(world: World, role: string) {
  const { StaffName: Actioner, StaffID: ActionerID } = find(world, role)
  return { Actioner, ActionerID, Remark: '', DocUrls: '' }
}

const team = (world: World) => {
  const members = persons(world).filter(({ RoleNames }) => RoleNames === '生产')
  const some = members.slice(0, 4)
  return {
    names: some.map(({ StaffName }) => StaffName).join(','),
    ids: some.map(({ StaffID }) => StaffID).join(','),
  }
}

const day = (days: number) => daysAgo(days).slice(0, 10)

export const healthDocs: Opening<StaffHealthDoc> = (world) =>
  persons(world)
    .filter(({ RoleNames }) => RoleNames === '生产' || RoleNames === '质检')
    .slice(0, 12)
    .map(({ StaffName, StaffID }, index) => ({
      StaffName,
      StaffID,
      CheckDate: day(3 + 4 * index),
      ...(index === 5
        ? {
            Health: '不合格',
            Remark: '手部皮肤感染，暂调离直接接触食品的岗位',
            DocUrls: pictureOf('certificate'),
          }
        : { Health: '合格', Remark: '', DocUrls: index % 3 ? '' : pictureOf('certificate') }),
    }))

const courses: [title: string, desc: string][] = [
  ['食品过敏原管理', '过敏原的识别、分开存放与换产清洁'],
  ['个人卫生与洗手消毒', '进入车间前的更衣、洗手和消毒步骤'],
  ['关键控制点监控', '烘焙温度与冷却时间的记录和纠偏'],
]

export const trainingPlans: Opening<StaffTrainingPlan> = (world) =>
  courses.map(([Title, Desc], index) => ({
    ...by(world, '生产'),
    Title,
    Desc,
    People: '烘焙一班、包装班全体员工',
    Address: '二楼培训室',
    PlanDate: day(14 * index - 7),
  }))

export const trainings: Opening<StaffTrainingLog> = (world) =>
  courses.slice(1).map(([Title, Desc], index) => ({
    ...by(world, '生产'),
    Title,
    TitleID: String(index + 2),
    Desc,
    Staffs: team(world).names,
    StaffsID: team(world).ids,
    Address: '二楼培训室',
    TrainingDate: day(14 * index + 7),
    DocUrls: index ? '' : pictureOf('class'),
  }))

export const examinations: Opening<StaffExamineLog> = (world) =>
  ['良好', '不合格', '优秀'].map((ExamineResult, index) => ({
    ...by(world, '质检'),
    StaffName: team(world).names.split(',')[index],
    StaffID: team(world).ids.split(',')[index],
    ExamineContent: courses[index][0],
    ExamineResult,
    ExamineDate: day(6 + 7 * index),
    Remark: ExamineResult === '不合格' ? '洗手步骤遗漏，安排一周内补考' : '',
  }))

/** Rooms with their usual temperature in °C and humidity in %. */
const rooms: [area: string, temperature: string, humidity: string][] = [
  ['一号原料库', '18', '55'],
  ['二号原料冷库', '-18', '60'],
  ['烘焙车间', '26', '48'],
  ['成品冷藏库', '4', '65'],
]

export const readings: Opening<THLog> = (world) =>
  Array.from({ length: 5 * rooms.length }, (_, index) => {
    const [Area, Temperature, Humidity] = rooms[index % rooms.length]
    const isBad = index === 5
    return {
      ...by(world, '仓管'),
      ProduceID: '',
      ProduceBatchNo: '',
      PipelineID: '',
      PipelineName: '',
      CheckTime: daysAgo(
        1 + Math.floor(index / rooms.length) * 5,
        `0${9 - (index % rooms.length)}:30:00`,
      ),
      Area,
      Temperature: isBad ? '-9.5' : Temperature,
      Humidity,
      CheckResult: isBad ? '异常' : '正常',
      Remark: isBad ? '库门未关严，关门两小时后恢复至-18°C' : '',
      DocUrls: isBad ? pictureOf('thermometer') : '',
    }
  })

export const detections: Opening<MicrobialDetectionLog> = (world) =>
  ['包装台面', '操作人员手部', '冷却间空气'].map((Area, index) => ({
    ...by(world, '质检'),
    Area,
    CheckTime: daysAgo(4 + 7 * index, '14:00:00'),
    CheckItem: '菌落总数',
    CheckType: index === 2 ? '沉降法' : '涂抹法',
    CheckValue: index === 1 ? '320' : '12',
    CheckResult: index === 1 ? '异常' : '正常',
    Remark: index === 1 ? '重新洗手消毒后复检合格' : '',
    DocUrls: index === 1 ? pictureOf('plate') : '',
  }))

const checks =
  (areas: string[], CheckType: string, bad: string, picture: string): Opening<SanitationCheckLog> =>
  (world) =>
    areas.map((Area, index) => ({
      ...by(world, '质检'),
      Area,
      CheckTime: daysAgo(2 + 6 * index, '17:20:00'),
      CheckType,
      CheckResult: index === 1 ? '异常' : '正常',
      Remark: index === 1 ? bad : '',
      DocUrls: index === 1 ? pictureOf(picture) : '',
    }))

export const sanitationChecks = checks(
  ['分装车间', '清洗间', '更衣室', '烘焙车间'],
  '目视检查',
  '地漏堵塞积水，已疏通并消毒',
  'floor',
)
export const pestChecks = checks(
  ['成品库外墙', '一号原料库', '垃圾暂存间'],
  '检查捕鼠器和粘虫板',
  '粘虫板上有飞虫，已更换并封堵门缝',
  'trap',
)

export const wasteDisposals: Opening<WasteDisposalLog> = (world) =>
  ['过期原料', '边角料', '废包装物'].map((WasteType, index) => ({
    ...by(world, '仓管'),
    WasteType,
    Count: ['35公斤', '两桶', '12捆'][index],
    CheckTime: daysAgo(3 + 8 * index, '16:40:00'),
    Transport: '净源环保运输有限公司',
    Transporter: '马师傅',
    Disposal: '东岭废弃物处理中心',
    DocUrls: index ? '' : pictureOf('waste'),
  }))

export const cleanings: Opening<ClearningLog> = (world) =>
  past.map(({ Area, barrels, days }) => {
    const { DocUrls, ...record } = by(world, '生产')
    const Consumables = `${DISINFECTANT} ${barrels}桶`
    return { ...record, Area, Consumables, CleanTime: cleaningTime(days) }
  })

export const complaints: Opening<ComplaintLog> = (world) => [
  {
    ...by(world, '销售'),
    ComplaintType: '包装问题',
    ComplaintContent: '两箱礼盒外包装压损，客户要求更换',
    ComplaintSource: '门店电话',
    Solution: '当天补发两箱，压损礼盒退回',
    ComplaintTime: daysAgo(5, '10:12:00'),
    DocUrls: pictureOf('parcel'),
  },
  {
    ...by(world, '销售'),
    ComplaintType: '食品口味',
    ComplaintContent: '红枣糕比上一批偏甜',
    ComplaintSource: '线上留言',
    Solution: '核对投料记录无误，已向客户说明原料批次差异',
    ComplaintTime: daysAgo(16, '15:45:00'),
  },
]

export const selfChecks: Opening<FoodSelfCheckLog> = (world) => [
  {
    ...by(world, '质检'),
    CheckItem: '食品添加剂是否单独存放、标识清楚并由专人管理？',
    CheckResult: '不合格',
    Solution: '已设专柜并加锁，由仓管员登记领用',
    CheckDate: day(4),
  },
  {
    ...by(world, '质检'),
    CheckItem: '生产过程中的关键控制点是否处于受控状态？',
    CheckResult: '合格',
    Solution: '',
    CheckDate: day(18),
  },
]

export const drills: Opening<RehearseLog> = (world) => [
  {
    ...by(world, '质检'),
    RehearseContent: '不合格产品召回演练',
    ParticipatStaffs: '烘焙一班、仓储组、销售一部',
    RehearseAddress: '成品库',
    RehearseSummary: '四十分钟内查清批次去向并通知全部客户',
    RehearseTime: daysAgo(20, '14:30:00'),
    DocUrls: pictureOf('drill'),
  },
]
