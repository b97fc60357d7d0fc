import dayjs from 'dayjs'
import type {
  ActivatedLine,
  PackCode,
  PreCollectionSaleTask,
  ResolvedCodes,
} from '../../src/records/activation'
import { PlanStatus } from '../../src/records/produce'
import { CodeState } from '../../src/records/trace'
import { now } from '../clock'
import { codeState, packedBags, packLabel } from '../codes/printed'
import { warehouseName } from '../company/places'
import type { Plan } from '../company/plans'
import { packageWithProduct, products } from '../company/products'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { cents } from '../money/settlements'
import { ownPlan } from '../produce/plans'
import { badCode, whyNotInStock } from '../scans/checkedCodes'
import { enterGoods } from '../scans/enterGoods'
import { ledger } from '../scans/ledger'
import { type Share, type StockLine, stock, takeOut, total } from '../stock'
import { inPackages, packageInfo, usualPrice } from '../stock/items'
import { allocate } from '../stock/sharing'
import { newNumber } from '../storedRecords'
import type { World } from '../world'
import type { Order } from './order'
import { leftToShip, shippableOrder } from './orders'
import type { SaleBill, SaleLine } from './saleBill'
import { priceOf, saleBills } from './saleBills'
import { addOutItems, newBill, refuseLocked, settleGoods } from './selling'

/** A bag that can be sold. `PCode` is the code that was scanned for it. */
interface FoundBag {
  Code: string
  PCode: string
}

/** The result of a check, which apps send back. */
interface Found extends ResolvedCodes {
  LevelCodes: { Code: string }[]
  TraceCodes: FoundBag[]
}

/** Returns why none of the bags can be sold as new. */
function usedAs(world: World, bags: string[]) {
  const entries = bags.map((code) => ledger(world)[code])
  const entry = entries.find((one) => one?.Status === CodeState.sold) ?? entries[0]
  if (!entry) return '所在的码包已禁用'
  if (entry.Status === CodeState.sold) return `已售出，销售单 ${entry.BillNo}`
  return entry.Status === CodeState.collected ? '已入库' : whyNotInStock(entry)
}

/** Returns the bags that packs and single codes of a product stand for. Throws if a code has none. */
function resolve(world: World, ProductNum: number, codes: PackCode[] | null): Found {
  const scanned = (codes ?? []).map(({ Code }) => {
    const label = Code.replace(packLabel(ProductNum, ''), '')
    const bags = packedBags(world, ProductNum, label)
    if (!bags) throw badCode(label, '不是该产品的袋包码或小包码')
    return { label, bags }
  })
  for (const { label, bags } of scanned) {
    const [first] = bags
    if (scanned.some((other) => other.bags.length > bags.length && other.bags.includes(first)))
      throw badCode(label, '所在的大包或中包也已扫码，请勿重复采集')
  }
  const found = new Map<string, FoundBag>()
  for (const { label, bags } of scanned) {
    const unused = bags.filter((code) => codeState(world, code) === CodeState.unused)
    if (!unused.length) throw badCode(label, usedAs(world, bags))
    for (const Code of unused) found.set(Code, { Code, PCode: label })
  }
  return {
    LevelCodes: scanned.flatMap(({ label: Code }) => (found.has(Code) ? [] : { Code })),
    TraceCodes: [...found.values()],
  }
}

/** Returns the codes of the checked bags. Throws if a new check has another result. */
function confirmed(
  world: World,
  ProductNum: number,
  codes: PackCode[] | null,
  { TraceCodes, count }: { TraceCodes?: unknown[] | null; count: number },
): string[] {
  const found = resolve(world, ProductNum, codes)
  const known = new Set([...found.LevelCodes, ...found.TraceCodes].map(({ Code }) => Code))
  const sent = (TraceCodes ?? []) as FoundBag[]
  const gone = sent.find(({ Code }) => !known.has(Code))
  if (gone) throw badCode(gone.PCode ?? gone.Code, '中有袋已售出，请重新核验')
  const isSent = ({ Code }: { Code: string }) => sent.some((one) => one.Code === Code)
  const bags = found.TraceCodes.filter(isSent)
  if (!bags.length || bags.length !== Number(count) || !found.LevelCodes.every(isSent))
    throw new Refusal(-1, '扫码与核验结果不一致，请重新核验')
  return bags.map(({ Code }) => Code)
}

