import type { Request } from '../../src/records'
import { PlanStatus } from '../../src/records/produce'
import type { ProductCallBackPlan, ProductCallBackPlanItem } from '../../src/records/recalls'
import { $c } from '../../src/utils/amounts/exact'
import { inUnits } from '../../src/utils/amounts/quantity'
import { billNo, now } from '../clock'
import { customerOf } from '../company/customers'
import { plans } from '../company/plans'
import { measureIn, unitsIn } from '../company/products'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { page } from '../paging'
import { returnedOf, unreturnedCount } from '../sales/returnedGoods'
import { saleBills, shipped } from '../sales/saleBills'
import {
  groupBy,
  madeOrBought,
  newestFirst,
  type StockLine,
  stockWhere,
  sums,
  total,
} from '../stock'
import { batchText, inPackages, packageInfo } from '../stock/items'
import { assertOwn, newNumber } from '../storedRecords'
import type { World } from '../world'
import { isCalledBack, type Recall, recalls } from './recalls'

/** Returns all stock lines of a plan's output, in any package or warehouse, the original one first. */
const madeBy = (world: World, plan: string) =>
  stockWhere(world, { ItemSource: 'ProductItem' }).filter(({ BillNo }) => BillNo === plan)

/** Returns the sale lines that took goods from a batch. */
function salesOf(world: World, batch: StockLine[]) {
  const places = new Set(batch.map(({ ID }) => ID))
  return saleBills(world).flatMap(({ BillNo, SalerID, lines }) =>
    lines.flatMap((line) => {
      const outItems = line.outItems.filter(({ StorageID }) => places.has(StorageID))
      return outItems.length ? { ...line, BillNo, SalerID, outItems } : []
    }),
  )
}

/** Returns how much of a batch customers hold, in smallest units. */
const heldByCustomers = (world: World, batch: StockLine[]) =>
  total(salesOf(world, batch).flatMap(({ outItems }) => outItems.map(unreturnedCount)))

const costOfPackage = (world: World, { ItemID, SingleAmount }: StockLine) =>
  $c(SingleAmount).multiply(unitsIn(world, ItemID)).value

function recallable(world: World, batch: StockLine[]) {
  const [{ ItemID, BillNo, BatchNo, ProductionDate, StoreID }] = batch
  return {
    ...packageInfo(world, ItemID),
    ProducePlanID: BillNo,
    ProduceBatchNo: BatchNo,
    TotalCount: inPackages(world, ItemID, madeOrBought(batch)),
    TotalSaleCount: inPackages(world, ItemID, heldByCustomers(world, batch)),
    ReallyCost: costOfPackage(world, batch[0]),
    ProductionDate,
    StoreID,
  }
}

function shown(world: World, recall: Recall): ProductCallBackPlan {
  const { ProducePlanID, disposals, ...plan } = recall
  const batch = madeBy(world, ProducePlanID)
  const [{ ItemID, BatchNo, ProductionDate, ExpireDate }] = batch
  const count = (units: number) => inPackages(world, ItemID, units)
  const calledBack = total(disposals.map((disposal) => disposal.count))
  return {
    ...packageInfo(world, ItemID),
    ...plan,
    ProduceBatchNo: BatchNo,
    ProduceOutPut: count(madeOrBought(batch)),
    SurplusCount: count(sums(batch).SurplusCount),
    SaleCount: count(total([heldByCustomers(world, batch), calledBack])),
    CallBackCount: count(calledBack),
    ReallyCost: costOfPackage(world, batch[0]),
    ProductionDate,
    ExpireDate,
  }
}

function recallOf(world: World, number: string): Recall {
  const recall = recalls(world).find(({ BillNo }) => BillNo === number)
  if (!recall) throw new Refusal(-1, '召回计划不存在')
  return recall
}

const itemsOf = (world: World, { ProducePlanID, disposals }: Recall): ProductCallBackPlanItem[] =>
  salesOf(world, madeBy(world, ProducePlanID)).map((line) => {
    const { ID, BillNo, SalerID, ProductPackageID, SingleAmount, outItems } = line
    const disposal = disposals.find((other) => other.ID === ID)
    const calledBack = disposal?.count ?? 0
    return {
      ...packageInfo(world, ProductPackageID),
      ID,
      BillNo,
      Saler: customerOf(world, SalerID).SalerName,
      OutCount: shipped(world, line),
      ReturnCount: inPackages(world, ProductPackageID, total([returnedOf(outItems), -calledBack])),
      SingleAmount,
      ReallyCallBackCount: inPackages(world, ProductPackageID, calledBack),
      ProductDisposaler: disposal?.ProductDisposaler ?? '',
      ProductDisposalDesc: disposal?.ProductDisposalDesc ?? '',
    }
  })

