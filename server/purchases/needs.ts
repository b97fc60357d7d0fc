import type { Request } from '../../src/records'
import type { MergedDemandItem, StorageDemandBill } from '../../src/records/needs'
import { $c } from '../../src/utils/amounts/exact'
import { largestPackage } from '../../src/utils/QLib/packages'
import { billNo, now } from '../clock'
import { staff } from '../company/staff'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { isWanted, page } from '../paging'
import { groupBy, stockWhere, total } from '../stock'
import { materialInfo, materialOf } from '../stock/items'
import { assertOwn, newNumber } from '../storedRecords'
import { type World, worldState } from '../world'
import { unreturnedPurchaseCount } from './purchaseReturns'
import { purchases } from './purchases'

interface Need extends Omit<StorageDemandBill, 'Content'> {
  lines: { ItemID: string; DemandCount: number; Remark: string }[]
}

/** Newest first. */
const needs = worldState<Need[]>('needs', () => [])

function find(world: World, number: string): Need {
  const need = needs(world).find(({ BillNo }) => BillNo === number)
  if (!need) throw new Refusal(-1, '采购需求单不存在')
  return need
}

/** Like `find`, for changes. Throws if the need isn't in one of `states`, as lists may be out of date. */
function ownNeed(context: MemberContext, number: string, states: number[]): Need {
  const need = find(context.world, number)
  assertOwn(need.StoreID, context)
  if (!states.includes(need.Status))
    throw new Refusal(-1, `采购需求单 ${number} 的状态已变更，请刷新`)
  return need
}

/** Returns how much was purchased for a need, less returns. One purchase may cover several needs in turn. */
function bought(world: World, { BillNo }: Pick<Need, 'BillNo'>, ItemID: string) {
  const met = new Map<string, number>()
  const orders = purchases(world).flatMap((bill) =>
    bill.lines
      .filter((line) => line.ItemID === ItemID && line.DemandBillNo)
      .map((line) => ({ ...line, kept: unreturnedPurchaseCount(world, bill, line) })),
  )
  for (const { DemandBillNo, kept } of orders.reverse()) {
    let rest = kept
    for (const number of DemandBillNo.split(',')) {
      const line = find(world, number).lines.find((one) => one.ItemID === ItemID)
      const before = met.get(number) ?? 0
      const count = Math.min(rest, total([line?.DemandCount ?? 0, -before]))
      met.set(number, total([before, count]))
      rest = total([rest, -count])
    }
  }
  return met.get(BillNo) ?? 0
}

/** Returns what is still to be purchased for an approved need. */
const waitingLines = (world: World, need: Need) =>
  (need.Status === 0 ? need.lines : [])
    .map((line) => ({
      ...line,
      DemandCount: total([line.DemandCount, -bought(world, need, line.ItemID)]),
    }))
    .filter(({ DemandCount }) => DemandCount > 0)

/** Returns the state of a need. Approved ones become partly purchased with the first purchase. */
function statusOf(world: World, need: Need): Need['Status'] {
  const isTouched = need.lines.some(({ ItemID }) => bought(world, need, ItemID) > 0)
  return need.Status === 0 && isTouched ? 1 : need.Status
}

function needBill(world: World, need: Need): StorageDemandBill {
  const { lines, ...bill } = need
  const Content = lines
    .map(({ ItemID, DemandCount }) => {
      const { ItemName, Unit } = materialInfo(world, ItemID)
      return `${ItemName} ${DemandCount}${Unit}`
    })
    .join('，')
  return { ...bill, Status: statusOf(world, need), Content }
}

/** Throws if a purchase refers to needs that are closed, or that don't lack the material any more. */
export function refuseCoveredNeeds(
  world: World,
  lines: { ItemID: string; DemandBillNo?: string }[],
) {
  for (const { ItemID, DemandBillNo } of lines)
    for (const number of (DemandBillNo ?? '').split(',').filter(Boolean)) {
      const isWaiting = waitingLines(world, find(world, number)).some(
        (one) => one.ItemID === ItemID,
      )
      if (!isWaiting)
        throw new Refusal(
          -1,
          `【${materialOf(world, ItemID).ItemName}】的需求单 ${number} 已采购或已结单`,
        )
    }
}

type Sent = Request<'/api/Storage/CreateStorageDemandBill'>

function readLines(world: World, Items: Sent['Items'] | undefined) {
  if (!Items?.length) throw new Refusal(-1, '请选择需求物料并填入数量')
  return Items.map(({ ItemID, DemandCount, Remark }) => {
    const { ItemName } = materialOf(world, ItemID)
    const count = $c(DemandCount).value
    if (!(count > 0)) throw new Refusal(-1, `【${ItemName}】需求数量必须大于0`)
    return { ItemID, DemandCount: count, Remark: Remark ?? '' }
  })
}

