import type { Request } from '../../src/records'
import type { Warehouse } from '../../src/records/company'
import type {
  RevokeApplyBill,
  RevokeApplyItem,
  RevokeVerdict,
} from '../../src/records/returnRequests'
import { CodeState } from '../../src/records/trace'
import { $c } from '../../src/utils/amounts/exact'
import { FomatFloat, shownCount } from '../../src/utils/QLib/numbers'
import { billNo, now } from '../clock'
import { customerOf } from '../company/customers'
import { warehouseName, warehouses } from '../company/places'
import { packageWithProduct } from '../company/products'
import { settings } from '../company/settings'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { readTerms, refuseExcessRefund, settleWithOffset } from '../money/settlements'
import { isWanted, page } from '../paging'
import { returnedOf, unreturnedCount } from '../sales/returnedGoods'
import type { SaleBill } from '../sales/saleBill'
import { linesOf, saleBill, statusOf as saleStatus } from '../sales/saleBills'
import { allContentsOf, ledger } from '../scans/ledger'
import { groupBy, total } from '../stock'
import { inPackages, packageInfo } from '../stock/items'
import { assertOwn, newNumber } from '../storedRecords'
import { type World, worldState } from '../world'
import { refundFor } from './returnBills'

interface RequestLine
  extends Pick<
    RevokeApplyItem,
    | 'ID'
    | 'ProductPackageID'
    | 'RevokeCount'
    | 'RevokePrice'
    | 'RevokeRemark'
    | 'SaleCount'
    | 'ReturnCount'
    | 'SingleAmount'
  > {}

export interface ReturnRequest
  extends Omit<RevokeApplyBill, 'Customer' | 'WarehouseName' | 'TotalAmount' | 'StoreRemark'> {
  lines: RequestLine[]
}

/** Newest first. */
export const returnRequests = worldState<ReturnRequest[]>('returnRequests', () => [])

function find(world: World, number: string): ReturnRequest {
  const request = returnRequests(world).find(({ BillNo }) => BillNo === number)
  if (!request) throw new Refusal(-1, '退货申请单不存在')
  return request
}

/** Like `find`, for changes. Throws if the request isn't in one of `states`, as lists may be out of date. */
export function ownRequest(
  context: MemberContext,
  number: string,
  states: number[],
): ReturnRequest {
  const request = find(context.world, number)
  assertOwn(request.StoreID, context)
  if (!states.includes(request.BillStatus))
    throw new Refusal(-1, `退货申请单 ${number} 的状态已变更，请刷新`)
  return request
}

function headOf(world: World, { lines, ...head }: ReturnRequest): RevokeApplyBill {
  return {
    ...head,
    Customer: customerOf(world, head.CustomerID).SalerName,
    WarehouseName: warehouseName(world, head.WarehouseID),
    StoreRemark: head.Remark,
    TotalAmount: refundFor(lines),
  }
}

const itemsOf = (world: World, { lines }: ReturnRequest): RevokeApplyItem[] =>
  lines.map((line) => {
    const goods = packageInfo(world, line.ProductPackageID)
    const { Weight } = packageWithProduct(world, line.ProductPackageID).size
    const { LiteWeightUnit: WeightUnit, PackageUnit: PackageRemark } = goods
    return { ...goods, ...line, Weight, WeightUnit, PackageRemark }
  })

/** Returns the open requests for a package of a sale. Its goods are reserved for them. */
export const requestsFor = (
  world: World,
  sale: string,
  ProductPackageID: string,
  except?: ReturnRequest,
) =>
  returnRequests(world).filter(
    (one) =>
      one !== except &&
      one.SaleBillNo === sale &&
      [-1, 0, 1].includes(one.BillStatus) &&
      one.lines.some((line) => line.ProductPackageID === ProductPackageID),
  )

/** Returns how many packages the requests ask for. */
export const requested = (requests: ReturnRequest[], ProductPackageID: string) =>
  total(
    requests
      .flatMap(({ lines }) => lines)
      .filter((line) => line.ProductPackageID === ProductPackageID)
      .map(({ RevokeCount }) => RevokeCount),
  )

