import type { AccountInfo } from '../../src/records/account'
import type { StoreStaff } from '../../src/records/company'
import type { DeviceAccount } from '../../src/records/people'
import { type World, worldState } from '../world'
import { dateText, personName, phoneNumber, sexOf } from './names'
import { factoryOrg, organisations, salesOrg } from './organisations'

/** A staff member, with the fields that only the servers know. */
export interface Member extends StoreStaff {
  readonly IsSuper: AccountInfo['IsSuper']
  IsGod: AccountInfo['IsGod']
  OrgIDs: number[]
  CurrentStoreID: number
  /** Only set for the account of a device. */
  Source?: DeviceAccount['Source']
}

type Person = Pick<Member, 'StaffName' | 'Account'> & Partial<Omit<Member, 'IsSuper'>>

/** People who can log in. */
const people: Person[] = [
  {
    Account: 'demo',
    StaffName: '沈清和',
    RoleNames: '超级管理员',
    GroupNames: '管理层',
    OrgIDs: [factoryOrg, salesOrg],
  },
  { Account: 'caiwu', StaffName: '陆文静', RoleNames: '财务', GroupNames: '财务部' },
  { Account: 'cangguan', StaffName: '韩大海', RoleNames: '仓管', GroupNames: '仓储组' },
  { Account: 'caigou', StaffName: '方晓梅', RoleNames: '采购', GroupNames: '采购部' },
  { Account: 'shengchan', StaffName: '石建军', RoleNames: '生产', GroupNames: '烘焙一班,包装班' },
  { Account: 'xiaoshou', StaffName: '秦小雨', RoleNames: '销售', GroupNames: '销售一部' },
  { Account: 'wucaidan', StaffName: '白若溪' },
  {
    Account: 'liangdi',
    StaffName: '欧阳慧敏',
    RoleNames: '销售,仓管',
    GroupNames: '销售一部',
    OrgIDs: [factoryOrg, salesOrg],
    CurrentStoreID: salesOrg,
  },
  {
    Account: 'weihu',
    StaffName: '顾长风',
    RoleNames: '管理',
    GroupNames: '信息部',
    IsGod: 1,
  },
]

const teams: Pick<Member, 'RoleNames' | 'GroupNames'>[] = [
  { RoleNames: '销售', GroupNames: '销售一部' },
  { RoleNames: '生产', GroupNames: '烘焙一班' },
  { RoleNames: '仓管', GroupNames: '仓储组' },
  { RoleNames: '内勤', GroupNames: '销售二部' },
  { RoleNames: '生产', GroupNames: '包装班' },
  { RoleNames: '财务', GroupNames: '财务部' },
  { RoleNames: '质检', GroupNames: '品控部' },
]
/** Roles that the distribution centre doesn't have, as nothing is produced there. */
const AT_FACTORY = ['生产', '质检']

const others: Person[] = Array.from({ length: 36 }, (_, index) => {
  const team = teams[index % teams.length]
  const isSelling = index % 4 === 3 && !AT_FACTORY.includes(team.RoleNames ?? '')
  return {
    Account: null,
    StaffName: personName(index),
    OrgIDs: [isSelling ? salesOrg : factoryOrg],
    ...team,
  }
})

const devices: Person[] = [
  { Account: 'SFHHMDAXprint1', StaffName: '烘焙线打印采集端', Source: 'PipelineCollect' },
  { Account: 'SFHHMDAXpda01', StaffName: '成品库手持机', Source: 'PDA_Little' },
]

/** Creates a staff member from the known fields. All others get defaults. */
export function makeMember(world: World, known: Person & Pick<Member, 'ID' | 'StaffID'>): Member {
  const OrgIDs = known.OrgIDs ?? [factoryOrg]
  return {
    StaffNo: '',
    StaffPhoneNum: '',
    StaffSex: '男',
    StaffBirthday: null,
    StaffCardID: null,
    JoinTime: null,
    StaffHeadImg: null,
    StoreRemark: null,
    RoleNames: null,
    GroupNames: null,
    Childer: null,
    IsGod: 0,
    CurrentStoreID: OrgIDs[0],
    ...known,
    OrgIDs,
    get IsSuper() {
      return this.RoleNames?.split(',').includes('超级管理员') ? 1 : 0
    },
    get Orgs() {
      const own = organisations(world).filter(({ StoreID }) => OrgIDs.includes(StoreID))
      return own.map(({ OrgName }) => OrgName).join(',')
    },
  }
}

export const staff = worldState('staff', (world) =>
  [...people, ...others, ...devices].map((person, index) =>
    makeMember(world, {
      ID: 5001 + index,
      StaffID: 301 + index,
      StaffNo: `HX${String(index + 1).padStart(4, '0')}`,
      StaffPhoneNum: phoneNumber(index),
      StaffSex: sexOf(person.StaffName),
      StaffBirthday: dateText(1980 + (index % 20), index),
      JoinTime: dateText(2023, index),
      ...person,
    }),
  ),
)

/** Returns the staff without device accounts. */
export const persons = (world: World) => staff(world).filter(({ Source }) => !Source)

/** Passwords by `StaffID`. */
export const passwords = worldState<Record<number, string>>('passwords', (world) =>
  Object.fromEntries(staff(world).flatMap((one) => (one.Account ? [[one.StaffID, 'demo']] : []))),
)
