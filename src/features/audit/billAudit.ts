import type { Fact } from '@/components/Facts.vue'
import { totalOf } from '@/features/bill/lines'
import type { AuditedBillType, EditedItem } from '@/records/audit'
import type { Signal } from '@/records/events'
import { isSameId } from '@/records/ids'
import type { StoredPackage } from '@/records/productStock'
import { address, events, tell, usePage } from '@/screen'
import { useForm } from '@/utils/form'
import { Post } from '@/utils/request'
import { goodsSaid, isAsRead } from './asRead'

/** What every audited line has; its count goes by a name of its own. */
export interface AuditedItem
  extends Pick<StoredPackage, 'Name' | 'ProductPackageName' | 'Type' | 'Brand' | 'PackageUnit'> {
  ID: number
  Price: number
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
  type: AuditedBillType
  /** What its head says, and what it comes to. */
  about: (bill: Info, total: number) => Record<string, Fact>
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

/** What an auditor reads of a line; what he makes of it himself is his. */
const saidOfLine = ({ item, recorded }: AuditedLine) =>
  goodsSaid(item, recorded, item.Price, { 备注信息: item.Remark })

/** Lines that still say the same keep what the auditor has made of them. */
const withEdits = <Line extends AuditedLine>(now: Line[], before: Line[]) =>
  now.map((line) => {
    const { item, recorded } = line
    const same = before.find(
      (other) =>
        isSameId(other.item.ID, item.ID) &&
        other.recorded === recorded &&
        other.item.Price === item.Price,
    )
    return same ? { ...line, Count: same.Count, Price: same.Price } : line
  })

const isChanged = ({ item, recorded, Count, Price }: AuditedLine) =>
  Count !== recorded || Price !== item.Price

/**
 * One step of a bill's audit, named by the page's `AuditId`. Nothing can be decided before the bill is there.
 * The bill as it was recorded for the step doesn't tell its own number: the page that opens this one does.
 */
export function useBillAudit<Info, Item extends AuditedItem>({
  type,
  about,
  countOf,
  prepare,
  mayPass = () => true,
  event,
  detailsPage,
}: BillAudit<Info, Item>) {
  const page = usePage<{ AuditId: string; BillNo: string; PageName: string }>()
  const { BillNo = '', PageName } = page.params
  let AuditId: number | string = page.params.AuditId ?? ''
  page.setTitle(PageName)

  const initial = {
    bill: undefined as Info | undefined,
    lines: [] as AuditedLine<Item>[],
    AuditStatus: 2 as 2 | -1,
    AuditResult: '',
  }

  type Fields = typeof initial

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

  const known = ({ bill, lines }: Pick<Fields, 'bill' | 'lines'>) => {
    const recorded = lines.map(({ item, recorded: Count }) => ({ Count, Price: item.Price }))
    return {
      about: bill ? about(bill, totalOfAudit(recorded)) : {},
      said: lines.map(saidOfLine),
    }
  }

  /** The audit of a bill that was changed may have begun anew, with other steps. */
  async function readAgain() {
    const steps = await Post('/api/bill/StoreBillAuditRecords', { BillNo, BillType: type })
    const isOpen = steps.some((step) => isSameId(step.AuditId, AuditId))
    const next = steps.find(({ IsAudit, IsWaitAudit }) => !IsAudit && IsWaitAudit)
    if (!isOpen && next) AuditId = next.AuditId
    const now = await load()
    return { ...now, ...known(now) }
  }

  async function leave() {
    await tell({ tone: 'bad', message: '参数错误' })
    page.close()
  }
  if (!AuditId) page.onLoad(leave)

  const form = useForm(initial, {
    load: !!AuditId && load,
    async confirm({ bill, lines, AuditStatus }) {
      const isKnown = await isAsRead(known({ bill, lines }), readAgain, (now) => {
        form.refresh({ bill: now.bill, lines: now.lines })
        form.fields.value.lines = withEdits(now.lines, lines)
      })
      return isKnown && (AuditStatus !== 2 || mayPass(totalOfAudit(lines)))
    },
    hasWork: ({ lines, AuditResult }) => lines.some(isChanged) || AuditResult !== '',
    about: () => `${BillNo} 审核`,
    isDecision: true,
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
    listPage: () => address(detailsPage, { BillNo }),
    closeAfter: 0,
  })
  return { ...form, about }
}