/** Throws if more is to be returned than is left of a sale after all open requests. */
export function refuseMoreThanSold(
  world: World,
  sale: SaleBill,
  coming: Pick<RequestLine, 'ProductPackageID' | 'RevokeCount'>[],
  except?: ReturnRequest,
) {
  for (const same of groupBy(coming, ({ ProductPackageID }) => ProductPackageID)) {
    const [{ ProductPackageID }] = same
    const sold = linesOf(sale).filter((line) => line.ProductPackageID === ProductPackageID)
    const left = total([
      ...sold.map(({ SaleCount }) => SaleCount),
      -inPackages(world, ProductPackageID, returnedOf(sold.flatMap(({ outItems }) => outItems))),
      -requested(requestsFor(world, sale.BillNo, ProductPackageID, except), ProductPackageID),
    ])
    const wanted = total(same.map(({ RevokeCount }) => $c(RevokeCount).value))
    // Ignore rounding errors, as thirds of a package never add up exactly.
    if (FomatFloat(wanted - left, 8) > 0) {
      const { Name, PackageUnit } = packageInfo(world, ProductPackageID)
      throw new Refusal(
        -1,
        `【${Name}】剩余可退 ${shownCount(left)}${PackageUnit}，请重新填写退货数量`,
      )
    }
  }
}

type Sent = Request<'/api/bill/CreateProductStorageRevokeApplyBill'>

function saleOf(context: MemberContext, number: string): SaleBill {
  const sale = saleBill(context.world, number)
  assertOwn(sale.StoreID, context)
  if (![1, 2].includes(saleStatus(context.world, sale)))
    throw new Refusal(-1, `销售单 ${number} 没有可退的产品`)
  return sale
}

/** Reads the lines of a request. Throws if they exceed what is left of the sale. */
function readLines(
  context: MemberContext,
  { Items }: Sent,
  sale?: SaleBill,
  request?: ReturnRequest,
) {
  const { world } = context
  if (!Items?.length) throw new Refusal(-1, '请配置退货项目的退货数量')
  const lines = Items.map((item): RequestLine => {
    const { Name } = packageInfo(world, item.ProductPackageID)
    const [RevokeCount, RevokePrice, SaleCount, ReturnCount, SingleAmount] = [
      item.RevokeCount,
      item.RevokePrice,
      item.SaleCount,
      item.ReturnCount,
      item.SingleAmount,
    ].map((amount) => $c(amount).value)
    if (!(RevokeCount > 0)) throw new Refusal(-1, `【${Name}】退货数量必须大于0`)
    if (item.RevokePrice == null || RevokePrice < 0)
      throw new Refusal(-1, `请填写【${Name}】的退货单价`)
    return {
      ID: newNumber(context),
      ProductPackageID: item.ProductPackageID,
      RevokeCount,
      RevokePrice,
      RevokeRemark: item.RevokeRemark ?? '',
      SaleCount,
      ReturnCount,
      SingleAmount,
    }
  })
  if (sale) refuseMoreThanSold(world, sale, lines, request)
  return lines
}

/** Returns the codes of the outermost packages of a sale that the customer still has. */
export function codesOf(world: World, { BillNo }: SaleBill) {
  const held = ledger(world)
  const isOut = (code: string) =>
    held[code]?.Status === CodeState.sold && held[code].BillNo === BillNo
  return Object.keys(held).filter((code) => isOut(code) && !isOut(held[code].PCode))
}

