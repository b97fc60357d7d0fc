import { type Ref, ref, type Slot, shallowRef } from 'vue'
import { type PageScan, type ScannedCodes, usePageScan } from '@/features/scanning/pageScan'
import { isPallet } from '@/features/scanning/pallets'
import type { Signal } from '@/records/events'
import { address, agrees, events, replacePage, showView, tell, toast, usePage } from '@/screen'
import { gatherUploads, useUploads } from '@/utils/files/uploads'
import { tellChange } from '@/utils/forms/changeNotice'
import { formatDate } from '@/utils/QLib/dates'
import { refuseScan } from '@/utils/QLib/feedback'
import { waitForAnswer } from '@/utils/servers/request'
import { tellFailure } from '@/utils/TaskManager/refusedGoods'
import type { CheckedWarehouse } from './CheckedStock.vue'
import ConfirmBill from './ConfirmBill.vue'

export interface ScannedRow {
  Code: string
  Stack?: string
}

/** A bill as it was sent. */
export interface SentBill<Fields, Result> extends ScannedCodes {
  /** Codes that stood for their whole pallets. */
  Pallets?: string[]
  found: Result
  fields: Fields
}

/** Defines a kind of bill whose stock is scanned. */
interface ScanBill<Fields, Result>
  extends Pick<PageScan<SentBill<Fields, Result>, ScannedRow>, 'key' | 'replacesLast'> {
  /** Initial values of the bill's other fields. */
  fields: () => Fields
  /** Returns what must be filled in before the check, or false. */
  missing?: (fields: Fields) => string | false
  /** Asks the servers what belongs to the codes, which are sorted newest first. */
  check: (codes: ScannedRow[]) => Promise<Result>
  show: (result: Result) => CheckedWarehouse[]
  /** Returns why the result of the check can't be booked, or false. */
  refuse?: (result: Result, fields: Fields) => string | false
  /** Returns what a count would write off, to ask the user first. */
  writeOffs?: (result: Result) => string[]
  /** Books the result of the check. */
  save: (result: Result, fields: Fields) => Promise<unknown>
  /** Finds out whether an unanswered bill was booked, if the servers can tell. */
  trace?: PageScan<SentBill<Fields, Result>>['trace']
  successText: string
  event: Signal
  listPage: string
  /** The page that shows the new bill by its number. */
  billPage?: string
}

/** Holds a bill whose stock is being scanned, and submits it. */
export function useScanBill<Fields extends object, Result>(bill: ScanBill<Fields, Result>) {
  const page = usePage()
  const fields = ref(bill.fields()) as Ref<Fields>
  const uploads = useUploads()
  gatherUploads(uploads)
  let BillNo: string | undefined

  /** Asks before a count writes off stock that wasn't scanned, as it may still be there. */
  async function confirmWriteOff(found: Result) {
    const writeOffs = bill.writeOffs?.(found) ?? []
    if (!writeOffs.length) return true
    const since = formatDate((await codes.firstScanTime()) ?? '', 'M月D日HH:mm')
    return agrees({
      title: '库存盘亏提醒',
      message: [
        `以下${writeOffs.length}项库存没有全部扫到，提交后差额将从库存中扣除。扫码始于${since}，此后入库的也算在差额中，请先补扫`,
        ...writeOffs,
      ].join('\n'),
      confirmText: '确认盘亏',
      cancelText: '继续核对',
      danger: 'confirm',
    })
  }

  /** Whether the user has read the current stock, which a count will overwrite. Otherwise shows it. */
  async function isStockCurrent(found: Ref<Result>, check: () => Promise<Result>) {
    if (!bill.replacesLast) return true
    const shown = () => JSON.stringify(bill.show(found.value))
    const before = shown()
    try {
      found.value = await waitForAnswer('核验中...', check)
    } catch (failure) {
      await tellFailure(failure)
      return false
    }
    if (shown() === before) return true
    await tellChange('库存刚刚有变动')
    return false
  }

  const codes = usePageScan<ScannedRow, SentBill<Fields, Result>>({
    head: fields,
    resetHead() {
      fields.value = bill.fields()
    },
    key: bill.key,
    replacesLast: bill.replacesLast,
    remainderOf: (row, { Pallets }) =>
      !Pallets || Pallets.includes(row.Code) === isPallet(row) ? undefined : row,
    post: ({ found, fields }) => bill.save(found, fields),
    trace: async (...sent) => bill.trace?.(...sent) ?? 'untraceable',
    listPage: bill.listPage,
    booked(reply) {
      BillNo = (reply as { BillNo?: string } | null)?.BillNo
      events.emit(bill.event)
    },
  })

  /** `extraFields` are fields to fill in once the stock is known. */
  async function SubmitCheck(extraFields?: Slot) {
    const isDone = await codes.submit(async (bookBill) => {
      const missing = bill.missing?.(fields.value)
      if (missing) return refuseScan(missing)
      const checked = codes.shown.value
      const check = () => bill.check(checked)
      const found = shallowRef(await waitForAnswer('核验中...', check)) as Ref<Result>

      async function book() {
        if (!(await uploads.succeed())) return false
        const message = bill.refuse?.(found.value, fields.value)
        if (message) {
          await tell({ title: '无法提交', tone: 'bad', message })
          return false
        }
        if (!(await confirmWriteOff(found.value)) || !(await isStockCurrent(found, check)))
          return false
        return bookBill({
          Codes: checked.map(({ Code }) => Code),
          Pallets: checked.filter(isPallet).map(({ Code }) => Code),
          found: found.value,
          fields: fields.value,
        })
      }
      await showView(ConfirmBill, {
        stock: () => bill.show(found.value),
        extraFields,
        uploads,
        book,
      })
    })
    if (!isDone) return
    toast.good(bill.successText)
    if (BillNo && bill.billPage) await replacePage(address(bill.billPage, { BillNo }))
    else page.close()
  }

  return { ...bill, fields, codes, SubmitCheck }
}
