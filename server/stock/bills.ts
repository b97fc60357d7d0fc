import type {
  Broken,
  Checked,
  DeductionModel,
  Picked,
  Picking,
  StockBillHead,
  Transferred,
} from '../../src/records/stock'
import { sumOf } from '../../src/utils/amounts/exact'
import { inUnits, receivedUnits } from '../../src/utils/amounts/quantity'
import { FomatFloat } from '../../src/utils/QLib/numbers'
import { billNo, withClockAt } from '../clock'
import { warehouses } from '../company/places'
import { settings } from '../company/settings'
import { type MemberContext, Refusal } from '../handlers'
import { isOwn, newNumber } from '../storedRecords'
import { type World, worldState } from '../world'
import {
  type Cause,
  changeStock,
  costOf,
  groupBy,
  movedOpeningStock,
  moveStock,
  type Share,
  type StockLine,
  stockWhere,
  sums,
  takeOut,
  total,
} from './index'
import { type ItemKind, itemInfo } from './items'
import { pick } from './pickings'
import { type Allotment, allocate, sharesOf } from './sharing'
import { isUsable, whyUnusable } from './usable'

/** An item of a stock bill. Counts are in smallest units. */
interface BillItem {
  ID: number
  ItemID: string
  /** Only for transferred goods. */
  BatchNo: string
  /** Quantity in stock before the bill. */
  stock: number
  count: number
  cost: number
  Remark: string
}

const letters = { 盘点: 'PD', 报损: 'BS', 调拨: 'DB' }

export interface Bill {
  kind: keyof typeof letters
  ItemSource: Picking['ItemSource']
  BillNo: string
  BillTime: string
  staff: string
  Remark: string
  StoreID: number
  /** Only for transfers: the ids of both warehouses. */
  route?: { out: number; in: number }
  items: BillItem[]
}

/** Stock checks, write-offs and transfers of goods and materials, newest first. */
export const stockBills = worldState<Bill[]>('stockBills', (world) =>
  groupBy(movedOpeningStock(world), ({ BillNo }) => BillNo)
    .map((parts): Bill => {
      const [{ from, to, BillNo, time }] = parts
      return {
        kind: '调拨',
        ItemSource: 'ProductItem',
        BillNo,
        BillTime: time,
        staff: '韩大海',
        Remark: '',
        StoreID: from.StoreID,
        route: { out: from.WarehouseID, in: to.WarehouseID },
        items: parts.map(({ to: { ID, ItemID, BatchNo, PurchaseCount: count }, from }) => ({
          ID,
          ItemID,
          BatchNo,
          stock: count,
          count,
          cost: FomatFloat(costOf([{ line: from, count }])),
          Remark: '',
        })),
      }
    })
    .sort((one, other) => other.BillTime.localeCompare(one.BillTime)),
)

/** A line of a sent bill, in smallest units. */
export interface Line {
  ItemID: string
  count: number
  allotted: Allotment[]
  Remark: string
  /** The stock that the screen showed, in the unit of the screen. */
  recorded?: number
}

interface SentLine {
  SurplusCount?: number
  Remark?: string
  /** JSON text of a list of `SentShare`. */
  OutItemJson?: string
}

interface SentShare {
  ID?: number
  StorageID?: number
  OutCount?: number
  OutRemark?: string
  InCount?: number
  InRemark?: string
}

/** Reads a line, converting counts from the unit of the screens to smallest units. */
export function readLine(
  world: World,
  itemKind: ItemKind<unknown>,
  ItemID: string,
  count: number,
  sent: SentLine,
): Line {
  if (!/\d/.test(String(count))) throw new Refusal(-1, '数量未填写')
  const measure = itemKind.measure(world, ItemID)
  const shares: SentShare[] = sent.OutItemJson ? JSON.parse(sent.OutItemJson) : []
  const allotted = shares.map((share) => ({
    ID: Number(share.StorageID ?? share.ID),
    count: receivedUnits(share.OutCount ?? share.InCount ?? 0, measure),
    remark: share.OutRemark ?? share.InRemark,
  }))
  const parts = sumOf(shares.map((share) => share.OutCount ?? share.InCount))
  // Twice 0.33 boxes of 24 are 16 bottles, but 0.66 boxes would be a little less.
  const units =
    parts.value === Number(count)
      ? total(allotted.map((share) => share.count))
      : receivedUnits(count, measure)
  const { Remark = '', SurplusCount: recorded } = sent
  return { ItemID, count: units, allotted, Remark, recorded }
}

