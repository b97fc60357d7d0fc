import type { Customer } from '../../src/records/customer'
import { Refusal } from '../handlers'
import { type World, worldState } from '../world'
import { dateText, personName, phoneNumber } from './names'
import { staff } from './staff'

const areas: [province: string, city: string, county: string][] = [
  ['湖北省', '武汉市', '江夏区'],
  ['湖北省', '宜昌市', '夷陵区'],
  ['湖南省', '长沙市', '雨花区'],
  ['河南省', '郑州市', '中原区'],
  ['江西省', '南昌市', '西湖区'],
  ['安徽省', '合肥市', '蜀山区'],
  ['四川省', '成都市', '武侯区'],
  ['陕西省', '西安市', '雁塔区'],
  ['江苏省', '南京市', '鼓楼区'],
]
const trades = ['食品商行', '副食批发部', '连锁超市', '便利店', '农贸配送站']
const kinds = ['省直辖市经销商', '地市经销商', '县级经销商', '乡镇经销商']
const longName = '长沙市雨花区丰禾农副产品大市场东三区一百二十八号鑫隆盛达食品商贸有限责任公司总店'

/** Number of customers at each dealer level. */
const levels = [38, 30, 12, 6, 3]

/** Maximum depth of the tree of dealers. */
export const MAX_LEVEL = 5

/** All customers, including deleted ones, as bills still refer to them. */
export const customers = worldState('customers', (world) => {
  const managers = staff(world).filter(({ RoleNames }) => RoleNames?.includes('销售'))
  const all: Customer[] = []
  let above: Customer[] = []
  for (const [level, count] of levels.entries()) {
    const dealers = Array.from({ length: count }, (_, index) => {
      const number = all.length + index
      // Only the first half of each level has dealers below it.
      const parent = above[index % Math.ceil(above.length / 2)]
      const [Province, City, County] = areas[number % areas.length]
      const manager = managers[number % managers.length]
      const Contacter = personName(number + 40)
      return {
        ID: 8001 + number,
        SalerName:
          number === 2 ? longName : `${County}${Contacter}${trades[number % trades.length]}`,
        Level: kinds[(level + (number % 2)) % kinds.length],
        CustomerLevel: ['一般客户', '核心客户', '重点客户'][number % 3],
        Province,
        City,
        County,
        Contacter,
        Tel: phoneNumber(number + 100),
        Address: `${Province}${City}${County}和平路${number + 1}号`,
        CustomerIDUrl: '',
        EnterpriseCreditCode: '',
        BusinessLicenseUrl: '',
        EnterpriseBank: '',
        EnterpriseBankNo: '',
        CooperationStatus: '合作',
        Creater: manager.StaffName,
        CreaterID: manager.StaffID,
        StoreRemark: '',
        DealerLevel: level + 1,
        PID: parent?.ID ?? null,
        PSaler: parent?.SalerName ?? '',
        Status: 1,
        AuditResult: '',
        AccountStatus: 0,
        CreateTime: `${dateText(2024, number)} 10:00:00`,
        DebtAmount: 0,
        TotalSaleAmount: 0,
      } satisfies Customer
    })
    all.push(...dealers)
    above = dealers
  }
  return all
})

export const listedCustomers = (world: World) =>
  customers(world).filter(({ Status }) => Status !== -2)

/** Finds a customer by id, as names change and aren't unique. Throws if there is none. */
export function customerOf(world: World, id: number | string): Customer {
  const customer = customers(world).find(({ ID }) => ID === Number(id))
  if (!customer) throw new Refusal(-1, '请选择客户')
  return customer
}

/** Returns all dealers above a customer, nearest first. */
export function dealersAbove(world: World, { PID }: Customer): Customer[] {
  const above = customers(world).find(({ ID }) => ID === PID)
  return above ? [above, ...dealersAbove(world, above)] : []
}

/** Amounts paid in advance, by customer id. Most direct customers have paid some. */
export const deposits = worldState<Record<number, number>>('deposits', (world) =>
  Object.fromEntries(
    customers(world).flatMap(({ ID, DealerLevel }, index) =>
      DealerLevel === 1 && index % 6 < 5 ? [[ID, 1000 + 4500 * (index % 6)]] : [],
    ),
  ),
)
