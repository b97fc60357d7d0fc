import type { Page } from '@/records/operations'
import type { CustomerSettlement } from '@/records/settlements'
import { ifTold, Post, quiet } from '@/utils/servers/request'

/** Queries the settlements that may belong to a bill. */
export const settlementsNaming = (Keyword: string) =>
  ({ PageNum: 1, PageSize: 100, Keyword, IsDebt: 0 }) as const

/**
 * Returns the valid settlement that the audit of an order or request has made, whatever the company's setting
 * is by now. Undefined if there is none, or if the user may not see settlements: then the setting decides.
 * Throws without an answer, as going on might move the money twice.
 */
export async function settledAtAudit<Row extends CustomerSettlement>(
  list: Promise<Page<Row>>,
  isOwn: (settlement: Row) => boolean,
) {
  return (await ifTold(list))?.ArrayData.find((row) => row.BillStatus >= 0 && isOwn(row))
}

/** Returns the settlement that the audit of a return request has made. */
export const readRequestSettlement = (request: string) =>
  settledAtAudit(
    Post('/api/Bill/QueryProductStorageRevokeSettlementBills', settlementsNaming(request), quiet),
    ({ ProductStorageRevokeApplyBillNo }) => ProductStorageRevokeApplyBillNo === request,
  )
