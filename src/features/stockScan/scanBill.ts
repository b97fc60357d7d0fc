import { shallowRef } from 'vue'
import { codesInMemory, useMixedCodes } from '@/features/mixedScan/codes'
import { tellRefusal } from '@/features/scanning/checkedSubmission'
import type { Signal } from '@/records/events'
import { address, events, masked, replacePage, toast, usePage } from '@/screen'
import { useForm } from '@/utils/form'
import { ShowToast } from '@/utils/QLib/feedback'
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
  /** Asks the servers what lies under the codes, the newest of which comes first. */
  check: (codes: ScannedRow[]) => Promise<Result>
  show: (result: Result) => CheckedWarehouse[]
  /** Books what the check has found. */
  save: (result: Result, fields: Fields) => Promise<unknown>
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
  let BillNo: string | undefined

  const form = useForm(bill.fields, {
    hasWork: () => codes.count.value > 0,
    async save(fields) {
      const reply = await bill.save(result.value as Result, fields as Fields)
      BillNo = (reply as { BillNo?: string } | null)?.BillNo
    },
    async saved() {
      events.emit(bill.event)
      toast(bill.saved)
      if (BillNo && bill.billPage) await replacePage(address(bill.billPage, { BillNo }))
      else page.close()
    },
    listPage: bill.listPage,
  })

  async function SubmitCheck() {
    try {
      result.value = await masked('核验中...', () => bill.check(kept.latest()))
      form.isOpen.value = true
    } catch (failure) {
      await tellRefusal(failure, {
        find: async (code) => kept.find(code),
        async remove(code) {
          await codes.remove(code)
          ShowToast('删除成功,请重新提交', 'tts')
        },
      })
    }
  }

  return { ...bill, fields: form.fields, form, kept, codes, result, SubmitCheck }
}
