import { computed, type Ref, ref, shallowRef } from 'vue'
import { passOnTyped, untakenCode } from '@/features/scanning/actions'
import { type ScannedCodes, usePageScan } from '@/features/scanning/pageScan'
import type { ScanWork } from '@/features/scanning/refusals'
import type { PackCode } from '@/records/activation'
import { askTextOrScan, events, usePage } from '@/screen'
import { allHold, type Check } from '@/utils/forms/checks'
import { useDefaults } from '@/utils/forms/defaults'
import { markRequiredFields } from '@/utils/forms/requiredFields'
import { passOnScan, refuseScan, ShowToast } from '@/utils/QLib/feedback'
import { traceSale } from '@/utils/TaskManager/evidence'
import { codesOf, levelOf, type PackLevel } from './packs'

export interface ScannedPack extends PackCode {
  /** The product of the order for which it was scanned. Empty without an order. */
  ProductID: string
}

/** Includes the product, as each has its own "B12". */
export const keyOf = ({ ProductID, Code }: ScannedPack) => `${ProductID} ${Code}`

/** What the servers have found for scanned codes, and are to sell. */
interface Sale<Request> {
  packs: ScannedPack[]
  Saler: string
  /** As returned by the servers. */
  bags: unknown[]
  request: Request
}

interface SentSale<Request> extends ScannedCodes, Omit<Sale<Request>, 'packs'> {}

/** Scans packs of bags, which are put into stock and sold in one step. */
export function usePackScan<Request>({
  head,
  initial,
  post,
  hint,
  checks,
  refusedOf = async (same) => same,
}: {
  /** The page's other fields. */
  head: Ref<object>
  /** Returns the initial values of `head`. */
  initial: () => object
  post: (request: Request) => Promise<unknown>
  /** Advice for typing a code. */
  hint: string
  /** What must be filled in and scanned before submitting. */
  checks: () => Check[]
  /** Returns which packs a refused code means, if several products have it. */
  refusedOf?: (same: ScannedPack[], code: string) => Promise<ScannedPack[]>
}) {
  const page = usePage()
  /** Pack level of the next code. */
  const level = ref<PackLevel>(1)
  /** The component around the fields. */
  const frame = shallowRef<{ $el: Element }>()
  markRequiredFields(frame, checks)

  const codes = usePageScan<{ Code: string; pack: ScannedPack }, SentSale<Request>>({
    head,
    resetHead: useDefaults(head, initial, (): boolean => codes.count.value > 0),
    post: ({ request }) => post(request),
    trace: async ({ Saler, bags }) => {
      const found = codesOf(bags)
      return found.length > 0 ? traceSale(Saler, found) : 'untraceable'
    },
    listPage: '/pages/Sale/SaleBills',
    notice: { title: '提交成功', message: '数据提交成功，可在销售出库单中查看最新数据' },
    booked() {
      events.emit('ReloadDemandBill')
      events.emit('ReloadSaleBill')
      events.emit('ReloadSettlements')
    },
  })
  /** Newest first. */
  const packs = computed(() => codes.shown.value.map(({ pack }) => pack))

  /** Finds packs by code. Servers may add the product's number to short codes: "1003_B12". */
  const named = (code: string) =>
    packs.value.filter(({ Code }) => Code === code || Code === code.replace(/^\d+_/, ''))

  const remove = (pack: ScannedPack) => codes.remove(keyOf(pack))

  async function InputCode() {
    const buttons = ['确认并继续录入', '确认', '取消']
    const placeholder = '在此录入包装袋码或小包追溯码'
    const start = untakenCode()
    const question = { title: '手动录入', message: hint, placeholder, start, buttons, enter: 0 }
    const answer = await askTextOrScan(question)
    if (!answer) return
    if ('scanned' in answer) return void passOnScan(answer.scanned)
    const { button, text } = answer
    if (buttons[button] === '取消') return
    if (!text) return ShowToast.bad('请输入有效的追溯码', 'tts')
    level.value = levelOf(text)
    await passOnTyped(text)
    if (button === 0) await InputCode()
  }

  return {
    frame,
    level,
    packs,
    remove,
    clear: codes.clear,
    InputCode,

    /** On a handheld, this only sets the level of the next codes. */
    StartScan(next: PackLevel) {
      level.value = next
      events.emit('StartScan', {})
    },

    take(Code: string, ProductID = ''): ScanWork {
      const pack = { Code, CodeLevel: level.value, ProductID }
      return codes.take({ Code: keyOf(pack), pack })
    },

    /** Closes the page once everything that was scanned is sold. */
    async submit(prepare: (sell: (sale: Sale<Request>) => Promise<boolean>) => Promise<unknown>) {
      const isDone = await codes.submit(
        async (book) => {
          if (!(await allHold(checks(), frame.value?.$el, refuseScan))) return
          await prepare(async ({ packs, ...sale }) => {
            if (sale.bags.length > 0) return book({ ...sale, Codes: packs.map(keyOf) })
            refuseScan('没有核验到可售出的小包，无法提交')
            return false
          })
        },
        {
          find: async (code) => (named(code).length > 0 ? {} : undefined),
          remove: async (code) => {
            const same = named(code)
            const refused = same.length > 1 ? await refusedOf(same, code) : same
            for (const pack of refused) await remove(pack)
          },
        },
      )
      if (isDone) page.close()
    },
  }
}