/** Returns the stock of an item that belongs to the user's organisation. */
export const ownStock = ({ world, member }: MemberContext, ItemID: string) =>
  stockWhere(world, {
    ItemID,
    StoreID: settings(world).EnableStoreOrg === '1' ? member.CurrentStoreID : undefined,
  })

/** A line with the stock that it changes. */
interface Movement extends Line {
  lines: StockLine[]
  shares: Share[]
}

/** Calls `move` for every line. If it refuses, adds the name of the item to the message. */
function movementsOf<Sent extends Line>(
  { world }: MemberContext,
  { ItemSource }: ItemKind<unknown>,
  lines: Sent[],
  move: (line: Sent) => Movement,
) {
  return lines.map((line) => {
    try {
      return move(line)
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      const { ItemName } = itemInfo(world, { ItemSource, ItemID: line.ItemID })
      throw new Refusal(error.code, `【${ItemName}】${error.message}`)
    }
  })
}

/** Books a bill. Either all of its stock changes, or none. */
function bookBill(
  context: MemberContext,
  bill: Pick<Bill, 'kind' | 'ItemSource' | 'route'> & { head: StockBillHead; staff: string },
  movements: Movement[],
  move: (shares: Share[], cause: Cause) => void,
) {
  const { world, member } = context
  const { kind, ItemSource, route, head } = bill
  if (!movements.length) throw new Refusal(-1, '单据没有项目')
  const staff = bill.staff || member.StaffName
  const number = stockBills(world).length + 1
  const BillNo = billNo((ItemSource === 'ProductItem' ? 'CP' : 'WL') + letters[kind], number)
  const before = movements.map(({ lines }) => sums(lines).SurplusCount)
  const Remark = head.Remark ?? ''
  const { BillTime } = head
  withClockAt(BillTime, () =>
    move(
      movements.flatMap(({ shares }) => shares),
      { Desc: kind, BillNo, Loger: staff, Remark },
    ),
  )
  const items = movements.flatMap(({ ItemID, lines, shares, ...line }, index) => {
    const item = { ItemID, stock: before[index], Remark: line.Remark }
    // The cost of a check is that of the stock after it.
    const parts =
      kind === '盘点' ? lines.map((own) => ({ line: own, count: own.SurplusCount })) : shares
    if (kind !== '调拨' || ItemSource !== 'ProductItem')
      return {
        ...item,
        ID: newNumber(context),
        BatchNo: '',
        count: line.count,
        cost: FomatFloat(costOf(parts)),
      }
    return shares.map((share) => ({
      ...item,
      ID: newNumber(context),
      BatchNo: share.line.BatchNo,
      count: share.count,
      cost: FomatFloat(costOf([share])),
    }))
  })
  const StoreID = member.CurrentStoreID
  const record = { kind, ItemSource, BillNo, BillTime, staff, Remark, StoreID }
  stockBills(world).unshift({ ...record, route, items })
  return { BillNo }
}

const taken = (line: Line, lines: StockLine[], model: DeductionModel): Movement => ({
  ...line,
  lines,
  shares: allocate(lines, line.count, model, line.allotted),
})

/** Assigns surplus stock to the batches chosen by the user, or else to the newest one. */
function found(line: Line, lines: StockLine[], count: number): Movement {
  if (line.allotted.length) return { ...line, lines, shares: sharesOf(lines, count, line.allotted) }
  const newest = [...lines].sort((one, other) => (one.BillTime < other.BillTime ? 1 : -1))[0]
  if (!newest) throw new Refusal(-1, '没有可以入库的批次')
  return { ...line, lines, shares: [{ line: newest, count }] }
}

const negative = (share: Share) => ({ ...share, count: -share.count })