/** Recalls batches, each by a plan of its own. Throws if any of them was already recalled. */
function publish(sent: Request<'/api/Bill/CreateProductCallBackPlan'>, context: MemberContext) {
  const { world, member } = context
  if (!sent.Resaon) throw new Refusal(-1, '请输入召回原因备注信息')
  const wanted = new Set(sent.CallBackItems.map(({ ProducePlanID = '' }) => ProducePlanID))
  const batches = [...wanted].map((plan) => {
    const [line] = madeBy(world, plan)
    if (!line) throw new Refusal(-1, '请选择有效的生产任务')
    assertOwn(line.StoreID, context)
    if (isCalledBack(world, plan))
      throw new Refusal(-1, `${batchText(world, line)} 已召回，不能重复发布`)
    return line
  })
  for (const { BillNo: ProducePlanID, StoreID } of batches) {
    recalls(world).unshift({
      BillNo: billNo('CPZH', newNumber(context)),
      ProducePlanID,
      Publisher: member.StaffName,
      RecordTime: now(),
      Reason: sent.Resaon,
      StoreID,
      disposals: [],
    })
    const plan = plans(world).find((other) => other.ProducePlanID === ProducePlanID)
    if (plan) plan.PlanStatus = PlanStatus.calledBack
  }
}

/** Records the disposal of recalled goods of a sale: once, and for no more than the customer still has. */
function dispose(
  sent: Request<'/api/Bill/RecordProductCallBackDisposalInfo'>,
  { world }: MemberContext,
) {
  const { ProducePlanID, disposals } = recallOf(world, sent.CallBackBillNO)
  const ID = Number(sent.ID)
  const sold = salesOf(world, madeBy(world, ProducePlanID)).find((line) => line.ID === ID)
  if (!sold) throw new Refusal(-1, '该销售记录不在此召回计划中')
  if (disposals.some((other) => other.ID === ID))
    throw new Refusal(-1, `销售单 ${sold.BillNo} 已登记召回处置，不能重复登记`)
  const measure = measureIn(world, sold.ProductPackageID)
  const held = total(sold.outItems.map(unreturnedCount))
  const count = inUnits(sent.ReallyCallBackCount, measure, held)
  if (!(count > 0 && count <= held))
    throw new Refusal(-1, '产品召回数量不能大于此批次此单据的销售数量')
  const { ProductDisposaler, ProductDisposalDesc } = sent
  disposals.push({ ID, count, ProductDisposaler, ProductDisposalDesc })
  // Mark the goods as returned, so that no other bill can return them again.
  let rest = count
  for (const out of sold.outItems) {
    const part = Math.min(rest, unreturnedCount(out))
    if (part > 0) out.returns.push({ BillNo: sent.CallBackBillNO, count: part, time: now() })
    rest = total([rest, -part])
  }
}

/** Operations on recalls. They change neither stock nor accounts. */
export const recallOperations: Handlers = {
  '/api/Product/QueryCanCallBackProducts': (query, { world }) => {
    const made = newestFirst(stockWhere(world, { ItemSource: 'ProductItem' }))
    const found = groupBy(made, ({ BillNo }) => BillNo)
      .filter((batch) => madeOrBought(batch) > 0 && !isCalledBack(world, batch[0].BillNo))
      .map((batch) => recallable(world, batch))
    return page(found, query, ['Name', 'ProduceBatchNo', 'Brand', 'Type'], 'ProductionDate')
  },
  '/api/Bill/CreateProductCallBackPlan': publish,
  '/api/Bill/QueryProductCallBackPlans': ({ ProductID, ...query }, { world }) => {
    const found = recalls(world)
      .map((recall) => shown(world, recall))
      .filter((plan) => !ProductID || plan.ProductID === ProductID)
    return page(found, query, ['Name', 'BillNo', 'ProduceBatchNo'], 'RecordTime')
  },
  '/api/Bill/QueryProductCallBackPlanItems': ({ BillNo, ...query }, { world }) =>
    page(itemsOf(world, recallOf(world, BillNo)), query, ['BillNo', 'Saler']),
  '/api/Bill/RecordProductCallBackDisposalInfo': dispose,
}
