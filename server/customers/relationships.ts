import dayjs from 'dayjs'
import type { CustomerRelationship } from '../../src/records/customer'
import type { PagedOperation } from '../../src/records/operations'
import { now } from '../clock'
import { customerOf, customers } from '../company/customers'
import { company } from '../company/organisations'
import { type Handlers, Refusal } from '../handlers'
import { page } from '../paging'
import { type World, worldState } from '../world'

const past: [customer: number, Type: string, Desc: string][] = [
  [0, '线下拜访', '核对货架陈列，补充绿豆饼试吃装'],
  [4, '线上咨询', '询问山楂汁的到货时间，约定周五送达'],
  [0, '活动推广', '端午促销，陈列两组堆头'],
]

/** Recorded contacts with customers, newest first. */
const relationships = worldState<CustomerRelationship[]>('relationships', (world) =>
  past.map(([index, Type, Desc], days) => {
    const { ID, SalerName, Creater, Province, City, County, Address } = customers(world)[index]
    const time = dayjs().subtract(days * 5 + 1, 'day')
    return {
      CustomerID: ID,
      SalerName,
      Type,
      Desc,
      DocUrl: '',
      CreateTime: time.format('YYYY-MM-DD 14:30'),
      Country: '中国',
      Province,
      City,
      County,
      Address,
      Latitude: 30.5,
      Longitude: 114.3,
      Creater,
      RecordTime: time.format('YYYY-MM-DD 14:52:10'),
      Remark: '',
    }
  }),
)

type Query = PagedOperation<CustomerRelationship, { CustomerID: unknown }>['request']

const list = (query: Query, { world }: { world: World }) => {
  const wanted = Number(query.CustomerID)
  // Use the current name, as customers may have been renamed.
  const rows = relationships(world)
    .filter(({ CustomerID }) => !wanted || CustomerID === wanted)
    .map((row) => ({ ...row, SalerName: customerOf(world, row.CustomerID).SalerName }))
  return page(rows, query, ['SalerName', 'Type', 'Desc'])
}

export const customerRelationships: Handlers = {
  '/api/Customer/QueryCustomerRelationships': list,
  '/api/Product/QueryCustomerRelationships': list,
  '/api/Product/QueryCustomerRelationshipTypes': () => ['线下拜访', '订货会'],
  '/api/product/CreateCustomerRelationship': (sent, { world, member }) => {
    const { ID, SalerName } = customerOf(world, sent.CustomerID)
    if (!sent.Type || !sent.Desc) throw new Refusal(-1, '记录类型和记录详情不能为空')
    relationships(world).unshift({
      ...sent,
      CustomerID: ID,
      SalerName,
      Creater: member.StaffName,
      RecordTime: now(),
      Remark: '',
    })
  },
  '/api/Store/Regeo': ({ Lng, Lat }, { world }) => ({
    Country: '中国',
    Province: '湖北省',
    City: '武汉市',
    County: '江夏区',
    Address: company(world).StoreAddress,
    Latitude: Lat,
    Longitude: Lng,
  }),
}
