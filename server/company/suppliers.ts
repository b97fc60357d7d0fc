import type { Supplier } from '../../src/records/supply'
import { worldState } from '../world'
import { personName, phoneNumber } from './names'

const places = ['清河', '南湖', '东岭', '西塘', '北泉', '白沙', '青山', '柳林', '石桥']
const trades = ['面粉厂', '粮油贸易有限公司', '果蔬合作社', '牧业有限公司', '包装制品厂']
/** Names and addresses of special suppliers, by index in the list. */
const others: Record<number, [name: string, address: string] | undefined> = {
  3: [
    '青山县白沙镇柳林村绿源生态种植养殖及农副产品初加工与冷链仓储物流农民专业合作联社',
    '青山县白沙镇柳林村1组',
  ],
  19: ['南湖净安消毒用品有限公司', '南湖镇工业路20号'],
}

export const suppliers = worldState('suppliers', () =>
  Array.from({ length: 34 }, (_, index): Supplier => {
    const place = places[index % places.length]
    const [SupplierName, Address] = others[index] ?? [
      place + trades[index % trades.length],
      `${place}镇工业路${index + 1}号`,
    ]
    return {
      ID: 901 + index,
      SupplierName,
      Contacter: personName(index + 120),
      Tel: phoneNumber(index + 300),
      Address,
      BusinessLicenceNo: '',
      BusinessLicenceImg: '',
      BusinessLicenceExpireDate: '9999-12-31 00:00:00',
      SCCertNo: '',
      SCCertImg: '',
      StoreRemark: '',
      TotalAmount: 0,
    }
  }),
)
