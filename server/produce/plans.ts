import dayjs from 'dayjs'
import { PlanStatus, type PlanStep, PlanType, type StepName } from '../../src/records/produce'
import { now } from '../clock'
import { type Plan, plans } from '../company/plans'
import { products } from '../company/products'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { isWanted, page } from '../paging'
import { changeStock, stockWhere } from '../stock'
import { pickedFrom, pickingsOf } from '../stock/pickings'
import { newNumber, ownOrganisation, recordHandlers } from '../storedRecords'
import type { World } from '../world'
import { requiredMaterialsOf } from './requiredMaterials'

const order: StepName[] = ['创建', '领料', '生产', '包装', '质检', '设备传码', '核验入库']

const stepNames = (plan: Plan) =>
  order.filter((name) => name !== '设备传码' || plan.PlanType === PlanType.collected)

/** Returns the record of a finished step. Picking counts as done if the plan needs no materials. */
const doneOf = (world: World, plan: Plan, name: StepName) =>
  plan.done[name] ??
  (name === '领料' && !requiredMaterialsOf(world, plan).length ? plan.done.创建 : undefined)

export const stepsOf = (world: World, plan: Plan) =>
  stepNames(plan).map((StepName, index): PlanStep => {
    const done = doneOf(world, plan, StepName)
    return {
      StepID: `${plan.ProducePlanID}.${index + 1}`,
      StepIndex: index + 1,
      StepName,
      Status: done ? 1 : 0,
      Actioner: done?.Actioner ?? '',
      ActionTime: done?.ActionTime ?? '',
    }
  })

const creation = ({ member }: MemberContext): Plan['done'] => ({
  创建: { Actioner: member.StaffName, ActionTime: now(), Remark: '', Json: '' },
})

export const planNumber = (context: MemberContext) =>
  `PP${dayjs().format('YYMMDD')}${newNumber(context)}`

const plan = recordHandlers(plans, 'ProducePlanID', {
  ProducePlanID: planNumber,
  PlanStatus: () => PlanStatus.created,
  PlanRealOutPut: () => 0,
  PlanRealOutPutRemark: () => '',
  WarehouseID: () => null,
  Warehouse: () => '',
  Creater: ({ member }) => member.StaffName,
  StoreID: ownOrganisation,
  done: creation,
  holder: () => undefined,
})

/** All plans, newest first. */
export const listPlans = plan.list

export const planOf = (world: World, ProducePlanID: string) =>
  plan.read({ ProducePlanID }, { world })

/** Returns a plan. Throws if it belongs to another organisation. */
export const ownPlan = (context: MemberContext, ProducePlanID: string): Plan =>
  plan.readOwn({ ProducePlanID }, context)

/** Returns a plan that can still be changed or deleted. Throws if it can't. */
function freshPlan(context: MemberContext, id: string): Plan {
  const found = ownPlan(context, id)
  assertFree(found)
  if (found.PlanStatus !== PlanStatus.created) throw new Refusal(-1, '任务已领料，不能再编辑或删除')
  return found
}

/** Throws if codes were or are being collected for a plan, as it must not change then. */
function assertFree({ holder, done }: Plan) {
  if (done.设备传码) throw new Refusal(-1, '任务的数码已采集入库，不能再变更')
  if (holder) throw new Refusal(-1, '任务正由设备采集，请先在设备上放弃该任务')
}

/**
 * Runs the work of a step and records the step as done. Steps are done once and in order, except that devices
 * may send their codes at any time.
 */
export function finishStep(
  { world, member }: MemberContext,
  plan: Plan,
  name: StepName,
  { Remark = '', JsonContent = '' } = {},
  work = () => {},
) {
  if (plan.PlanStatus === PlanStatus.calledBack) throw new Refusal(-1, '任务已召回')
  if (plan.PlanStatus < 0) throw new Refusal(-1, '任务已作废')
  if (plan.done[name]) throw new Refusal(-1, `【${name}】已完成，不能重复提交`)
  if (plan.done.核验入库 && name !== '质检')
    throw new Refusal(-1, `任务已核验入库，不能再记录【${name}】`)
  const names = stepNames(plan)
  const before = names[names.indexOf(name) - 1]
  if (name !== '设备传码' && before && !doneOf(world, plan, before))
    throw new Refusal(-1, `请先完成【${before}】`)
  work()
  const { done } = plan
  done[name] = { Actioner: member.StaffName, ActionTime: now(), Remark, Json: JsonContent }
  if (done.核验入库) plan.PlanStatus = PlanStatus.finished
  // Codes may arrive before the picking is recorded, which then doesn't set the plan back.
  else if (name === '领料' && !done.设备传码) plan.PlanStatus = PlanStatus.picked
  else plan.PlanStatus = PlanStatus.producing
  return null
}

/** Returns a unique batch number, as users often enter just the date for all plans of a day. */
function uniqueBatchNo(world: World, wanted: string) {
  const made = stockWhere(world, { ItemSource: 'ProductItem' })
  const isTaken = (BatchNo: string) =>
    [...plans(world), ...made].some((other) => other.BatchNo === BatchNo)
  let number = 1
  let BatchNo = wanted
  while (isTaken(BatchNo)) BatchNo = `${wanted}-${++number}`
  return BatchNo
}

