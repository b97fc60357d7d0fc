import { party } from '@/components/card'
import type { Fact } from '@/components/Facts.vue'
import { statesOf } from '@/components/states'
import type { RevokeApplyBill } from '@/records/returnRequests'
import { shownOrg } from '@/utils/organisations'
import { ShowDate } from '@/utils/QLib/text'

export const requestStates = statesOf({
  0: ['待入库', 'faint'],
  1: ['采集中', 'good'],
  2: ['已完结', 'action'],
  3: ['已转售', 'action'],
  [-1]: ['待审核', 'faint'],
  [-2]: ['已拒绝', 'bad'],
  [-3]: ['已作废', 'bad'],
})

/** For the list of requests. */
export const listedRequestFacts = (bill: RevokeApplyBill): Record<string, Fact> => ({
  经销商: party(bill.Customer),
  业务员: bill.Creater,
  申请日期: ShowDate(bill.BillTime),
  ...(bill.AuditResult && auditFacts(bill)),
  销售单据: bill.SaleBillNo,
  入库单据: bill.RevokeBillNo,
  归属组织: shownOrg(bill.StoreID),
  备注信息: bill.StoreRemark || '暂无',
})

const auditFacts = (bill: RevokeApplyBill): Record<string, Fact> => ({
  审核人: bill.Auditer,
  审核信息: bill.AuditResult,
  审核时间: bill.AuditTime,
})