/** Bags of one product that are sold together. */
interface Parcel extends Pick<SaleLine, 'ProductPackageID' | 'SingleAmount' | 'DemandItemID'> {
  bags: string[]
  /** The finished plan that produced the bags, if they are in stock already. */
  plan?: Plan
}

/** Returns the finished plan that produced the goods, if one was chosen. */
function planOf(context: MemberContext, id: string | number | null, ProductPackageID: string) {
  if (!id || String(id) === '0') return undefined
  const plan = ownPlan(context, String(id))
  if (plan.PlanStatus !== PlanStatus.finished)
    throw new Refusal(-1, `生产任务 ${plan.BatchNo} 未完成或已召回，请重新选择`)
  if (plan.ProductPackageID !== ProductPackageID)
    throw new Refusal(-1, `生产任务 ${plan.BatchNo} 与所选产品规格不符`)
  return plan
}

/** Chooses the stock of a finished plan that bags are taken from, in any warehouse. */
function sharesOf(world: World, { ProducePlanID, BatchNo }: Plan, count: number): Share[] {
  const lines = stock(world).filter((line) => line.BillNo === ProducePlanID && !line.isKept)
  if (count > total(lines.map(({ SurplusCount }) => SurplusCount)))
    throw new Refusal(-1, `批次 ${BatchNo} 库存不足`)
  const shares = allocate(lines, count, 'CreateTime')
  refuseLocked(world, shares)
  return shares
}

type Head = Pick<
  PreCollectionSaleTask,
  'CreateTime' | 'BatchNo' | 'WarehouseID' | 'Source' | 'StoreRemark'
>

/** Takes bags that aren't in stock yet into stock, as a batch of their own. */
function bringNew(context: MemberContext, head: Head, { ProductPackageID, bags }: Parcel): Share[] {
  const { world, member } = context
  const TaskID = `PP${dayjs().format('YYMMDD')}${newNumber(context)}`
  const made = {
    TaskID,
    PlanCreateTime: head.CreateTime,
    BatchNo: head.BatchNo,
    ProductNum: packageWithProduct(world, ProductPackageID).product.ProductNum,
    ProductPackageID,
    FactoryID: null,
    PipelineID: null,
    WarehouseID: Number(head.WarehouseID),
    Output: inPackages(world, ProductPackageID, bags.length),
    Remark: head.Source ?? '',
    Codes: [],
  }
  enterGoods(world, made, member.StaffName)
  const lines = stock(world).filter(({ BillNo }) => BillNo === TaskID)
  return lines.map((line) => ({ line, count: bags.length }))
}

/** Records sold bags in the ledger, so that lookups show their batch and their buyer. */
function noteSold(world: World, bags: string[], shares: Share[], BillNo: string) {
  const lines = shares.flatMap(({ line, count }) => Array<StockLine>(count).fill(line))
  for (const [index, { ID: StorageID, ItemID, BatchNo }] of lines.entries())
    ledger(world)[bags[index]] = {
      ProductNum: packageWithProduct(world, ItemID).product.ProductNum,
      Level: 1,
      PCode: '',
      Stack: '',
      BatchNo,
      TaskID: '',
      StorageID,
      Status: CodeState.sold,
      BillNo,
      Time: now(),
    }
}

/** Sells bags. Those of a plan leave its batch; all others enter stock and leave it immediately. */
function sell(
  context: MemberContext,
  head: Head,
  sale: Pick<SaleBill, 'SalerID'> & Partial<SaleBill>,
  parcels: Parcel[],
) {
  const { world, member } = context
  if (!parcels.length) throw new Refusal(-1, '请先扫码并核验')
  if (parcels.some(({ plan }) => !plan)) assertCompleteBatch(world, head)
  const made = parcels.map(({ plan, bags }) => plan && sharesOf(world, plan, bags.length))
  const lines = parcels.map(
    ({ ProductPackageID, SingleAmount, DemandItemID, bags }): SaleLine => ({
      ID: newNumber(context),
      ProductPackageID,
      SaleCount: inPackages(world, ProductPackageID, bags.length),
      SingleAmount,
      DemandItemID,
      PackageRemark: packageInfo(world, ProductPackageID).PackageUnit,
      Remark: '',
      outItems: [],
    }),
  )
  const bill = newBill(context, { ...sale, StoreRemark: head.StoreRemark, lines })
  const cause = { Desc: '销售出库', BillNo: bill.BillNo, Loger: member.StaffName }
  for (const [index, parcel] of parcels.entries()) {
    const shares = made[index] ?? bringNew(context, head, parcel)
    takeOut(world, shares, cause)
    addOutItems(lines[index], shares, member.StaffName)
    noteSold(world, parcel.bags, shares, bill.BillNo)
  }
  saleBills(world).unshift(bill)
  settleGoods(context, bill, priceOf(lines))
}