/** Sets stock to the counted quantities. */
export function bookCheck(
  context: MemberContext,
  itemKind: ItemKind<unknown>,
  head: StockBillHead & Pick<Checked, 'Checker'>,
  counted: (Line & Partial<Pick<Movement, 'lines'>>)[],
) {
  const movements = movementsOf(context, itemKind, counted, (line) => {
    const { lines = ownStock(context, line.ItemID) } = line
    const there = sums(lines).SurplusCount
    if (!(line.count >= 0)) throw new Refusal(-1, '盘点数量不能小于0')
    // Refuse outdated counts, as they would undo what colleagues have booked since.
    const measure = itemKind.measure(context.world, line.ItemID)
    if (line.recorded !== undefined && inUnits(line.recorded, measure, there) !== there)
      throw new Refusal(-1, '记录数量已变动，请重新核对实际数量')
    const gain = total([line.count, -there])
    if (gain === 0) return { ...line, lines, shares: [] }
    if (gain > 0) return found(line, lines, gain)
    const lost = taken({ ...line, count: -gain }, lines, head.DeductionModel)
    return { ...lost, count: line.count, shares: lost.shares.map(negative) }
  })
  const bill = { kind: '盘点', ItemSource: itemKind.ItemSource, head, staff: head.Checker } as const
  return bookBill(context, bill, movements, (shares, cause) =>
    changeStock(context.world, shares, cause),
  )
}

/** Returns how lines are taken from the organisation's own stock. */
const allocateOwnStock = (
  context: MemberContext,
  itemKind: ItemKind<unknown>,
  lines: Line[],
  model: DeductionModel,
) =>
  movementsOf(context, itemKind, lines, (line) =>
    taken(line, ownStock(context, line.ItemID), model),
  )

/** Like `allocateOwnStock`, but only from stock that may be used. */
export const allocateUsableStock = (
  context: MemberContext,
  itemKind: ItemKind<unknown>,
  lines: Line[],
  model: DeductionModel,
) =>
  movementsOf(context, itemKind, lines, (line) => {
    const own = ownStock(context, line.ItemID)
    for (const batch of own.filter(({ ID }) => line.allotted.some((share) => share.ID === ID))) {
      const reason = whyUnusable(context.world, batch)
      if (reason) throw new Refusal(-1, `批次 ${batch.BatchNo} ${reason}`)
    }
    return taken(line, own.filter(isUsable(context.world)), model)
  })

/** Writes off broken stock. */
export function bookBreakage(
  context: MemberContext,
  itemKind: ItemKind<unknown>,
  head: StockBillHead & Pick<Broken, 'Breakager'>,
  broken: Line[],
) {
  const movements = allocateOwnStock(context, itemKind, broken, head.DeductionModel)
  const bill = {
    kind: '报损',
    ItemSource: itemKind.ItemSource,
    head,
    staff: head.Breakager,
  } as const
  return bookBill(context, bill, movements, (shares, cause) =>
    takeOut(context.world, shares, cause),
  )
}

/** Moves stock to another warehouse. */
export function bookTransfer(
  context: MemberContext,
  itemKind: ItemKind<unknown>,
  head: StockBillHead & Pick<Transferred, 'Transfer' | 'OutWarehouseID' | 'InWarehouseID'>,
  moved: Line[],
) {
  const { world } = context
  const route = { out: Number(head.OutWarehouseID), in: Number(head.InWarehouseID) }
  const [from, to] = [route.out, route.in].map((id) =>
    warehouses(world).find(({ ID }) => ID === id),
  )
  if (!from || !to) throw new Refusal(-1, '请选择调拨库房')
  if (!isOwn(from.StoreID, context)) throw new Refusal(-1, '其他组织的库存须申请调拨')
  if (route.out === route.in) throw new Refusal(-1, '调拨库房不能相同')
  const movements = movementsOf(context, itemKind, moved, (line) => {
    const lines = stockWhere(world, { ItemID: line.ItemID, WarehouseID: route.out })
    return taken(line, lines, head.DeductionModel)
  })
  const bill = {
    kind: '调拨',
    ItemSource: itemKind.ItemSource,
    head,
    staff: head.Transfer,
    route,
  } as const
  return bookBill(context, bill, movements, (shares, cause) =>
    moveStock(world, shares, route.in, cause),
  )
}

/** Picks stock for use without a plan. Every line must name its batches. */
export function pickFreely(
  context: MemberContext,
  itemKind: ItemKind<unknown>,
  lines: (Line & { picked: Omit<Picked, 'PickingerID'> })[],
) {
  const movements = allocateUsableStock(context, itemKind, lines, 'Config')
  return pick(
    context,
    movements.map((movement, index) => {
      const { PickingTime, Pickinger } = lines[index].picked
      const { ItemSource } = itemKind
      return { ...movement, ItemSource, PickingType: '自由领料', PickingTime, Pickinger }
    }),
  )
}
