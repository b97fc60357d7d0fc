import type { PublicSupplier } from '../../src/records/supply'
import { type CallContext, type Handlers, Refusal } from '../handlers'
import { page } from '../paging'
import { storedFile } from './uploads'

const unknown: PublicSupplier = {
  Name: '',
  Person: '',
  RegNum: '',
  SCNum: '',
  Address: '',
  BizLicenseImgUrl: '',
  SCImg: '',
  Period: '',
  SetDate: '',
  Business: '',
}

/** Public data of companies. Of some, little more than the name is known. */
const library: PublicSupplier[] = [
  {
    ...unknown,
    Name: '青禾面业有限公司',
    Person: '田广生',
    RegNum: '91000000MA00000A1X',
    SCNum: 'SC10000000000001',
    Address: '东岭县粮食产业园3号',
    Period: '2012年04月18日至2032年04月17日',
    SetDate: '2012-04-18',
    Business: '小麦粉、全麦粉、预拌粉的生产与销售',
  },
  { ...unknown, Name: '石桥包装材料厂', Person: '顾云飞', Period: '长期' },
  { ...unknown, Name: '白沙镇果蔬种植专业合作社', RegNum: '93000000MA00000B2X' },
  {
    ...unknown,
    Name: '柳林乳业有限公司',
    Person: '白玉洁',
    RegNum: '91000000MA00000C3X',
    SCNum: 'SC10000000000003',
    Address: '柳林镇牧场路1号',
    Period: '2001年05月06日至长期',
    SetDate: '2001-05-06',
    Business: '生鲜乳收购、巴氏杀菌乳和稀奶油的生产',
  },
]

const readLicence: PublicSupplier = {
  ...unknown,
  Name: '北泉杂粮加工有限公司',
  Person: '龚长河',
  RegNum: '91000000MA00000D4X',
  Address: '北泉镇工业路27号',
  Period: '2015年3月5日至2035年3月4日',
  SetDate: '2015-03-05',
  Business: '杂粮的收购、加工与销售',
}

/** Minimum size in bytes of a picture in which a licence can be recognised. */
const SMALLEST_LICENCE = 1000

/** Operations of the authentication server that return public data of companies. */
export const publicData: Handlers<CallContext> = {
  '/api/Data/QuerySuppliers': (query) => page(library, query, ['Name', 'RegNum']),
  '/api/Data/BizLicenseOCR': ({ ImgUrl }, context) => {
    const [, name] = /\/stand-in\/(.+)$/.exec(ImgUrl) ?? []
    const picture = storedFile(context, name)
    if (!picture || picture.size < SMALLEST_LICENCE) throw new Refusal(-1, '未识别到营业执照')
    return { ...readLicence, BizLicenseImgUrl: ImgUrl }
  },
}