/** Whether everything left of a sale is returned, and all of it has known codes. */
function hasCodes(world: World, sale: SaleBill, lines: RequestLine[]) {
  const held = sale.lines.filter(({ outItems }) => outItems.some((out) => unreturnedCount(out) > 0))
  const isAll = groupBy(held, ({ ProductPackageID }) => ProductPackageID).every((same) => {
    const [{ ProductPackageID }] = same
    const units = total(same.flatMap(({ outItems }) => outItems.map(unreturnedCount)))
    const coming = lines.filter((line) => line.ProductPackageID === ProductPackageID)
    const count = total(coming.map(({ RevokeCount }) => RevokeCount))
    return count === inPackages(world, ProductPackageID, units)
  })
  const coded = total(allContentsOf(world, codesOf(world, sale)).shares.map(({ count }) => count))
  return (
    isAll &&
    coded > 0 &&
    coded === total(held.flatMap(({ outItems }) => outItems.map(unreturnedCount)))
  )
}

/** Returns the codes of all goods of a request. Throws if not all of them are known. */
export function codesFor(world: World, { SaleBillNo, lines }: ReturnRequest) {
  const sale = SaleBillNo ? saleBill(world, SaleBillNo) : undefined
  if (!sale || !hasCodes(world, sale, lines))
    throw new Refusal(-1, '退货产品没有对应的追溯码，请创建退货入库单')
  return codesOf(world, sale)
}

/** Returns the warehouse for returned goods. Throws if it belongs to another organisation. */
export function ownWarehouse(context: MemberContext, id: number | string | null): Warehouse {
  const warehouse = warehouses(context.world).find(({ ID }) => ID === Number(id))
  if (!warehouse) throw new Refusal(-1, '请选择入库库房')
  assertOwn(warehouse.StoreID, context)
  return warehouse
}

/** Returns the salesperson; by default, whoever enters the request. */
const salesperson = ({ member }: MemberContext, { Creater, CreaterID }: Partial<Sent>) =>
  Creater
    ? { Creater, CreaterID: CreaterID ?? null }
    : { Creater: member.StaffName, CreaterID: member.StaffID }

const settlesAtAudit = (world: World) => settings(world).ProductRevokeSettlementOpportunity === '1'

/** Reads a form. The request awaits an audit if settings require one, or settle requests there. */
function read(sent: Sent, context: MemberContext, request?: ReturnRequest) {
  const { world } = context
  const hasAuditor = settings(world).ProductRevokeAudit === '1'
  const sale = sent.SaleBillNo ? saleOf(context, sent.SaleBillNo) : undefined
  const customer = customerOf(world, Number(sent.CustomerID))
  if (sale && sale.SalerID !== customer.ID) throw new Refusal(-1, '客户与销售单不一致')
  const warehouse = ownWarehouse(context, sent.WarehouseID)
  if (hasAuditor && !sent.AuditerID) throw new Refusal(-1, '请选择财务审核人')
  const lines = readLines(context, sent, sale, request)
  return {
    BillStatus: hasAuditor || settlesAtAudit(world) ? (-1 as const) : (0 as const),
    BillTime: sent.BillTime || now().slice(0, 10),
    CustomerID: customer.ID,
    ...salesperson(context, sale ?? sent),
    WarehouseID: warehouse.ID,
    Contact: sent.Contact ?? '',
    ContactTel: sent.ContactTel ?? '',
    ContactAddress: sent.ContactAddress ?? '',
    DocUrls: sent.DocUrls ?? '',
    ThirdPartyBillNo: sent.ThirdPartyBillNo ?? '',
    Remark: sent.Remark ?? '',
    Auditer: sent.Auditer ?? '',
    AuditerID: sent.AuditerID || null,
    AuditResult: '',
    AuditTime: '',
    SaleBillNo: sale?.BillNo ?? '',
    IsHaveCode: sale && hasCodes(world, sale, lines) ? (1 as const) : (0 as const),
    lines,
  }
}

/** Returns the request to audit. Throws unless its auditor or a super user sends a complete verdict. */
function audited(context: MemberContext, verdict: RevokeVerdict) {
  const { member } = context
  const request = ownRequest(context, verdict.BillNo, [-1])
  if (member.IsSuper !== 1 && Number(request.AuditerID) !== member.StaffID)
    throw new Refusal(-1, '您不是该申请单的审核人')
  if (verdict.AuditStatus !== 1 && !verdict.AuditResult)
    throw new Refusal(-1, '不通过的审核需要注明原因')
  if (verdict.AuditStatus === 1 && !verdict.StorageInStaff)
    throw new Refusal(-1, '请选择内勤入库人员')
  return request
}

