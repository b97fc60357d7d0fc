import type { OrderVerdict } from '../../src/records/orders'
import { type AuditedBill, endAudit, notifyAuditors, startAudit } from '../administration/audits'
import { now } from '../clock'
import { customerOf, deposits } from '../company/customers'
import { settings } from '../company/settings'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { cents, onCredit, readTerms, settle, type Terms } from '../money/settlements'
import type { World } from '../world'
import type { Order } from './order'
import { costOf, demandBill, findOrder, itemsOf, ownOrder, statusOf } from './orders'

export const orderBill = ({ BillNo, StoreID }: Order) =>
  ({ BillType: 'ProductDemandBill', BillNo, StoreID }) as const

/** Returns the roles that audit orders in turn. If there are none, one person decides. */
const auditors = (world: World) => settings(world).ProductOrderAuditRule.split(',').filter(Boolean)

const isSettled = (world: World) => settings(world).SaleSettlementOpportunity === '1'

/** Restarts the audit of an order, as steps can't pass what their auditors haven't seen. */
export function restartAudit({ world }: MemberContext, order: Order) {
  const bill = orderBill(order)
  endAudit(world, bill)
  startAudit(world, bill, auditors(world))
  notifyAuditors(world, auditedOrders, bill)
}

const isPrepaid = (world: World) => settings(world).CustomerPrepaidDeposit === '1'

/** Settles an audited order, from the customer's advance payments if these are enabled, else on credit. */
function payInAdvance(context: MemberContext, order: Order) {
  const cost = costOf(order)
  const terms = onCredit(cost)
  if (!isPrepaid(context.world)) return settleOrder(context, order, terms)
  const held = deposits(context.world)
  held[order.SalerID] = cents((held[order.SalerID] ?? 0) - cost)
  settleOrder(context, order, { ...terms, DebtAmount: 0, PaymentAmount: cost, isPrepaid: true })
}

function settleOrder(context: MemberContext, { SalerID, Principal, BillNo }: Order, terms: Terms) {
  const { ID, SalerName: name } = customerOf(context.world, SalerID)
  const settled = { kind: 'sale' as const, Creater: Principal, bills: [], DemandBillNo: BillNo }
  settle(context, settled, { ID, name }, terms)
}

export const auditedOrders: AuditedBill = {
  title: '销售订货单待审核',
  read(world, BillNo) {
    const order = findOrder(world, BillNo)
    if (![-1, -11].includes(statusOf(world, order)))
      throw new Refusal(-1, '订货单已不在审核中，请重新打开')
    const { Saler, SalerID, CreateTime, Principal } = demandBill(world, order)
    return { BillInfo: { Saler, SalerID, CreateTime, Principal }, BillItems: itemsOf(world, order) }
  },
  change(world, BillNo, edited) {
    const order = findOrder(world, BillNo)
    const lines = order.lines.map((line) => {
      const found = edited.find(({ ID }) => Number(ID) === line.ID)
      if (edited.length && !found) throw new Refusal(-1, '订货单的产品已变更，请重新打开')
      return found
        ? { ...line, DemandCount: Number(found.Count), Price: Number(found.Price) }
        : line
    })
    if (isPrepaid(world) && costOf({ lines }) > (deposits(world)[order.SalerID] ?? 0))
      throw new Refusal(-1, '客户预存款余额低于订单金额，无法通过审核')
    order.lines = lines
  },
  applyOutcome(context, BillNo, outcome) {
    const order = findOrder(context.world, BillNo)
    order.Status = ({ open: -11, passed: 0, refused: -2 } as const)[outcome]
    if (outcome === 'passed' && isSettled(context.world)) payInAdvance(context, order)
  },
}

/** Returns the order to audit. Throws if roles audit orders in turn, or if the verdict is incomplete. */
function audited(
  context: MemberContext,
  { BillNo, AuditStatus, AuditResult, Consigner }: OrderVerdict,
) {
  const order = ownOrder(context, BillNo, [-1])
  if (auditors(context.world).length) throw new Refusal(-1, '该订货单须逐级审核')
  if (AuditStatus !== 1 && !AuditResult) throw new Refusal(-1, '不通过的审核需要注明原因')
  if (AuditStatus === 1 && !Consigner) throw new Refusal(-1, '请选择内勤出库人员')
  return order
}

function decide(
  { member }: MemberContext,
  order: Order,
  { AuditStatus, AuditResult }: OrderVerdict,
) {
  Object.assign(order, {
    Status: AuditStatus === 1 ? 0 : -2,
    Auditer: member.StaffName,
    AuditerID: member.StaffID,
    AuditResult,
    AuditTime: now(),
  })
}

export const orderAudit: Handlers = {
  '/api/Product/ProductDemandBillAudit': (verdict, context) => {
    const order = audited(context, verdict)
    if (verdict.AuditStatus === 1 && isSettled(context.world))
      throw new Refusal(-1, '订货单审核时须结算，请重新打开')
    decide(context, order, verdict)
  },
  '/api/Product/ProductDemandBillAuditAndSettlement': ({ Order: sent, ...verdict }, context) => {
    const order = audited(context, verdict)
    if (verdict.AuditStatus !== 1 || !isSettled(context.world))
      throw new Refusal(-1, '订货单不在审核时结算，请重新打开')
    const terms = readTerms(context, 'sale', sent, costOf(order))
    decide(context, order, verdict)
    settleOrder(context, order, terms)
  },
}
