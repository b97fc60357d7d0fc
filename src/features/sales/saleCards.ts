import { type Card, party } from '@/components/card'
import type { Fact } from '@/components/Facts.vue'
import type { StoredPackage } from '@/records/productStock'
import type { SaleBillHead, SaleBillItem, SaleStorageOutItem } from '@/records/sales'
import { costText, packageCountText } from '@/utils/amounts/goodsText'
import { ToPackageName } from '@/utils/amounts/packageNames'
import { shownOrg } from '@/utils/organisations'
import { priceText } from '@/utils/QLib/money'
import { ShowDate } from '@/utils/QLib/text'

/** Facts about goods, as on the bills of customers. */
export const packageFacts = ({ ProductPackageName, Type, Brand }: StoredPackage) => ({
  规格: ToPackageName(ProductPackageName),
  类型: Type,
  品牌: Brand,
})

/** Who has bought something, and where it goes. */
export const saleFacts = (bill: SaleBillHead): Record<string, Fact> => ({
  客户: party(bill.Saler),
  销售员: bill.Creater,
  销售日期: ShowDate(bill.BillTime),
  录单员: bill.Recorder,
  联系人: bill.Contact,
  联系电话: bill.ContactTel,
  联系地址: bill.ContactAddress,
  备注: bill.StoreRemark || '--',
})

/** A line of the bill that is shown. */
export const saleLineCard = (line: SaleBillItem): Card => ({
  title: line.Name,
  state: packageCountText(line.SaleCount, line),
  facts: {
    ...packageFacts(line),
    单价: priceText(line.SingleAmount, line.PackageUnit),
    总价: costText(line.SingleAmount, line.SaleCount),
    外包装: line.PackageRemark,
    备注: line.Remark || '--',
  },
})

/** What a sale has taken from a batch. */
export const shippedBatch = (out: SaleStorageOutItem): Card => ({
  title: out.Name,
  state: packageCountText(out.OutCount, out),
  facts: {
    ...packageFacts(out),
    生产批次: out.ProduceBatchNo,
    出库库房: out.Warehouse,
    出库人: out.Creater,
    生产日期: ShowDate(out.ProductionDate),
    保质期: ShowDate(out.ExpireDate),
    退货数量: {
      text: packageCountText(out.HisRevokeCount, out),
      tone: out.HisRevokeCount > 0 ? 'bad' : undefined,
    },
    备注信息: out.OutRemark || '--',
  },
})

/** Like `shippedBatch`, for an order. Adds the sale's number, as an order may have several. */
export function shippedFor(out: SaleStorageOutItem): Card {
  const { facts, ...card } = shippedBatch(out)
  return { ...card, facts: { 发货单号: out.BillNo, ...facts } }
}

/** For the list of all sold goods. */
export const soldItem = (line: SaleBillItem): Card => ({
  title: line.Name,
  state: packageCountText(line.SaleCount, line),
  facts: {
    发货单号: line.BillNo,
    ...packageFacts(line),
    客户: party(line.Saler),
    销售日期: ShowDate(line.CreateTime),
    销售单价: priceText(line.SingleAmount, line.PackageUnit),
    客户地址: line.ContactAddress,
    外包装: line.PackageRemark || '--',
    备注: line.Remark || '-',
    归属组织: shownOrg(line.StoreID),
  },
})

/** For the list of all that has left stock. */
export const shippedItem = (out: SaleStorageOutItem): Card => ({
  title: out.Name,
  state: packageCountText(out.OutCount, out),
  facts: {
    发货单号: out.BillNo,
    ...packageFacts(out),
    出库库房: out.Warehouse,
    生产批次: out.ProduceBatchNo,
    生产时间: ShowDate(out.ProductionDate),
    保质期: ShowDate(out.ExpireDate),
    出库时间: ShowDate(out.CreateTime),
    客户: party(out.Saler),
    联系人: out.Contact,
    客户地址: out.ContactAddress,
    归属组织: shownOrg(out.StoreID),
    备注: out.Remark || '-',
  },
})
