import type { Ref } from 'vue'
import type { ListedCustomer } from '@/components/chooser/customers'
import { changesOf } from '@/features/audit/auditedRecord'
import { totalOf } from '@/features/bill/lines'
import { renewedTerms, resetTerms, type Terms } from '@/features/money/settlement'
import { isSameId } from '@/records/ids'
import { agrees, masked, tell, toast } from '@/screen'
import { quantityText } from '@/utils/amounts/quantity'
import { copy } from '@/utils/forms/copy'
import type { SaleLine } from './saleLines'

/** The fields of a sale that come from an order. */
interface Shipment {
  Saler: string
  SalerID: number
  Contact?: string
  ContactTel?: string
  ContactAddress?: string
  /** `DemandBillNo` is empty without an order. `isSettledAtAudit` is undefined if the servers refuse to tell. */
  order: { DemandBillNo: string; isSettledAtAudit?: boolean }
  lines: SaleLine[]
}

type Billed = Shipment & { terms: Terms }

/** The order that a sale ships, as long as the customer stays the same. */
export function useShippedOrder<Fields extends Billed>(
  fields: Ref<Fields>,
  {
    none,
    read: readOrder,
  }: { none: Fields['order']; read: (BillNo: string) => Promise<Partial<Fields> & Shipment> },
) {
  /** The order as the user sees it. */
  let known: Shipment | undefined

  /** Returns the initial fields. Only reads them once, as `isCurrent` reads the order before it is submitted. */
  async function read(BillNo: string): Promise<Partial<Fields>> {
    if (known) return {}
    const shipment = await readOrder(BillNo)
    known = copy<Shipment>(shipment)
    return shipment
  }

  /** Replaces the lines with what an order still waits for. Returns false if that is nothing. */
  async function switchTo(BillNo: string) {
    const shipment = await masked('请求中...', () => readOrder(BillNo))
    if (!shipment.lines.length) {
      toast.bad('此订单已发货完毕')
      return false
    }
    known = copy<Shipment>(shipment)
    Object.assign(fields.value, { ...shipment, terms: resetTerms(fields.value.terms) })
    return true
  }

  /** Asks before the customer changes. This detaches the order, as its debt must not pass to someone else. */
  async function confirmCustomerChange({ ID, SalerName }: ListedCustomer) {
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

  const orderedLines = () => fields.value.lines.filter(({ row }) => row.DemandItemID)
  const lineIn = ({ lines }: Shipment, { ID }: SaleLine) =>
    lines.find((line) => isSameId(line.ID, ID))

  /** Returns what the order says about this sale, and what others have left of it. */
  const toComparable = (shipment: Shipment) => ({
    facts: {
      客户名称: shipment.Saler,
      联系人: shipment.Contact,
      联系电话: shipment.ContactTel,
      联系地址: shipment.ContactAddress,
      订单结算: shipment.order.isSettledAtAudit ? '已结算' : '未结算',
    },
    comparedValues: orderedLines().map((line): [string, Record<string, string>] => {
      const ordered = lineIn(shipment, line)
      return [
        line.name,
        {
          待发货: quantityText(ordered?.limit ?? 0, line.measure),
          ...(ordered && { 单价: `¥${ordered.price}` }),
        },
      ]
    }),
  })

  /** Applies a changed order, but keeps what the user has typed. */
  function renew(before: Shipment, now: Shipment) {
    const total = totalOf(fields.value.lines)
    for (const line of orderedLines()) {
      const [was, is] = [before, now].map((shipment) => lineIn(shipment, line))
      line.limit = is?.limit ?? 0
      if (is && line.price === was?.price) line.price = is.price
    }
    const { lines, terms } = fields.value
    fields.value.terms = renewedTerms(terms, { total }, { total: totalOf(lines) })
    const { lines: _, order, ...head } = now
    for (const name of Object.keys(head) as (keyof typeof head)[])
      if (fields.value[name] === before[name]) Object.assign(fields.value, { [name]: head[name] })
    fields.value.order = { ...fields.value.order, ...order }
  }

  /** Whether the order is unchanged. If not, shows what is different, and the user submits again. */
  async function isCurrent() {
    const { DemandBillNo } = fields.value.order
    if (!DemandBillNo || !known) return true
    const now: Shipment = await masked('请求中...', () => readOrder(DemandBillNo))
    // A refusal doesn't undo what is known, or the order would be paid twice.
    now.order.isSettledAtAudit ??= known.order.isSettledAtAudit
    const changes = changesOf(toComparable(known), toComparable(now))
    if (!changes.length) return true
    renew(known, now)
    known = copy(now)
    await tell({ title: '订单刚刚变动，请核对后再提交', message: changes.join('\n') })
    return false
  }

  return { read, switchTo, confirmCustomerChange, isCurrent }
}
