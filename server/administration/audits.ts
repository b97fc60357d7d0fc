import type {
  AuditedBillType,
  AuditOperations,
  EditedItem,
  StoreBillAuditRecord,
} from '../../src/records/audit'
import { now } from '../clock'
import { settings } from '../company/settings'
import { type Member, staff } from '../company/staff'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { newNumber, removeWhere } from '../storedRecords'
import { type World, worldState } from '../world'
import { endNotices, notify } from './notices'

/** One step in the audit of a bill, taken by one role. */
interface Step extends Pick<StoreBillAuditRecord, 'AuditId' | 'RoleName' | 'StatusMsg'> {
  BillType: AuditedBillType
  BillNo: string
  /** The organisation whose staff audits the bill. */
  StoreID: number
  IsAudit: -1 | 0 | 2
  /** JSON text of the bill as the auditor saw it. Absent until the decision. */
  BillHistory?: string
}

/** The callbacks by which a kind of bill is audited. */
export interface AuditedBill {
  /** Title of the notice to the next auditors. */
  title: string
  read(world: World, BillNo: string): { BillInfo: object; BillItems: object[] }
  /** Applies the auditor's changes, if any. Throws if the bill can't pass with them. */
  change(world: World, BillNo: string, items: EditedItem[]): void
  /** Called after each step with the state of the whole audit. */
  applyOutcome(context: MemberContext, BillNo: string, outcome: 'open' | 'passed' | 'refused'): void
}

const steps = worldState<Step[]>('auditSteps', () => [])

const stepsOf = (world: World, { BillType, BillNo }: Pick<Step, 'BillType' | 'BillNo'>) =>
  steps(world).filter((step) => step.BillType === BillType && step.BillNo === BillNo)

/** Returns the first undecided step, if any. */
const openStep = (chain: Step[]) => chain.find(({ IsAudit }) => !IsAudit)

const mayAudit = (world: World, member: Member, { RoleName, StoreID }: Step) =>
  (member.IsSuper === 1 || !!member.RoleNames?.split(',').includes(RoleName)) &&
  (settings(world).EnableStoreOrg !== '1' || member.CurrentStoreID === StoreID)

/** Starts the audit of a bill by several roles, one after the other. */
export function startAudit(
  world: World,
  bill: Pick<Step, 'BillType' | 'BillNo' | 'StoreID'>,
  roles: string[],
): Step[] {
  const chain = roles.map((RoleName): Step => {
    const AuditId = newNumber({ world })
    return { ...bill, AuditId, RoleName, IsAudit: 0, StatusMsg: `等待${RoleName}审核` }
  })
  steps(world).push(...chain)
  return chain
}

/** Removes the undecided steps of a bill. Decided ones stay. */
export function endAudit(world: World, bill: Pick<Step, 'BillType' | 'BillNo'>) {
  const open = stepsOf(world, bill).filter(({ IsAudit }) => !IsAudit)
  endNotices(world, bill)
  removeWhere(steps(world), (step) => open.includes(step))
}

export function decide(
  world: World,
  step: Step,
  { StaffName }: Pick<Member, 'StaffName'>,
  IsAudit: 2 | -1,
  reason = '',
  time = now(),
) {
  const decision = IsAudit === 2 ? '审核通过' : '审核未通过'
  const StatusMsg = [`${StaffName} ${time.slice(0, 16)} ${decision}`, reason]
  Object.assign(step, { IsAudit, StatusMsg: StatusMsg.filter(Boolean).join('：') })
  if (IsAudit === -1) endAudit(world, step)
}

/** Notifies everyone who may take the open step, and ends the notices about earlier ones. */
export function notifyAuditors(
  world: World,
  { title }: Pick<AuditedBill, 'title'>,
  bill: Pick<Step, 'BillType' | 'BillNo'>,
) {
  const step = openStep(stepsOf(world, bill))
  endNotices(world, bill)
  if (!step) return
  const members = staff(world).filter((one) => one.Account && mayAudit(world, one, step))
  notify(world, members, {
    MsgTitle: title,
    MsgContent: `单据 ${bill.BillNo} 等待您审核。`,
    MsgBillType: bill.BillType,
    MsgBillNo: bill.BillNo,
  })
}

/** Returns the audit operations for these kinds of bills. */
export function auditOperations(
  bills: Partial<Record<AuditedBillType, AuditedBill>>,
): Pick<Handlers, keyof AuditOperations> {
  function find({ world }: MemberContext, id: number | string) {
    const step = steps(world).find(({ AuditId }) => AuditId === Number(id))
    const bill = step && bills[step.BillType]
    if (!bill) throw new Refusal(-1, '审核记录不存在')
    return { step, bill }
  }
  return {
    '/api/bill/StoreBillAuditRecords': (query, { world, member }) => {
      const chain = stepsOf(world, query)
      const open = openStep(chain)
      return chain.map((step) => ({
        AuditId: step.AuditId,
        RoleName: step.RoleName,
        IsAudit: step.IsAudit,
        IsWaitAudit: step === open && mayAudit(world, member, step) ? 1 : 0,
        StatusMsg: step.StatusMsg,
      }))
    },
    '/api/bill/StoreBillAuditInfo': ({ Id }, context) => {
      const { step, bill } = find(context, Id)
      const { BillHistory = JSON.stringify(bill.read(context.world, step.BillNo)) } = step
      return { BillHistory }
    },
    '/api/bill/SubmitStoreBillAuditInfo': (sent, context) => {
      const { world, member } = context
      const { step, bill } = find(context, sent.AuditId)
      const { BillNo } = step
      if (step !== openStep(stepsOf(world, step))) throw new Refusal(-1, '该步骤已审核或尚未轮到')
      if (!mayAudit(world, member, step)) throw new Refusal(-1, '您没有审核该单据的权限')
      const { AuditStatus, AuditResult, EditItems = [] } = sent
      if (!EditItems.every(({ Count, Price }) => Count >= 0 && Price >= 0))
        throw new Refusal(-1, '数量和价格不能小于0')
      const BillHistory = JSON.stringify(bill.read(world, BillNo))
      if (AuditStatus === 2) bill.change(world, BillNo, EditItems)
      step.BillHistory = BillHistory
      decide(world, step, member, AuditStatus, AuditResult)
      const isOpen = !!openStep(stepsOf(world, step))
      bill.applyOutcome(
        context,
        BillNo,
        AuditStatus === -1 ? 'refused' : isOpen ? 'open' : 'passed',
      )
      notifyAuditors(world, bill, step)
      return null
    },
  }
}
