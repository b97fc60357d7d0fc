import { computed, type Ref, ref } from 'vue'
import { type ScannedCodes, usePageScan } from '@/features/scanning/pageScan'
import type { Taking } from '@/features/scanning/refusals'
import type { PackCode } from '@/records/activation'
import { askTextOrScan, deliverScan, events, usePage } from '@/screen'
import { refuseScan, ShowToast } from '@/utils/QLib/feedback'
import { soldTo } from '@/utils/TaskManager/evidence'
import { codesOf, levelOf, type PackLevel } from './packs'

export interface ScannedPack extends PackCode {
  /** The product of the order for which it was scanned; empty without an order. */
  ProductID: string
}

/** Each product has a "B12" of its own. */
export const keyOf = ({ ProductID, Code }: ScannedPack) => `${ProductID} ${Code}`

/** What the servers have found under scanned codes, and are to sell. */
interface Sale<Request> {
  packs: ScannedPack[]
  Saler: string
  /** As the servers have named them. */
  bags: unknown[]
  request: Request
}

interface SentSale<Request> extends ScannedCodes, Omit<Sale<Request>, 'packs'> {}

/** What must be told before a sale, with what is said when it isn't, and where it is told. */
export type Check = [holds: unknown, otherwise: string, lead?: () => unknown]

/** Packs of bags that enter stock and are sold in one step. */
export function usePackScan<Request>({
  head,
  post,
  hint,
  refusedOf = async (same) => same,
}: {
  /** What the page says besides the codes. */
  head: Ref<object>
  post: (request: Request) => Promise<unknown>
  /** What to mind when a code is typed. */
  hint: string
  /** Which packs are meant by a refused code that several products have. */
  refusedOf?: (same: ScannedPack[], code: string) => Promise<ScannedPack[]>
}) {
  const page = usePage()
  /** Of the next code. */
  const level = ref<PackLevel>(1)

  const codes = usePageScan<{ Code: string; pack: ScannedPack }, SentSale<Request>>({
    head,
    post: ({ request }) => post(request),
    trace: async ({ Saler, bags }) => {
      const found = codesOf(bags)
      return found.length > 0 ? soldTo(Saler, found) : undefined
    },
    listPage: '/pages/Sale/SaleBills',
    notice: { title: '提交成功', message: '数据提交成功，可在销售出库单中查看最新数据' },
    booked() {
      events.emit('ReloadDemandBill')
      events.emit('ReloadSaleBill')
      events.emit('ReloadSettlements')
    },
  })
  /** The newest first. */
  const packs = computed(() => codes.shown.value.map(({ pack }) => pack))

  /** Servers may name a short code with the number of its product: "1003_B12". */
  const named = (code: string) =>
    packs.value.filter(({ Code }) => Code === code || Code === code.replace(/^\d+_/, ''))

  const remove = (pack: ScannedPack) => codes.remove(keyOf(pack))

  async function InputCode() {
    const buttons = ['确认并继续录入', '确认', '取消']
    const placeholder = '在此录入包装袋码或小包追溯码'
    const answer = await askTextOrScan({ title: '手动录入', message: hint, placeholder, buttons })
    if (!answer) return
    if ('scanned' in answer) return void deliverScan(answer.scanned)
    const { button, text } = answer
    if (buttons[button] === '取消') return
    if (!text) return ShowToast.bad('请输入有效的追溯码', 'tts')
    level.value = levelOf(text)
    await deliverScan(text)
    if (button === 0) await InputCode()
  }

  return {
    level,
    packs,
    remove,
    clear: codes.clear,
    InputCode,

    /** On a handheld it only says what the next codes stand on. */
    StartScan(next: PackLevel) {
      level.value = next
      events.emit('StartScan', {})
    },

    take(Code: string, ProductID = ''): Taking {
      const pack = { Code, CodeLevel: level.value, ProductID }
      return codes.take({ Code: keyOf(pack), pack })
    },

    /** Closes the page once all that was scanned is sold. */
    async submit(
      checks: () => Check[],
      prepare: (sell: (sale: Sale<Request>) => Promise<boolean>) => Promise<unknown>,
    ) {
      const isDone = await codes.submit(
        async (book) => {
          const missing = checks().find(([holds]) => !holds)
          if (missing) {
            const [, otherwise, lead] = missing
            refuseScan(otherwise)
            return lead?.()
          }
          return prepare(async ({ packs, ...sale }) => {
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
