import { computed } from 'vue'
import type { Signal } from '@/records/events'
import type { DeductionModel } from '@/records/stock'
import { agrees, choose, events, toast } from '@/screen'
import { quantitiesText } from '@/utils/amounts/quantity'
import { useForm } from '@/utils/forms/form'
import { formatDate } from '@/utils/QLib/dates'
import type { BatchChoice, Share } from './allocation'
import { changesBatches, lineWithoutBatches, type StockListKind, textsOf } from './counted'
import { type CountedLine, movementOf, recordLineOf, stockTaken, validShares } from './stockLines'

interface BillHead {
  BillTime: string
  DeductionModel: DeductionModel
  Remark?: string
  /** Empty for the user who is signed in. */
  StaffName: string
  StaffID: number | ''
}

/** A line as it is sent, in smallest units. */
interface SentLine<Row> {
  row: Row
  units: number
  /** The recorded stock. */
  stock: number
  Remark: string
  shares?: Share[]
}

/** Defines a kind of bill that moves counted stock. */
interface StockBill<Row> extends StockListKind<Row> {
  /** Asks who chooses the batches to take from or add to, and how. If absent, the user does. */
  askDeduction?: (taken: number[]) => Promise<DeductionModel | undefined>
  save: (head: BillHead, lines: SentLine<Row>[]) => Promise<unknown>
  event: Signal
  listPage: string
}

const deductionChoices: Record<string, DeductionModel> = {
  自动按照采购日期从旧到新依次出库: 'CreateTime',
  自动按照保质到期从旧到新依次出库: 'ExpireTime',
  手动从采购项目列表中选择如何出库: 'Config',
}

/** Asks who chooses the batches, and how. */
export async function askDeduction(title: string, message: string, choices = deductionChoices) {
  const chosen = await choose({ title, message, buttons: [...Object.keys(choices), '再看看'] })
  return chosen === undefined ? undefined : choices[chosen]
}

/** Whether the user chooses the batches of these lines. They may decide otherwise until they have chosen some. */
export const choosesBatches = (
  model: DeductionModel | '',
  lines: { batchChoice?: BatchChoice }[],
) => model === 'Config' && (!lines.length || lines.some(({ batchChoice }) => batchChoice))

/** Holds a stock bill that is being filled in, and submits it. */
export function useStockBill<Row>(bill: StockBill<Row>) {
  const { purpose } = bill
  const texts = textsOf(bill)

  const initial = (): BillHead & { lines: CountedLine<Row>[] } => ({
    BillTime: formatDate(new Date(), 'YYYY-MM-DD HH:mm'),
    DeductionModel: bill.askDeduction ? 'CreateTime' : 'Config',
    StaffName: '',
    StaffID: '',
    lines: [],
  })
  const form = useForm(initial, {
    checks(fields) {
      const open = lineWithoutBatches(bill, fields.lines)
      return [
        [fields.lines.length, texts.none],
        [
          !isSettled(fields) || !open,
          open ? texts.missingBatches(open.ware, movementOf(purpose, open)) : '',
          open && fields.lines.indexOf(open),
        ],
      ]
    },
    confirm: settleBatches,
    about: ({ lines }) =>
      `${purpose} ${quantitiesText(lines.map(({ ware, count }) => ({ ...ware, count })))}`,
    lines: { lines: recordLineOf },
    saving: '请求中...',
    save({ lines, ...head }) {
      const counted = lines.map((line) => ({
        row: line.ware.row,
        stock: line.ware.stock,
        units: line.count ?? 0,
        Remark: line.Remark,
        shares: validShares(purpose, line),
      }))
      return bill.save(head, counted)
    },
    onSaved() {
      events.emit(bill.event)
      toast.good(texts.saved)
    },
    listPage: bill.listPage,
  })
  const { fields } = form

  const isSettled = ({ DeductionModel, lines }: ReturnType<typeof initial>) =>
    !bill.askDeduction ||
    // Batches for gains are always chosen by the user, so don't ask again who does.
    (DeductionModel === 'Config' && lines.every((line) => stockTaken(purpose, line) <= 0)) ||
    choosesBatches(
      DeductionModel,
      lines.filter((line) => changesBatches(bill, line, true)),
    )

  /** Decides who chooses the batches. Returns false if the user has to go on with the bill. */
  async function settleBatches(head: ReturnType<typeof initial>) {
    const moved = head.lines.filter((line) => changesBatches(bill, line))
    if (!moved.length) head.DeductionModel = 'CreateTime'
    if (!moved.length || isSettled(head)) return true
    const model = await bill.askDeduction?.(moved.map((line) => stockTaken(purpose, line)))
    if (!model) return false
    head.DeductionModel = model
    if (model === 'Config') toast(texts.byHand)
    return model !== 'Config'
  }

  /** Removes all lines when the warehouse changes. Returns false if the user declines. */
  async function askToClearLines() {
    const message = '更换库房将清空已添加的项目，确定更换？'
    if (fields.value.lines.length && !(await agrees({ message, danger: 'confirm' }))) return false
    const { lines, DeductionModel } = initial()
    Object.assign(fields.value, { lines, DeductionModel })
    return true
  }

  /** The user chooses the batches of every line. */
  const isByHand = computed(() => fields.value.DeductionModel === 'Config')

  return { kind: bill, texts, form, isByHand, askToClearLines }
}