/** Throws if the date, number or warehouse of the new batch is missing. */
function assertCompleteBatch(world: World, { CreateTime, BatchNo, WarehouseID }: Head) {
  if (!CreateTime) throw new Refusal(-1, '请选择有效的生产日期')
  if (!BatchNo) throw new Refusal(-1, '请输入产品批号')
  if (!warehouseName(world, Number(WarehouseID))) throw new Refusal(-1, '请选择激活入库库房')
}

/** Returns the number that identifies the packs of a product. */
function numberOf(world: World, ProductID: string) {
  const product = products(world).find((other) => other.ProductID === ProductID)
  if (!product) throw new Refusal(-1, '产品不存在')
  return product.ProductNum
}

/** Returns the product number of a sale. Its fields must agree, as pack labels don't identify products. */
function numberSent(world: World, sent: PreCollectionSaleTask) {
  const { ProductID, ProductNum } = packageWithProduct(world, sent.ProductPackageID).product
  if (ProductID !== sent.ProductID || ProductNum !== Number(sent.ProductNum))
    throw new Refusal(-1, '产品与产品规格不符，请重新选择')
  return ProductNum
}

/** Returns the bags sold for an order line. Throws if less is left to ship by now. */
function parcelOf(
  context: MemberContext,
  order: Order,
  ProductID: string,
  sent: ActivatedLine,
): Parcel | [] {
  const { world } = context
  const { ProductPackageID, LevelCodes, TraceCodes, ActivationSaleCount: count } = sent
  if (!LevelCodes?.length) return []
  const bags = confirmed(world, numberOf(world, ProductID), LevelCodes, { TraceCodes, count })
  const goods = packageInfo(world, ProductPackageID)
  const line = order.lines.find(({ ID }) => ID === Number(sent.DemandItemID))
  if (line?.ProductPackageID !== ProductPackageID || goods.ProductID !== ProductID)
    throw new Refusal(-1, '激活产品不在所选订货单中')
  const left = leftToShip(world, line)
  if (!left || cents(line.DemandCount) !== cents(sent.DemandCount))
    throw new Refusal(-1, `【${goods.Name}】订单${left ? '已修改' : '已全部发货'}，请重新打开订单`)
  const plan = planOf(context, sent.ProducePlanID, ProductPackageID)
  const { ID: DemandItemID, Price: SingleAmount } = line
  return { ProductPackageID, SingleAmount, DemandItemID, bags, plan }
}

/** Operations that sell bags by the codes that a printing house has given to their packs. */
export const activationOperations: Handlers = {
  '/api/Collect/CheckPreCollectionLevelCodes': (sent, { world }) =>
    resolve(world, numberSent(world, sent), sent.Codes),
  '/api/Collect/SubmitPreCollectionSaleTask': (sent, context) => {
    const { world } = context
    const { ProductPackageID, SalerID, TraceCodes, SaleCount: count } = sent
    const bags = confirmed(world, numberSent(world, sent), sent.Codes, { TraceCodes, count })
    const plan = planOf(context, sent.ProducePlanID, ProductPackageID)
    if (plan && sent.WarehouseID && plan.WarehouseID !== Number(sent.WarehouseID))
      throw new Refusal(-1, `生产任务 ${plan.BatchNo} 的产品不在所选库房`)
    const SingleAmount = usualPrice(world, ProductPackageID)
    const parcel = { ProductPackageID, SingleAmount, DemandItemID: null, bags, plan }
    sell(context, sent, { SalerID }, [parcel])
  },
  '/api/Collect/CheckPreCollectionMultiProductLevelCodes': ({ ProductCodes }, { world }) =>
    Object.fromEntries(
      Object.entries(ProductCodes).map(([ProductID, codes]) => [
        ProductID,
        resolve(world, numberOf(world, ProductID), codes),
      ]),
    ),
  '/api/Collect/SubmitPreCollectionFromDemandBill': (sent, context) => {
    const order = shippableOrder(context, sent.DemandBillNo)
    const parcels = Object.entries(sent.ProductCodes).flatMap(([ProductID, line]) =>
      parcelOf(context, order, ProductID, line),
    )
    const { SalerID, BillNo: DemandBillNo } = order
    sell(context, sent, { SalerID, DemandBillNo }, parcels)
  },
}
