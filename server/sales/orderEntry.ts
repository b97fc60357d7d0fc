import type { NewDemandBill, NewDemandItem } from '../../src/records/orders'
import { $c } from '../../src/utils/amounts/exact'
import { endAudit } from '../administration/audits'
import { billNo } from '../clock'
import { customerOf } from '../company/customers'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { packageInfo } from '../stock/items'
import { newNumber } from '../storedRecords'
import type { Order, OrderLine } from './order'
import { orderBill, restartAudit } from './orderAudit'
import { orders, ownOrder } from './orders'

/** Reads the fields of an order, except for its lines. */
const headOf = ({ world }: MemberContext, sent: NewDemandBill) => ({
  SalerID: customerOf(world, sent.SalerID).ID,
  Customer: sent.Customer ?? '',
  CustomerTel: sent.CustomerTel ?? '',
  CustomerAddress: sent.CustomerAddress ?? '',
  Principal: sent.Principal ?? '',
  PrincipalID: sent.PrincipalID ?? '',
  CreateTime: sent.CreateTime,
  DemandEndTime: sent.DemandEndTime,
  ThirdPartyBillNo: sent.ThirdPartyBillNo ?? '',
  DocUrls: sent.DocUrls ?? '',
  Remark: sent.Remark ?? '',
  PrepaidDeposit: $c(sent.PrepaidDeposit).value,
  Auditer: sent.Auditer ?? '',
  AuditerID: sent.AuditerID || null,
})

/** Reads the lines of an order. Existing lines keep their ids. */
function readLines(
  context: MemberContext,
  sent: NewDemandItem[],
  before: OrderLine[] = [],
): OrderLine[] {
  if (!sent?.length) throw new Refusal(-1, '请选择需求产品并填入数量')
  const lines = sent.map((item): OrderLine => {
    const { ProductPackageID, PackageRemark } = item
    const { Name } = packageInfo(context.world, ProductPackageID)
    const [DemandCount, Price] = [Number(item.DemandCount), Number(item.Price ?? Number.NaN)]
    if (!(DemandCount > 0)) throw new Refusal(-1, `【${Name}】订货数量必须大于0`)
    if (!(Price >= 0)) throw new Refusal(-1, `【${Name}】售价无效`)
    const known = before.find((line) => line.ProductPackageID === ProductPackageID)
    const { ID = newNumber(context), ProduceCount = 0, Remark = '' } = known ?? {}
    return { ID, ProductPackageID, DemandCount, Price, ProduceCount, PackageRemark, Remark }
  })
  if (new Set(lines.map(({ ProductPackageID }) => ProductPackageID)).size < lines.length)
    throw new Refusal(-1, '同一规格只能有一行')
  return lines
}

export const orderEntry: Handlers = {
  '/api/Product/CreateProductDemandBill': ({ Bill, Items }, context) => {
    const { world, member } = context
    const order: Order = {
      ...headOf(context, Bill),
      BillNo: billNo('CPDH', newNumber(context)),
      Status: -1,
      StoreID: Number(Bill.StoreId) || member.CurrentStoreID,
      CreaterID: member.StaffID,
      AuditResult: '',
      AuditTime: '',
      plans: [],
      lines: readLines(context, Items),
    }
    orders(world).unshift(order)
    restartAudit(context, order)
  },
  '/api/Product/ModifyProductDemandBill': ({ Bill, Items }, context) => {
    const order = ownOrder(context, Bill.BillNo, [-1, -2])
    const editors = [order.CreaterID, order.PrincipalID].map(String)
    if (!editors.includes(String(context.member.StaffID)))
      throw new Refusal(-1, '只有录单人或销售员可以编辑订货单')
    const changed = { ...headOf(context, Bill), lines: readLines(context, Items, order.lines) }
    Object.assign(order, changed, { Status: -1, AuditResult: '', AuditTime: '' })
    restartAudit(context, order)
  },
  '/api/Product/ModifyProductDemandBillStatus': ({ BillNo, Status }, context) => {
    const order = ownOrder(context, BillNo, Status === 4 ? [0, 1, 2, 3] : [-1, -2])
    order.Status = Status
    endAudit(context.world, orderBill(order))
  },
}
