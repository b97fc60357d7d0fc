import type { Page, PageQuery } from '@/records/operations'
import type { RevokeApplyBill } from '@/records/returnRequests'
import type { CustomerSettlement } from '@/records/settlements'
import { ShowDate } from '@/utils/QLib/text'
import { findListed, type Wanted } from '@/utils/servers/findListed'
import { noToast, Post, unlessRefused } from '@/utils/servers/request'

/**
 * Returns the valid settlement that the audit of an order or request has made, whatever the company's setting
 * is by now. If there is none, or the servers refuse, the setting decides.
 * Throws without an answer, as going on might move the money twice.
 */
export const findAuditSettlement = <Row extends CustomerSettlement>(
  list: (query: PageQuery) => Promise<Page<Row>>,
  bill: Wanted,
  isOwn: (settlement: Row) => boolean,
) => unlessRefused(() => findListed(list, bill, (row) => row.BillStatus >= 0 && isOwn(row)))

/** Lists the settlements of returned goods. */
export const refundSettlements = (query: PageQuery) =>
  Post('/api/Bill/QueryProductStorageRevokeSettlementBills', { ...query, IsDebt: 0 }, noToast)

/** Returns the settlement that the audit of a return request has made. */
export const readRequestSettlement = ({ BillNo, BillTime, AuditTime }: RevokeApplyBill) =>
  findAuditSettlement(
    refundSettlements,
    { BillNo, since: () => ShowDate(AuditTime) || BillTime },
    ({ ProductStorageRevokeApplyBillNo }) => ProductStorageRevokeApplyBillNo === BillNo,
  )
