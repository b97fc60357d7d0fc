import { shallowRef, watch } from 'vue'
import { type PageScan, type ScannedCodes, usePageScan } from '@/features/scanning/pageScan'
import { isPallet } from '@/features/scanning/pallets'
import type { Signal } from '@/records/events'
import { address, agrees, events, masked, replacePage, tell, toast, usePage } from '@/screen'
import { usePopupForm } from '@/utils/forms/popupForm'
import { formatDate } from '@/utils/QLib/dates'
import { refuseScan } from '@/utils/QLib/feedback'
import { checking, ServerFailure } from '@/utils/servers/request'
import type { Book } from '@/utils/TaskManager/submitGoods'
import type { CheckedWarehouse } from './CheckedStock.vue'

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
  losses?: (result: Result) => string[]
  /** Books the result of the check. */
  save: (result: Result, fields: Fields) => Promise<unknown>
  /** Finds out whether an unanswered bill was booked, if the servers can tell. */
  trace?: PageScan<SentBill<Fields, Result>>['trace']
  saved: string
  event: Signal
  listPage: string
  /** The page that shows the new bill by its number. */
  billPage?: string
}

/** Holds a bill whose stock is being scanned, and submits it. */
export function useScanBill<Fields extends object, Result>(bill: ScanBill<Fields, Result>) {
  const page = usePage()
  /** Result of the last check. */
  const result = shallowRef<Result>()
  let checked: ScannedRow[] = []
  let book: Book
  let BillNo: string | undefined

  const form = usePopupForm(bill.fields, {
    // The codes are the work, and the scan takes care of them.
    hasWork: () => false,
    async confirm(fields) {
      const message = bill.refuse?.(result.value as Result, fields as Fields)
      if (message) await tell({ title: '无法提交', tone: 'bad', message })
      else if ((await mayWriteOff()) && (await isStillSo()) && (await book()))
        form.isOpen.value = false
      return false
    },
    // `confirm` has already booked the bill.
    save: async () => {},
  })

  /** Asks before a count writes off stock that wasn't scanned, as it may still be there. */
  async function mayWriteOff() {
    const losses = bill.losses?.(result.value as Result) ?? []
    if (!losses.length) return true
    const since = formatDate((await codes.since()) ?? '', 'M月D日HH:mm')
    return agrees({
      title: '库存盘亏提醒',
      message: [
        `以下${losses.length}项库存没有全部扫到，提交后差额将从库存中扣除。扫码始于${since}，此后入库的也算在差额中，请先补扫`,
        ...losses,
      ].join('\n'),
      confirmText: '确认盘亏',
      cancelText: '继续核对',
      danger: 'confirm',
    })
  }

  /**
   * Whether the user has read the current stock, which a count will overwrite. Otherwise shows it for another
   * decision. If it can't be checked now, goes on, as booking the count reveals such problems.
   */
  async function isStillSo() {
    if (!bill.replacesLast) return true
    const textOf = (found: Result) => JSON.stringify(bill.show(found))
    const before = textOf(result.value as Result)
    try {
      result.value = await masked('核验中...', () => bill.check(checked))
    } catch (failure) {
      if (!(failure instanceof ServerFailure)) throw failure
    }
    const isSame = textOf(result.value as Result) === before
    if (!isSame) toast.bad('库存刚刚有变动，请重新核对')
    return isSame
  }

  const codes = usePageScan<ScannedRow, SentBill<Fields, Result>>({
    head: form.fields,
    key: bill.key,
    replacesLast: bill.replacesLast,
    rest: (row, { Pallets }) =>
      !Pallets || Pallets.includes(row.Code) === isPallet(row) ? undefined : row,
    post: ({ found, fields }) => bill.save(found, fields),
    trace: async (sent) => bill.trace?.(sent),
    listPage: bill.listPage,
    booked(reply) {
      BillNo = (reply as { BillNo?: string } | null)?.BillNo
      events.emit(bill.event)
    },
  })

  async function SubmitCheck() {
    const isDone = await codes.submit(async (bookBill) => {
      const fields = form.fields.value as Fields
      const missing = bill.missing?.(fields)
      if (missing) return refuseScan(missing)
      checked = codes.shown.value
      result.value = await checking('核验中...', () => bill.check(checked))
      book = () =>
        bookBill({
          Codes: checked.map(({ Code }) => Code),
          Pallets: checked.filter(isPallet).map(({ Code }) => Code),
          found: result.value as Result,
          fields,
        })
      form.isOpen.value = true
      await new Promise((resolve) => watch(form.isOpen, resolve, { once: true }))
    })
    if (!isDone) return
    toast.good(bill.saved)
    if (BillNo && bill.billPage) await replacePage(address(bill.billPage, { BillNo }))
    else page.close()
  }

  return { ...bill, fields: form.fields, form, codes, result, SubmitCheck }
}
