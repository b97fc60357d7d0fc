import type { Ref } from 'vue'
import type { ListedCustomer } from '@/components/chooser/customers'
import { agreeAnew, type Terms } from '@/features/money/settlement'
import { isSameId } from '@/records/ids'
import { agrees, toast } from '@/screen'
import { action } from '@/utils/action'
import { readAfterFailure } from '@/utils/freshness'
import type { SaleLine } from './saleLines'

/** The fields of a sale that an order brings. */
interface Shipment {
  Saler: string
  SalerID: number
  /** Its number is empty without one. */
  order: { DemandBillNo: string }
  lines: SaleLine[]
}

type Billed = Shipment & { terms: Terms }

/** The order that a sale ships, as long as it is for the same customer. */
export function useShippedOrder<Fields extends Billed>(
  fields: Ref<Fields>,
  {
    none,
    read,
  }: { none: Fields['order']; read: (BillNo: string) => Promise<Partial<Fields> & Shipment> },
) {
  /** Puts what an order still waits for in place of the lines. False when that is nothing. */
  const take = action('请求中...', async (BillNo: string) => {
    const shipment = await read(BillNo)
    const terms = agreeAnew(fields.value.terms)
    if (shipment.lines.length) Object.assign(fields.value, { ...shipment, terms })
    else toast.bad('此订单已发货完毕')
    return shipment.lines.length > 0
  })

  /** One customer must not get the debt for what another has ordered: whoever changes him gives up the order. */
  async function mayChangeTo({ ID, SalerName }: ListedCustomer) {
    const { order, Saler, SalerID, lines } = fields.value
    if (!order.DemandBillNo || isSameId(ID, SalerID)) return true
    const message = `订单 ${order.DemandBillNo} 属于${Saler}。改为【${SalerName}】后，本单不再关联此订单`
    if (!(await agrees({ title: '更换客户', message }))) return false
    fields.value.order = { ...none }
    for (const line of lines) {
      line.row.DemandItemID = 0
      line.limit = undefined
    }
    return true
  }

  /** Somebody else may have shipped what the order waited for. */
  const figures = readAfterFailure(async () => {
    const { DemandBillNo } = fields.value.order
    if (!DemandBillNo) return
    const { lines } = await read(DemandBillNo)
    for (const line of fields.value.lines.filter(({ row }) => row.DemandItemID))
      line.limit = lines.find(({ ID }) => isSameId(ID, line.ID))?.limit ?? 0
  })

  return { take, mayChangeTo, figures }
}
