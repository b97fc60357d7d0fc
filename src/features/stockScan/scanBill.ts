import { shallowRef, watch } from 'vue'
import { type PageScan, type ScannedCodes, usePageScan } from '@/features/scanning/pageScan'
import { isPallet } from '@/features/scanning/pallets'
import type { Signal } from '@/records/events'
import { address, agrees, events, masked, replacePage, tell, toast, usePage } from '@/screen'
import { usePopupForm } from '@/utils/popupForm'
import { formatDate } from '@/utils/QLib/dates'
import { refuseScan } from '@/utils/QLib/feedback'
import { checking, ServerFailure } from '@/utils/request'
import type { Book } from '@/utils/TaskManager/submitGoods'
import type { CheckedWarehouse } from './CheckedStock.vue'

export interface ScannedRow {
  Code: string
  Stack?: string
}

/** A bill as it was sent. */
export interface SentBill<Fields, Result> extends ScannedCodes {
  /** Those codes that stood for their whole pallets. */
  Pallets?: string[]
  found: Result
  fields: Fields
}

/** What makes a bill of scanned stock different from the others. */
interface ScanBill<Fields, Result>
  extends Pick<PageScan<SentBill<Fields, Result>, ScannedRow>, 'key' | 'replacesLast'> {
  /** What else the bill says. */
  fields: Fields
  /** What is missing before the check, if anything. */
  missing?: (fields: Fields) => string | false
  /** Asks the servers what lies under the codes, the newest of which comes first. */
  check: (codes: ScannedRow[]) => Promise<Result>
  show: (result: Result) => CheckedWarehouse[]
  /** Why what was found can't be booked. */
  refuse?: (result: Result, fields: Fields) => string | false
  /** What a count writes off, for the question before it does. */
  losses?: (result: Result) => string[]
  /** Books what the check has found. */
  save: (result: Result, fields: Fields) => Promise<unknown>
  /** Says what shows that a bill without an answer was booked, where the servers can tell. */
  trace?: PageScan<SentBill<Fields, Result>>['trace']
  saved: string
  event: Signal
  listPage: string
  /** Shows a new bill by its number. */
  billPage?: string
}

/** A bill of scanned stock. */
export function useScanBill<Fields extends object, Result>(bill: ScanBill<Fields, Result>) {
  const page = usePage()
  /** Of the last check. */
  const result = shallowRef<Result>()
  let checked: ScannedRow[] = []
  let book: Book
  let BillNo: string | undefined

  const form = usePopupForm(bill.fields, {
    // The codes are, of which the scan takes care.
    hasWork: () => false,
    async confirm(fields) {
      const message = bill.refuse?.(result.value as Result, fields as Fields)
      if (message) await tell({ title: '无法提交', tone: 'bad', message })
      else if ((await mayWriteOff()) && (await isStillSo()) && (await book()))
        form.isOpen.value = false
      return false
    },
    // What was confirmed is booked by then.
    save: async () => {},
  })

  /** What nobody has scanned may lie there all the same. */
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
   * A count takes the place of what the books say. Where that has changed while the user was reading, he
   * sees it first. What can't be checked now is refused, or found out, as it is booked.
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
