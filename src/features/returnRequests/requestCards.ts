import type { Fact, Toned } from '@/components/Facts.vue'
import type { Card } from '@/features/stock/card'
import { measureOfGoods } from '@/features/stock/goods'
import type { RevokeApplyBill, RevokeApplyItem } from '@/records/returnRequests'
import { $c } from '@/utils/exact'
import { shownOrg, ToPackageName } from '@/utils/pageFunctions'
import { moneyText } from '@/utils/QLib/money'
import { ShowDate } from '@/utils/QLib/text'
import { quantityText } from '@/utils/quantity'

const states: Record<number, Toned> = {
  0: { text: '待入库', tone: 'faint' },
  1: { text: '采集中', tone: 'good' },
  2: { text: '已完结', tone: 'action' },
  3: { text: '已转售', tone: 'action' },
  [-1]: { text: '待审核', tone: 'warn' },
  [-2]: { text: '已拒绝', tone: 'bad' },
  [-3]: { text: '已作废', tone: 'bad' },
}

export const stateOf = ({ BillStatus }: RevokeApplyBill): Toned | undefined => states[BillStatus]

/** For the filter of the list. */
export const requestStates = [0, 1, 2, 3, -1, -2, -3].map((value) => ({
  name: String(states[value].text),
  value,
}))

/** Among the others. */
export const listedFacts = (bill: RevokeApplyBill): Record<string, Fact> => ({
  经销商: bill.Customer,
  业务员: bill.Creater,
  申请日期: ShowDate(bill.BillTime),
  ...(bill.AuditResult && auditFacts(bill)),
  销售单据: bill.SaleBillNo,
  入库单据: bill.RevokeBillNo,
  归属组织: shownOrg(bill.StoreID),
  备注信息: bill.StoreRemark || '暂无',
})

export const auditFacts = (bill: RevokeApplyBill): Record<string, Fact> => ({
  审核人: bill.Auditer,
  审核信息: bill.AuditResult,
  审核时间: bill.AuditTime,
})

/** Who sends back, and where the goods go. */
export const requestFacts = (bill: RevokeApplyBill): Record<string, Fact> => ({
  客户名称: bill.Customer,
  退货日期: ShowDate(bill.BillTime),
  销售员: bill.Creater,
  收货库房: bill.WarehouseName,
  收货人: bill.Contact,
  联系电话: bill.ContactTel,
  退货地址: bill.ContactAddress,
})

export const requestLine = (line: RevokeApplyItem): Card => ({
  title: line.Name,
  state: quantityText(line.RevokeCount, measureOfGoods(line)),
  facts: {
    规格: ToPackageName(line.ProductPackageName),
    类型: line.Type,
    品牌: line.Brand,
    退货价: `${moneyText(line.RevokePrice)}/${line.PackageUnit}`,
    退货总价: moneyText($c(line.RevokePrice).multiply(line.RevokeCount).value),
    备注信息: line.RevokeRemark || '--',
  },
})
