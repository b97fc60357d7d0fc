/*
 * Builds the drivers from a table of three carriers, computing names and phone numbers from the
 * row's index.
 */
import type { Driver } from '../../src/records/transports'
import { worldState } from '../world'
import { personName, phoneNumber } from './names'
import { factoryOrg } from './organisations'

const firms: [company: string, transport: string, plate: string][] = [
  ['清河县顺达冷链物流有限公司', '9米6冷藏车', '清A·D3018'],
  ['南湖城配货运服务部', '4米2厢式货车', '清A·8K206'],
  ['个人', '面包车', '清A·5T771'],
]

export const drivers = worldState('drivers', () =>
  firms.map(([DriverCompany, DriverDescription, DriverNum], index): Driver => {
    // Serves as the company's number too. Customers use arguments 100 to 188 for `phoneNumber`, so
    // starting at 500 stays apart from theirs.
    const DriverTel = phoneNumber(index + 500)
    return {
      ID: 8901 + index,
      DriverCompany,
      DriverName: personName(index + 160),
      DriverDescription,
      DriverNum,
      DriverTel,
      DriverCompanyTel: DriverTel,
      Remark: index === 0 ? '全程冷链，提前一天预约' : '',
      StoreID: factoryOrg,
    }
  }),
)
