import { readRequestSettlement } from '@/features/money/auditSettlements'
import { netBalance } from '@/features/money/refund'
import { readSaleBalance } from '@/features/sales/balance'
import type { RevokeApplyBill } from '@/records/returnRequests'
import { moneyText } from '@/utils/QLib/money'
import { unreadText } from '@/utils/servers/request'

/**
 * Tells what a customer still owes for returned goods. Empty if nothing, if the request was settled, or if it names
 * no sale.
 */
export async function readOwedFor(request: RevokeApplyBill) {
  const { SaleBillNo, TotalAmount } = request
  if (!SaleBillNo || (await readRequestSettlement(request)).value) return ''
  const { value: sale, refusal } = await readSaleBalance(SaleBillNo)
  if (!sale) return `${unreadText('客户还欠多少货款', refusal)}。请与财务核对`
  const owed = Math.min(TotalAmount, netBalance(sale).debt)
  return owed > 0
    ? `客户还欠这些货的货款 ${moneyText(owed)}，收货后仍挂账，请到【销售结算单】核销`
    : ''
}