/** Returns the fields that a plan takes from its product, which may add a prefix to batch numbers. */
function ofProduct(world: World, { ProductID, BatchNo = '' }: Partial<Plan>): Partial<Plan> {
  const product = products(world).find((other) => other.ProductID === ProductID)
  if (!product) throw new Refusal(-1, '产品不存在')
  const { Type, Brand } = product
  // Null once the product was edited, as empty fields are sent back as they came.
  const BatchPrefix = product.BatchPrefix || ''
  return {
    ProductType: Type,
    ProductBrand: Brand,
    BatchNo: BatchNo.startsWith(BatchPrefix) ? BatchNo : BatchPrefix + BatchNo,
  }
}

/** Completes a new plan with the fields from its product and a unique batch number. */
export function planned(world: World, sent: Partial<Plan>) {
  const own = ofProduct(world, sent)
  return { ...sent, ...own, BatchNo: uniqueBatchNo(world, own.BatchNo ?? '') }
}

const create = (sent: Partial<Plan>, context: MemberContext) =>
  plan.create(planned(context.world, sent), context)

/** Adds a plan whose goods are in stock already, with all steps done. Keeps its batch number as it is. */
export function addFinished(context: MemberContext, sent: Partial<Plan>) {
  const { ProductType, ProductBrand } = ofProduct(context.world, sent)
  const added = plan.create(
    { ...sent, ProductType, ProductBrand, PlanType: PlanType.registered },
    context,
  )
  const done = Object.fromEntries(stepNames(added).map((name) => [name, added.done.创建]))
  const { ProducePlanID, PlanRealOutPut, WarehouseID, Warehouse } = sent
  const owned = { ProducePlanID, PlanRealOutPut, WarehouseID, Warehouse }
  Object.assign(added, owned, { done, PlanStatus: PlanStatus.finished })
}

const searched: (keyof Plan)[] = ['BatchNo', 'ProductName', 'ProducePlanID', 'Remark']

export const planLists: Handlers = {
  '/api/produce/QueryProducePlans': (query, { world }) => {
    const { ExcludePlanStatus, PlanStatus: wanted, ProductPackageID } = query
    const found = listPlans(world).filter(
      (one) =>
        one.PlanStatus !== ExcludePlanStatus &&
        isWanted(one.PlanStatus, wanted) &&
        (!ProductPackageID || one.ProductPackageID === ProductPackageID),
    )
    return page(found, query, searched, 'CreateTime')
  },
  '/api/produce/QuerySingleProducePlan': plan.read,
  '/api/produce/CreateProducePlan': (sent, context) => create(sent, context),
  '/api/produce/ModifyProducePlan': (sent, context) => {
    const stored = freshPlan(context, sent.ProducePlanID)
    return plan.modify({ ...sent, ...ofProduct(context.world, { ...stored, ...sent }) }, context)
  },
  '/api/Produce/DelProducePlan': (query, context) => {
    freshPlan(context, query.ProducePlanID)
    return plan.remove(query, context)
  },
  '/api/Produce/CopyPlan': ({ ProducePlanID, PlanBatchNo }, context) => {
    const { done, holder, ...copied } = ownPlan(context, ProducePlanID)
    const today = { CreateTime: now(), TraceData: dayjs().format('YYYY-MM-DD 00:00:00') }
    const BatchNo = PlanBatchNo || dayjs().format('YYYYMMDD')
    return create({ ...copied, ...today, BatchNo }, context)
  },
  '/api/Produce/AbolitionPlan': (query, context) => {
    const found = ownPlan(context, query.ProducePlanID)
    const items = pickingsOf(context.world, found)
    if (found.PlanStatus !== PlanStatus.picked || items.some(({ PutCount }) => PutCount > 0))
      throw new Refusal(-1, '只有已领料且未投料的任务可以作废')
    assertFree(found)
    const shares = items.flatMap((item) => pickedFrom(context.world, item))
    const Loger = context.member.StaffName
    changeStock(context.world, shares, { Desc: '任务作废退料', BillNo: found.ProducePlanID, Loger })
    for (const item of items) Object.assign(item, { Status: -1, GiveBackCount: item.PickingCount })
    found.PlanStatus = PlanStatus.abolished
    return null
  },
  '/api/produce/QueryProducePlanActions': (query, { world }) => {
    const found = listPlans(world)
      .filter(
        (one) =>
          one.PlanStatus >= 0 &&
          (!query.IsPickinged || one.done.设备传码 || doneOf(world, one, '领料')) &&
          (!query.ProductPlanID || one.ProducePlanID === query.ProductPlanID),
      )
      .map((one) => ({
        ...one,
        PlanSteps: stepsOf(world, one),
        Type: one.ProductType,
        Brand: one.ProductBrand,
      }))
    return page(found, query, searched)
  },
}
