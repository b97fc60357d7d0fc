import type { Fact, Toned } from '@/components/Facts.vue'
import type { RevokeApplyBill } from '@/records/returnRequests'
import { shownOrg } from '@/utils/organisations'
import { ShowDate } from '@/utils/QLib/text'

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