function decide({ member }: MemberContext, request: ReturnRequest, verdict: RevokeVerdict) {
  Object.assign(request, {
    BillStatus: verdict.AuditStatus === 1 ? 0 : -2,
    Auditer: member.StaffName,
    AuditerID: member.StaffID,
    AuditResult: verdict.AuditResult ?? '',
    AuditTime: now(),
  })
}

export const returnRequestOperations: Handlers = {
  '/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems': (query, { world }) => {
    const found = returnRequests(world)
      .filter(({ BillStatus }) => isWanted(BillStatus, query.BillStatus))
      .map((request) => ({ ...headOf(world, request), Items: itemsOf(world, request) }))
    return page(found, query, ['BillNo', 'Customer', 'SaleBillNo', 'Creater', 'Items'], 'BillTime')
  },
  '/api/bill/QueryProductStorageRevokeApplyBillInfo': ({ BillNo }, { world }) => {
    const request = find(world, BillNo)
    return { Bill: headOf(world, request), Items: itemsOf(world, request) }
  },
  '/api/bill/QueryProductStorageRevokeApplyBill': ({ BillNo }, { world }) =>
    headOf(world, find(world, BillNo)),
  '/api/bill/QueryProductStorageRevokeApplyItems': ({ BillNo }, { world }) =>
    itemsOf(world, find(world, BillNo)),
  '/api/bill/CreateProductStorageRevokeApplyBill': (sent, context) => {
    returnRequests(context.world).unshift({
      ...read(sent, context),
      BillNo: billNo('THSQ', newNumber(context)),
      RecorderID: context.member.StaffID,
      StoreID: context.member.CurrentStoreID,
      RevokeBillNo: '',
      ReSaleBillNo: '',
    })
  },
  '/api/bill/EditProductStorageRevokeApplyBill': (sent, context) => {
    const request = ownRequest(context, sent.BillNo, [-1, -2])
    if (request.SaleBillNo !== (sent.SaleBillNo ?? ''))
      throw new Refusal(-1, '退货申请单的销售单不能变更')
    Object.assign(request, read(sent, context, request))
  },
  '/api/bill/ProductRevokeApplyBillStatus': ({ BillNo, Status }, context) => {
    if (Number(Status) !== -3) throw new Refusal(-1, '退货申请单只能作废')
    ownRequest(context, BillNo, [-1, -2]).BillStatus = -3
  },
  '/api/bill/ProductStorageRevokeApplyBillAudit': (verdict, context) => {
    const request = audited(context, verdict)
    if (verdict.AuditStatus === 1 && settlesAtAudit(context.world))
      throw new Refusal(-1, '退货申请单审核时须结算，请重新打开')
    decide(context, request, verdict)
  },
  '/api/bill/ProductStorageRevokeApplyBillAuditAndSettlement': ({ Order, ...verdict }, context) => {
    const { world } = context
    const request = audited(context, verdict)
    if (verdict.AuditStatus !== 1 || !settlesAtAudit(world))
      throw new Refusal(-1, '退货申请单不在审核时结算，请重新打开')
    const { BillNo: ApplyBillNo, SaleBillNo, Creater } = request
    const terms = readTerms(context, 'return', Order, refundFor(request.lines))
    refuseExcessRefund(world, SaleBillNo, terms.PaymentAmount)
    decide(context, request, verdict)
    const { ID, SalerName: name } = customerOf(world, request.CustomerID)
    const settled = { kind: 'return' as const, Creater, ApplyBillNo, SaleBillNo, bills: [] }
    settleWithOffset(context, settled, { ID, name }, terms)
  },
}
