import { type Card, colouredBySign, party } from '@/components/card'
import type { CustomerStorage, CustomerStorageLog, CustomerStorageOut } from '@/records/customer'
import { ToPackageName } from '@/utils/amounts/packageNames'
import { ToUrl } from '@/utils/navigation'
import { BillStatus } from '@/utils/QLib/money'
import { shownCount } from '@/utils/QLib/numbers'
import { ShowDate, withBrand } from '@/utils/QLib/text'

type Goods = Pick<CustomerStorage, 'Brand' | 'Name'>
const titleOf = ({ Brand, Name }: Goods) => withBrand(Brand, Name)

/** Goods that a bill has brought to a dealer. */
export const deliveryCard =
  (linksBill: boolean) =>
  (row: CustomerStorage): Card => ({
    title: titleOf(row),
    state: `${shownCount(row.StorageCount)}${row.PackageUnit}`,
    facts: {
      产品类型: row.Type,
      剩余数量: `${shownCount(row.SurplusCount)}${row.PackageUnit}`,
      规格: ToPackageName(row.ProductPackageName),
      入库单号: linksBill
        ? {
            text: row.BillNo,
            open: () => ToUrl('/pages/Sale/ProductSaleBillInfo', { BillNo: row.BillNo }),
          }
        : row.BillNo,
      入库日期: ShowDate(row.CreateTime),
    },
  })

export const resaleCard = (row: CustomerStorageOut): Card => ({
  title: titleOf(row),
  state: `${shownCount(row.SaleCount)}${row.PackageUnit}`,
  facts: {
    产品类型: row.Type,
    规格: ToPackageName(row.ProductPackageName),
    出库单号: row.BillNo,
    销售日期: ShowDate(row.BillTime),
    售往客户: party(row.Saler),
    状态: BillStatus(row.BillStatus),
  },
})

const changeOf = ({ CountChange, PackageUnit }: CustomerStorageLog) =>
  colouredBySign(CountChange, `${shownCount(CountChange)}${PackageUnit}`)

export const stockChangeCard = (row: CustomerStorageLog): Card => ({
  title: titleOf(row),
  state: changeOf(row),
  facts: {
    规格: ToPackageName(row.ProductPackageName),
    变更类型: row.LogType,
    变更描述: row.LogDesc,
    关联单号: row.CorrelationBillNo,
    记录时间: row.LogTime,
  },
})

const FACTORY = '【厂家】'

/** A change of stock, with the sender and the receiver of the goods. */
export const stockMovementCard = (row: CustomerStorageLog): Card => ({
  title: titleOf(row),
  state: changeOf(row),
  facts: {
    规格: ToPackageName(row.ProductPackageName),
    发货方: row.CountChange < 0 ? row.Loger : row.Dealer || FACTORY,
    收货方: row.CountChange > 0 ? row.Loger : row.Saler || FACTORY,
    关联单号: row.CorrelationBillNo,
    记录时间: row.LogTime,
    描述: row.Desc,
  },
})
