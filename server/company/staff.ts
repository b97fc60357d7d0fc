import type { AccountInfo } from '../../src/records/account'
import type { StoreStaff } from '../../src/records/company'
import { worldState } from '../world'
import { dateText, personName, phoneNumber } from './names'
import { factoryOrg, organisations, salesOrg } from './organisations'

/** A member of the staff with what only the servers know. */
export interface Member extends StoreStaff {
  IsSuper: AccountInfo['IsSuper']
  IsGod: AccountInfo['IsGod']
  OrgIDs: number[]
  CurrentStoreID: number
}

type Person = Pick<Member, 'StaffName' | 'Account'> & Partial<Member>

/** The people who can log in. */
const people: Person[] = [
  {
    Account: 'demo',
    StaffName: '沈清和',
    RoleNames: '超级管理员',
    GroupNames: '管理层',
    IsSuper: 1,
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
  { RoleNames: null, GroupNames: null },
]

const others: Person[] = Array.from({ length: 36 }, (_, index) => ({
  Account: null,
  StaffName: personName(index),
  OrgIDs: [index % 4 === 3 ? salesOrg : factoryOrg],
  ...teams[index % teams.length],
}))

function member(person: Person, index: number): Member {
  const OrgIDs = person.OrgIDs ?? [factoryOrg]
  return {
    ID: 5001 + index,
    StaffID: 301 + index,
    StaffNo: `HX${String(index + 1).padStart(4, '0')}`,
    StaffPhoneNum: phoneNumber(index),
    StaffSex: index % 2 ? '女' : '男',
    StaffBirthday: dateText(1980 + (index % 20), index),
    StaffCardID: null,
    JoinTime: dateText(2023, index),
    StaffHeadImg: null,
    StoreRemark: null,
    RoleNames: null,
    GroupNames: null,
    Orgs: organisations
      .filter(({ StoreID }) => OrgIDs.includes(StoreID))
      .map(({ OrgName }) => OrgName)
      .join(','),
    Childer: null,
    IsSuper: 0,
    IsGod: 0,
    CurrentStoreID: OrgIDs[0],
    ...person,
    OrgIDs,
  }
}

export const staff = worldState('staff', () => [...people, ...others].map(member))
