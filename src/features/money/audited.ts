import type { Page } from '@/records/operations'
import type { CustomerSettlement } from '@/records/settlements'
import { ifTold, Post, quiet } from '@/utils/request'

/** Lists the settlements that may belong to a bill. */
export const settlementsNaming = (Keyword: string) =>
  ({ PageNum: 1, PageSize: 100, Keyword, IsDebt: 0 }) as const

/**
 * The settlement that the audit of an order or a request has made, whatever the company does by now, and
 * if it still stands. Whoever may not see settlements goes by the company's setting. Without an answer,
 * nobody goes on: the money might move twice.
 */
export async function settledAtAudit<Row extends CustomerSettlement>(
  list: Promise<Page<Row>>,
  isOwn: (settlement: Row) => boolean,
) {
  return (await ifTold(list))?.ArrayData.find((row) => row.BillStatus >= 0 && isOwn(row))
}

/** How the audit of a return request has settled it. */
export const readRequestSettlement = (request: string) =>
  settledAtAudit(
    Post('/api/Bill/QueryProductStorageRevokeSettlementBills', settlementsNaming(request), quiet),
    ({ ProductStorageRevokeApplyBillNo }) => ProductStorageRevokeApplyBillNo === request,
  )
