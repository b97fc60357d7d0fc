import { totalOf } from '@/features/bill/lines'
import type { EditedItem } from '@/records/audit'
import type { Signal } from '@/records/events'
import { address, events, tell, usePage } from '@/screen'
import { useForm } from '@/utils/form'
import { Post } from '@/utils/request'

/** What every audited line has; its count goes by a name of its own. */
export interface AuditedItem {
  ID: number
  Name: string
  ProductPackageName: string
  Type: string
  Brand: string
  Price: number
  PackageUnit: string
  Remark: string
}

/** A line as it was recorded, and what the auditor makes of it. */
export interface AuditedLine<Item = AuditedItem> {
  item: Item
  recorded: number
  Count: number
  Price: number
}

interface BillAudit<Info, Item> {
  countOf: (item: Item) => number
  /** Reads what else the auditor has to know before he can decide. */
  prepare?: (bill: Info) => Promise<unknown>
  /** Whether the bill, with what the auditor makes of it, can pass. It tells him why not. */
  mayPass?: (total: number) => boolean | Promise<boolean>
  /** Sent after the decision. */
  event: Signal
  /** Shows a bill by its `BillNo`, and how its audit stands. */
  detailsPage: string
}

/** What the bill comes to as the auditor wants it. */
export const totalOfAudit = (lines: Pick<AuditedLine, 'Count' | 'Price'>[]) =>
  totalOf(lines.map(({ Count, Price }) => ({ count: Count, price: Price })))

const isChanged = ({ item, recorded, Count, Price }: AuditedLine) =>
  Count !== recorded || Price !== item.Price

/** One step of a bill's audit, named by the page's `AuditId`. Nothing can be decided before the bill is there. */
export function useBillAudit<Info extends { BillNo: string }, Item extends AuditedItem>({
  countOf,
  prepare,
  mayPass = () => true,
  event,
  detailsPage,
}: BillAudit<Info, Item>) {
  const page = usePage<{ AuditId: string; PageName: string }>()
  const { AuditId = '', PageName } = page.params
  page.setTitle(PageName)

  const initial = {
    bill: undefined as Info | undefined,
    lines: [] as AuditedLine<Item>[],
    AuditStatus: 2 as 2 | -1,
    AuditResult: '',
  }

  async function load() {
    const { BillHistory } = await Post('/api/bill/StoreBillAuditInfo', { Id: AuditId })
    const { BillInfo, BillItems }: { BillInfo: Info; BillItems: Item[] } = JSON.parse(BillHistory)
    await prepare?.(BillInfo)
    const lines = BillItems.map((item) => {
      const [recorded, Price] = [countOf(item), item.Price].map(Number)
      return { item: { ...item, Price }, recorded, Count: recorded, Price }
    })
    return { bill: BillInfo, lines }
  }

  async function leave() {
    await tell({ tone: 'bad', message: '参数错误' })
    page.close()
  }
  if (!AuditId) page.onLoad(leave)

  return useForm(initial, {
    load: !!AuditId && load,
    confirm: ({ AuditStatus, lines }) => AuditStatus !== 2 || mayPass(totalOfAudit(lines)),
    hasWork: ({ lines, AuditResult }) => lines.some(isChanged) || AuditResult !== '',
    about: ({ bill }) => `${bill?.BillNo} 审核`,
    save({ lines, AuditStatus, AuditResult }) {
      const edits = AuditStatus === 2 && lines.some(isChanged)
      return Post('/api/bill/SubmitStoreBillAuditInfo', {
        AuditId,
        AuditStatus,
        AuditResult: AuditResult || undefined,
        EditItems: edits
          ? lines.map(({ item: { ID }, Price, Count }): EditedItem => ({ ID, Price, Count }))
          : undefined,
      })
    },
    saved() {
      events.emit(event)
      return tell({ tone: 'good', message: '审核完成' })
    },
    listPage: ({ bill }) => address(detailsPage, { BillNo: bill?.BillNo }),
    closeAfter: 0,
  })
}
