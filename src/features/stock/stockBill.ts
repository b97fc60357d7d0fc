import { ref } from 'vue'
import type { WantedPage } from '@/components/chooser/choosing'
import type { Fact } from '@/components/Facts.vue'
import type { Signal } from '@/records/events'
import { isSameId } from '@/records/ids'
import type { Page } from '@/records/operations'
import type { DeductionModel } from '@/records/stock'
import { agrees, askCount, choose, events, toast } from '@/screen'
import { action } from '@/utils/action'
import { useForm } from '@/utils/form'
import { readAfterFailure } from '@/utils/freshness'
import { formatDate } from '@/utils/QLib/dates'
import { allocate, type Batch, type Movement, type Share } from './allocation'
import { type BillTexts, billTexts } from './billTexts'
import {
  accepts,
  type BillLine,
  type BillWord,
  movementOf,
  takenBy,
  unitsOf,
  validShares,
} from './stockLines'
import type { Ware } from './wares'

interface BillHead {
  BillTime: string
  DeductionModel: DeductionModel
  Remark?: string
  /** Empty for who is signed in. */
  StaffName: string
  StaffID: number | ''
}

/** A line as it is sent, in smallest units. */
interface CountedLine<Row> {
  row: Row
  units: number
  /** What there was to take. */
  stock: number
  Remark: string
  shares?: Share[]
}

/** What makes a bill different from the others that move counted stock. */
export interface StockBill<Row> {
  word: BillWord
  /** Those that differ from what the word gives. */
  texts?: Partial<BillTexts>
  /** Whether enough is known to choose something. */
  mayAdd?: () => boolean
  /** What can be put on the bill. */
  query: (wanted: WantedPage) => Promise<Page<Ware<Row>>>
  /** Why a ware can't, though it is listed. */
  refuse?: (ware: Ware<Row>) => string | false
  /** Completes what was chosen. */
  read?: (ware: Ware<Row>) => Promise<Ware<Row>>
  /** What a line shows of its ware. */
  facts: (ware: Ware<Row>) => Record<string, Fact>
  /** Asks who picks the batches of what leaves or comes in, and how. Without it, it is the user. */
  askDeduction?: (taken: number[]) => Promise<DeductionModel | undefined>
  /** Whether a quantity needs batches. Those that come in are below 0. */
  needsBatches?: (taken: number, ware: Ware<Row>, isByHand: boolean) => boolean
  batches: (ware: Ware<Row>, movement: Movement) => Promise<Batch[]>
  /** Of a transfer: where the wares leave. */
  OutWarehouseName?: () => string
  save: (head: BillHead, lines: CountedLine<Row>[]) => Promise<unknown>
  event: Signal
  listPage: string
}

const waysByPurchase: Record<string, DeductionModel> = {
  自动按照采购日期从旧到新依次出库: 'CreateTime',
  自动按照保质到期从旧到新依次出库: 'ExpireTime',
  手动从采购项目列表中选择如何出库: 'Config',
}

/** Asks who picks the batches, and how. */
export async function askDeduction(title: string, message: string, ways = waysByPurchase) {
  const way = await choose({ title, message, buttons: [...Object.keys(ways), '再看看'] })
  return way === undefined ? undefined : ways[way]
}

/** A bill that is being made, and the one way to send it. */
export function useStockBill<Row>(bill: StockBill<Row>) {
  const { word, needsBatches = () => true } = bill
  const texts = { ...billTexts(word), ...bill.texts }
  /** The user shares every line out over its batches. */
  const isByHand = ref(!bill.askDeduction)

  const isMoved = (line: BillLine<Row>, byHand = false) => {
    const taken = takenBy(word, line)
    return taken !== 0 && needsBatches(taken, line.ware, byHand)
  }

  const initial: BillHead & { lines: BillLine<Row>[] } = {
    BillTime: formatDate(new Date(), 'YYYY-MM-DD HH:mm'),
    DeductionModel: 'CreateTime',
    StaffName: '',
    StaffID: '',
    lines: [],
  }
  const form = useForm(initial, {
    checks({ lines }) {
      const open = lines.find((line) => isMoved(line, true) && !validShares(word, line))
      return [
        [lines.length, texts.none],
        [!isByHand.value || !open, open ? texts.unshared(open.ware, movementOf(word, open)) : ''],
      ]
    },
    confirm: settleBatches,
    saving: '请求中...',
    save({ lines, ...head }) {
      const counted = lines.map((line) => ({
        row: line.ware.row,
        stock: line.ware.stock,
        units: unitsOf(line),
        Remark: line.Remark,
        shares: validShares(word, line),
      }))
      return bill.save(head, counted)
    },
    saved() {
      events.emit(bill.event)
      toast.good(texts.saved)
    },
    hasWork: ({ lines }) => lines.length > 0,
    listPage: bill.listPage,
  })
  const { fields } = form

  /** Somebody else may have moved what the lines tell of. */
  readAfterFailure(() =>
    Promise.all(
      fields.value.lines.map(async (line) => {
        const { ID, name } = line.ware
        const found = await bill.query({ PageNum: 1, PageSize: 50, Keyword: name })
        const now = found.ArrayData.find((ware) => isSameId(ware.ID, ID))
        if (now) line.ware = bill.read ? await bill.read(now) : now
      }),
    ),
  )

  /** False when the user goes on with the bill. */
  async function settleBatches(head: typeof initial) {
    const moved = head.lines.filter((line) => isMoved(line))
    if (isByHand.value) head.DeductionModel = moved.length ? 'Config' : 'CreateTime'
    if (isByHand.value || !moved.length) return true
    const model = await bill.askDeduction?.(moved.map((line) => takenBy(word, line)))
    if (!model) return false
    head.DeductionModel = model
    if (model !== 'Config') return true
    isByHand.value = true
    toast(texts.byHand)
    return false
  }

  const refuse = (ware: Ware<Row>) =>
    fields.value.lines.some((line) => isSameId(line.ware.ID, ware.ID))
      ? texts.listed(ware)
      : bill.refuse?.(ware)

  async function add(ware: Ware<Row>) {
    const count = await askCount({
      title: texts.askCount(ware),
      message: texts.known(ware),
      placeholder: texts.typeCount,
      unit: ware.measure.unit,
      refuse: (typed) => !accepts(word, ware, typed) && '请输入有效的数量数字',
    })
    if (count === undefined) return false
    fields.value.lines.push({ ware, count, Remark: ware.remark ?? '' })
    return true
  }

  function remove(line: BillLine<Row>) {
    const { lines } = fields.value
    lines.splice(lines.indexOf(line), 1)
  }

  /** Drops the lines for other stock, if the user agrees. */
  async function startAnew() {
    const message = '更换库房将清空已添加的项目，确定更换？'
    if (fields.value.lines.length && !(await agrees({ message, danger: 'confirm' }))) return false
    fields.value.lines = []
    isByHand.value = !bill.askDeduction
    return true
  }

  async function share(line: BillLine<Row>) {
    const { ware } = line
    const taken = takenBy(word, line)
    const movement = movementOf(word, line)
    const shares = await allocate({
      name: ware.name,
      movement,
      wanted: Math.abs(taken),
      measure: ware.measure,
      OutWarehouseName: bill.OutWarehouseName?.(),
      preset: validShares(word, line),
      load: () => bill.batches(ware, movement),
    })
    if (shares) line.allotment = { taken, shares }
  }

  const read = bill.read && action('请求中...', bill.read)

  return { ...bill, read, texts, form, isByHand, isMoved, refuse, add, remove, startAnew, share }
}
