import { shallowRef } from 'vue'
import { codesInMemory, useMixedCodes } from '@/features/mixedScan/codes'
import type { Signal } from '@/records/events'
import { address, events, masked, replacePage, tell, toast, usePage } from '@/screen'
import { useForm } from '@/utils/form'
import { refuseScan, ShowToast } from '@/utils/QLib/feedback'
import { tellRefusal } from '@/utils/TaskManager/refusals'
import type { CheckedWarehouse } from './CheckedStock.vue'

export interface ScannedRow {
  Code: string
  Stack?: string
}

/** What makes a bill of scanned stock different from the others. */
export interface ScanBill<Fields, Result> {
  /** What else the bill says. */
  fields: Fields
  /** Codes with the same key are the same. */
  key?: (code: string) => string
  /** What is missing before the check, if anything. */
  missing?: (fields: Fields) => string | false
  /** Asks the servers what lies under the codes, the newest of which comes first. */
  check: (codes: ScannedRow[]) => Promise<Result>
  show: (result: Result) => CheckedWarehouse[]
  /** Why what was found can't be booked. */
  refuse?: (result: Result, fields: Fields) => string | false
  /** Books what the check has found. */
  save: (result: Result, fields: Fields) => Promise<unknown>
  /** Whether a further bill must name again what the last one has named, as a count of stock must. */
  replacesLast?: boolean
  saved: string
  event: Signal
  listPage: string
  /** Shows a new bill by its number. */
  billPage?: string
}

/** A bill of scanned stock, which is kept only for as long as its page is open. */
export function useScanBill<Fields extends object, Result>(bill: ScanBill<Fields, Result>) {
  const page = usePage()
  const kept = codesInMemory<ScannedRow>(bill.key)
  const codes = useMixedCodes(kept, Number.POSITIVE_INFINITY)
  /** Of the last check. */
  const result = shallowRef<Result>()
  /** The codes of the last attempt. */
  let sent = new Set<string>()
  let BillNo: string | undefined

  const form = useForm(bill.fields, {
    hasWork: () => codes.count.value > 0,
    keepRest() {
      const hasRest = kept.latest().some(({ Code }) => !sent.has(Code))
      if (!bill.replacesLast) sent.forEach(kept.remove)
      codes.load()
      return hasRest
    },
    async confirm(fields) {
      const message = bill.refuse?.(result.value as Result, fields as Fields)
      if (message) await tell({ title: '无法提交', tone: 'bad', message })
      return !message
    },
    async save(fields) {
      sent = new Set(kept.latest().map(({ Code }) => Code))
      const reply = await bill.save(result.value as Result, fields as Fields)
      BillNo = (reply as { BillNo?: string } | null)?.BillNo
    },
    async saved() {
      events.emit(bill.event)
      toast.good(bill.saved)
      if (BillNo && bill.billPage) await replacePage(address(bill.billPage, { BillNo }))
      else page.close()
    },
    listPage: bill.listPage,
  })

  async function SubmitCheck() {
    const missing = bill.missing?.(form.fields.value as Fields)
    if (missing) return refuseScan(missing)
    try {
      result.value = await masked('核验中...', () => bill.check(kept.latest()))
      form.isOpen.value = true
    } catch (failure) {
      await tellRefusal(failure, {
        find: async (code) => kept.find(code),
        async remove(code) {
          await codes.remove(code)
          ShowToast.good('删除成功,请重新提交', 'tts')
        },
      })
    }
  }

  return { ...bill, fields: form.fields, form, kept, codes, result, SubmitCheck }
}
