import dayjs from 'dayjs'
import {
  type GivenBack,
  PlanType,
  type ProductOutput,
  type ProductSample,
  type Verification,
} from '../../src/records/produce'
import { $c } from '../../src/utils/amounts/exact'
import { now } from '../clock'
import { warehouseName } from '../company/places'
import { type Plan, plans } from '../company/plans'
import { expiryOf, packageWithProduct, products } from '../company/products'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { page } from '../paging'
import {
  addStockLine,
  changeStock,
  logsOf,
  madeOrBought,
  type StockLine,
  stock,
  stockWhere,
  takeInNew,
  total,
} from '../stock'
import { readLine } from '../stock/bills'
import { goodsBatch } from '../stock/goods'
import { goods, inPackages, itemKindOf } from '../stock/items'
import { type PickedItem, pickingsOf, sharesBack, unusedCount } from '../stock/pickings'
import { assertOwn, newNumber } from '../storedRecords'
import { type World, worldState } from '../world'
import { finishStep, ownPlan } from './plans'
import { makingCost } from './requiredMaterials'

interface Made {
  ProductPackageID: string
  BatchNo: string
  WarehouseID: number | null
  /** Date of production, and id of the plan or task. */
  date: string
  BillNo: string
  Remark?: string
}

/** Finds or creates the stock line for the output of a plan or task. There is one for each warehouse. */
export function outputLine(world: World, made: Made): StockLine {
  const WarehouseID = made.WarehouseID ?? 0
  const known = stock(world).find(
    (line) => line.BillNo === made.BillNo && line.WarehouseID === WarehouseID && !line.isKept,
  )
  if (known) return known
  const { size, product } = packageWithProduct(world, made.ProductPackageID)
  return addStockLine(world, {
    ItemSource: 'ProductItem',
    ItemID: made.ProductPackageID,
    BatchNo: made.BatchNo,
    WarehouseID,
    SingleAmount: makingCost(world, size, product),
    BillNo: made.BillNo,
    BillTime: now(),
    ProductionDate: made.date,
    ExpireDate: expiryOf(product, made.date),
    SupplierID: null,
    Remark: made.Remark ?? '',
  })
}

/** Returns the output of a plan in packages, including later corrections. */
export function outputOf(world: World, PlanID: string) {
  const lines = stock(world).filter(({ BillNo }) => BillNo === PlanID)
  return inPackages(world, lines[0].ItemID, madeOrBought(lines))
}

const samples = worldState<ProductSample[]>('samples', () => [])

/** Records a retained sample of a batch. Its expiry counts from the day of production. */
function keepSample(context: MemberContext, plan: Plan, sent: Verification) {
  const product = products(context.world).find(({ ProductID }) => ProductID === plan.ProductID)
  samples(context.world).unshift({
    ID: newNumber(context),
    ProducePlanID: plan.ProducePlanID,
    ProductID: plan.ProductID,
    Name: plan.ProductName,
    ProduceBatchNo: plan.BatchNo,
    ProductPackageName: plan.ProductPackageName,
    Type: plan.ProductType,
    Brand: plan.ProductBrand,
    RetentionCount: sent.RetentionCount,
    RetentionUnit: sent.RetentionUnit,
    ProductionDate: plan.CreateTime,
    ExpireDate: product ? expiryOf(product, plan.CreateTime) : '',
    RetentionExpireDate: dayjs(plan.CreateTime)
      .add(sent.RetentionExpireMonth, 'month')
      .format('YYYY-MM-DD 00:00:00'),
    Warehouse: sent.RetentionWarehouse,
    Creater: context.member.StaffName,
    StoreID: plan.StoreID,
    Remark: sent.Remark,
  })
}

/** Reads which leftover materials a plan returns, and to which stock lines. */
function returnsOf(world: World, items: PickedItem[], sent: Verification) {
  const given: GivenBack[] = JSON.parse(sent.JsonContent)
  return given.map(({ ItemID, GiveBackCount, GBJson }) => {
    const item = items.find((other) => other.ItemID === ItemID)
    if (!item || !(GiveBackCount > 0 && GiveBackCount <= unusedCount(item)))
      throw new Refusal(-1, `【${item?.ItemName ?? ItemID}】归还数量无效`)
    const itemKind = itemKindOf(item.ItemSource)
    const read = readLine(world, itemKind, ItemID, GiveBackCount, { OutItemJson: GBJson })
    const shares = sharesBack(world, item, read, sent.GiveBackModel || 'CreateTime')
    return { item, GiveBackCount, shares }
  })
}

