import { type Card, party } from '@/components/card'
import type { Fact } from '@/components/Facts.vue'
import { statesOf } from '@/components/states'
import { packageFacts } from '@/features/sales/saleCards'
import type {
  ProductStorageRevokeBill,
  ProductStorageRevokeItem,
  ReturnHead,
  RevokeInStorageItem,
} from '@/records/returnBills'
import type { RevokeApplyBill, RevokeApplyItem } from '@/records/returnRequests'
import { costText, packageCountText } from '@/utils/amounts/goodsText'
import { shownOrg } from '@/utils/organisations'
import { priceText } from '@/utils/QLib/money'
import { ShowDate } from '@/utils/QLib/text'

export const returnStates = statesOf({
  0: ['已完成', 'faint'],
  2: ['已完结', 'action'],
  3: ['未采集', 'warn'],
  [-1]: ['已撤单', 'void'],
})

/** For the list of returns. */
export const listedReturnFacts = (bill: ProductStorageRevokeBill): Record<string, Fact> => ({
  客户: party(bill.Customer),
  业务员: bill.Creater,
  入库日期: ShowDate(bill.BillTime),
  录单员: bill.Recorder,
  入库仓库: bill.WarehouseName,
  ...(bill.Contact && {
    收件人: bill.Contact,
    联系电话: bill.ContactTel,
    联系地址: bill.ContactAddress,
  }),
  销售单号: bill.SaleBillNo,
  申请单号: bill.ApplyBillNo,
  结算单号: bill.SettlementBillNo,
  归属组织: shownOrg(bill.StoreID),
  备注: bill.StoreRemark || '--',
})

/** Who returns goods or has asked to, and where the goods go. */
export const returnFacts = (bill: RevokeApplyBill | ReturnHead): Record<string, Fact> => ({
  客户名称: party(bill.Customer),
  退货日期: bill.BillTime,
  销售员: bill.Creater,
  收货库房: bill.WarehouseName,
  收货人: bill.Contact,
  联系电话: bill.ContactTel,
  退货地址: bill.ContactAddress,
})

export const returnedLine = (line: RevokeApplyItem | ProductStorageRevokeItem): Card => ({
  title: line.Name,
  state: packageCountText(line.RevokeCount, line),
  facts: {
    ...packageFacts(line),
    退货价: priceText(line.RevokePrice, line.PackageUnit),
    退货总价: costText(line.RevokePrice, line.RevokeCount),
    备注信息: line.RevokeRemark || '--',
  },
})

/** For the list of all returned goods. */
export const returnedItem = (line: RevokeInStorageItem): Card => ({
  title: line.Name,
  state: packageCountText(line.RevokeCount, line),
  facts: {
    单号: line.BillNo,
    ...packageFacts(line),
    入库库房: line.Warehouse,
    入库批次: line.ProduceBatchNo,
    入库时间: ShowDate(line.CreateTime),
    退货价: priceText(line.RevokePrice, line.PackageUnit),
    总额: costText(line.RevokePrice, line.RevokeCount),
    入库人: line.Creater,
    归属组织: shownOrg(line.StoreID),
    备注: line.Remark || '-',
  },
})