const headOf = ({ Bill }: Sent, { world, member }: MemberContext) => {
  const person = staff(world).find(({ StaffID }) => StaffID === Number(Bill.CreaterID)) ?? member
  return {
    Creater: person.StaffName,
    CreaterID: person.StaffID,
    DemandEndTime: Bill.DemandEndTime || now(),
    DocUrls: Bill.DocUrls ?? '',
    Remark: Bill.Remark ?? '',
  }
}

const unaudited = { Status: -1 as const, Auditer: '', AuditResult: '', AuditTime: '' }

/** Returns the values of the last purchase of a material, as defaults for the next one. */
function lastPurchase(world: World, ItemID: string) {
  const [last] = stockWhere(world, { ItemID })
    .filter(({ MadeOrBoughtCount }) => MadeOrBoughtCount > 0)
    .sort((one, other) => other.BillTime.localeCompare(one.BillTime))
  const size = largestPackage(materialOf(world, ItemID))?.size || 1
  const bought = purchases(world).flatMap(({ lines }) => lines)
  return {
    SingleAmount: $c(last?.SingleAmount).multiply(size).toCents().value,
    OriginPlace: bought.find((line) => line.ItemID === ItemID)?.OriginPlace ?? '',
    ExpireMon: materialOf(world, ItemID).ItemExpireMon,
    ProductionDate: '',
    BatchNo: '',
  }
}

export const needOperations: Handlers = {
  '/api/storage/QueryStorageDemandBills': (query, { world }) => {
    const found = needs(world)
      // "0,1" asks for needs to take over into a purchase, so leave out those that lack nothing any more.
      .filter((need) => query.Status !== '0,1' || waitingLines(world, need).length > 0)
      .map((need) => needBill(world, need))
      .filter(({ Status }) => isWanted(Status, query.Status))
    return page(found, query, ['BillNo', 'Content', 'Creater', 'Remark'], 'DemandEndTime')
  },
  '/api/Storage/QueryStorageDemandBillInfoByBillNo': ({ BillNo }, { world }) =>
    needBill(world, find(world, BillNo)),
  '/api/Storage/QueryStorageDemandItemsByBillNo': (query, { world }) => {
    const lines = find(world, query.BillNo).lines
    return page(
      lines.map((line) => ({ ...materialInfo(world, line.ItemID), ...line })),
      query,
      ['ItemName'],
    )
  },
  '/api/Storage/CreateStorageDemandBill': (sent, context) => {
    const { world, member } = context
    needs(world).unshift({
      ...unaudited,
      ...headOf(sent, context),
      BillNo: billNo('CGXQ', newNumber(context)),
      RecorderID: member.StaffID,
      StoreID: member.CurrentStoreID,
      lines: readLines(world, sent.Items),
    })
  },
  '/api/Storage/ModifyStorageDemandBill': (sent, context) => {
    const need = ownNeed(context, sent.Bill.BillNo ?? '', [-1, -2])
    const lines = readLines(context.world, sent.Items)
    Object.assign(need, unaudited, headOf(sent, context), { lines })
  },
  '/api/Storage/ModifyStorageDemandBillStatus': ({ BillNo, Status }, context) => {
    const need = ownNeed(context, BillNo, Status === 2 ? [0] : [0, -1])
    if (Status === -3 && statusOf(context.world, need) === 1)
      throw new Refusal(-1, '采购中的需求单不能作废')
    need.Status = Status
  },
  '/api/Storage/StorageDemandBillAudit': ({ BillNo, AuditStatus, AuditResult }, context) => {
    const need = ownNeed(context, BillNo, [-1])
    if (!AuditStatus && !AuditResult) throw new Refusal(-1, '不通过的审核需要注明原因')
    Object.assign(need, {
      Status: AuditStatus ? 0 : -2,
      Auditer: context.member.StaffName,
      AuditResult,
      AuditTime: now(),
    })
  },
  '/api/Storage/QueryStorageDemandBillMergeItems': ({ BillNos }, { world }) => {
    const waiting = BillNos.split(',').flatMap((BillNo) =>
      waitingLines(world, find(world, BillNo)).map((line) => ({ ...line, BillNo })),
    )
    return groupBy(waiting, ({ ItemID }) => ItemID).map((same): MergedDemandItem => {
      const [{ ItemID }] = same
      return {
        ...materialInfo(world, ItemID),
        ...lastPurchase(world, ItemID),
        DemandCount: total(same.map(({ DemandCount }) => DemandCount)),
        Remark: same.flatMap(({ Remark }) => Remark || []).join('，'),
        DemandBillNo: same.map(({ BillNo }) => BillNo).join(','),
      }
    })
  },
}