/** Takes the output of a plan into stock. */
function bringOutput({ world, member }: MemberContext, plan: Plan, sent: Verification) {
  const { WarehouseID, Warehouse, PlanRealOutPut } = sent
  if (!(PlanRealOutPut > 0)) throw new Refusal(-1, '请输入产出数量')
  if (!warehouseName(world, WarehouseID)) throw new Refusal(-1, '请选择产出入库库房')
  const { ProductPackageID, BatchNo, ProducePlanID: BillNo, CreateTime: date } = plan
  const Remark = sent.PlanRealOutPutRemark
  const line = outputLine(world, { ProductPackageID, BatchNo, WarehouseID, date, BillNo, Remark })
  // Undo rounding: two bags of a carton of three, typed by their weight, arrive as 0.67 cartons.
  const { count } = readLine(world, goods, ProductPackageID, PlanRealOutPut, {})
  takeInNew(world, [{ line, count }], { Desc: '生产入库', BillNo, Loger: member.StaffName })
  Object.assign(plan, { WarehouseID, Warehouse, PlanRealOutPut })
}

/** Takes the output into stock, and returns or writes off the leftover materials. */
function verify(context: MemberContext, plan: Plan, sent: Verification) {
  const { world, member } = context
  const items = pickingsOf(world, plan)
  const returns = returnsOf(world, items, sent)
  // Devices have already booked the goods that they collected.
  if (plan.PlanType !== PlanType.collected) bringOutput(context, plan, sent)
  changeStock(
    world,
    returns.flatMap(({ shares }) => shares),
    { Desc: '生产退料', BillNo: plan.ProducePlanID, Loger: member.StaffName },
  )
  for (const { item, GiveBackCount } of returns) item.GiveBackCount = GiveBackCount
  for (const item of items)
    item.LossCount = $c(unusedCount(item)).subtract(item.GiveBackCount).value

  plan.PlanRealOutPutRemark = sent.PlanRealOutPutRemark ?? ''
  keepSample(context, plan, sent)
}

/** Whether a stock line is output of production, not a transfer. Corrected output may be 0. */
const isOutput = (line: StockLine) => line.MadeOrBoughtCount > 0 || line.PurchaseCount === 0

export const planOutput: Handlers = {
  '/api/produce/SavePlanCheck': (sent, context) => {
    const plan = ownPlan(context, sent.ProducePlanID)
    return finishStep(context, plan, '核验入库', sent, () => verify(context, plan, sent))
  },
  '/api/produce/QuerySingleProductSampleByProducePlanID': ({ ProducePlanID }, { world }) =>
    samples(world).find((one) => one.ProducePlanID === ProducePlanID) ?? null,
  '/api/produce/QueryProductSamples': (query, { world }) => {
    const { ProductID } = query
    const found = samples(world).filter((one) => !ProductID || one.ProductID === ProductID)
    return page(found, query, ['Name', 'ProduceBatchNo', 'Warehouse'], 'ProductionDate')
  },

  '/api/Product/QueryProductStorages': (query, { world }) => {
    const lines = stockWhere(world, { ItemSource: 'ProductItem' }).filter(isOutput)
    const rows = lines
      .map((line) => goodsBatch(world, line))
      .sort((one, other) => other.ProductionDate.localeCompare(one.ProductionDate))
    const found = page(rows, query, ['Name', 'ProduceBatchNo', 'Brand'], 'ProductionDate')
    const withOrigin = (row: (typeof rows)[number]): ProductOutput => {
      const own = lines.filter(({ ID }) => ID === row.StorageID)
      const [{ log }] = logsOf(world, own).slice(-1)
      const { PurchaseCount, ...shown } = row
      // Not `PurchaseCount`, as that includes goods returned by customers.
      const StorageCount = inPackages(world, own[0].ItemID, own[0].MadeOrBoughtCount)
      return { ...shown, StorageCount, Source: log.Desc, Creater: log.Loger, Remark: own[0].Remark }
    }
    return { ...found, ArrayData: found.ArrayData.map(withOrigin) }
  },
  '/api/Product/ModifyProductStorageRellayOut': ({ StorageID, ReallyOutCount }, context) => {
    const { world, member } = context
    const line = stock(world).find(({ ID }) => ID === StorageID)
    if (!line) throw new Refusal(-1, '库存记录不存在')
    assertOwn(line.StoreID, context)
    if (!isOutput(line)) throw new Refusal(-1, '该库存不是生产入库，不能核对产量')
    if (line.MadeOrBoughtCount !== line.SurplusCount)
      throw new Refusal(-1, '该批次产品已有出库，不能核对产量')
    const itemKind = itemKindOf(line.ItemSource)
    const { count } = readLine(world, itemKind, line.ItemID, ReallyOutCount, {})
    if (count < 0) throw new Refusal(-1, '产量不能小于0')
    const change = total([count, -line.MadeOrBoughtCount])
    const cause = { Desc: '产量核对', BillNo: line.BillNo, Loger: member.StaffName }
    if (change) takeInNew(world, [{ line, count: change }], cause)
    const plan = plans(world).find(({ ProducePlanID }) => ProducePlanID === line.BillNo)
    if (plan) plan.PlanRealOutPut = outputOf(world, plan.ProducePlanID)
    return null
  },
}
