import type { Fact } from '@/components/Facts.vue'
import { totalOf } from '@/features/bill/lines'
import type { AuditedBillType, EditedItem } from '@/records/audit'
import type { Signal } from '@/records/events'
import { isSameId } from '@/records/ids'
import type { StoredPackage } from '@/records/productStock'
import { address, events, tell, usePage } from '@/screen'
import { useForm } from '@/utils/forms/form'
import { Post } from '@/utils/servers/request'
import { goodsValues, isUnchanged } from './auditedRecord'

/** What all audited lines have. The field with their count differs. */
export interface AuditedItem
  extends Pick<StoredPackage, 'Name' | 'ProductPackageName' | 'Type' | 'Brand' | 'PackageUnit'> {
  ID: number
  Price: number
  Remark: string
}

/** A line with its recorded count, and the count and price that the auditor sets. */
export interface AuditedLine<Item = AuditedItem> {
  item: Item
  recorded: number
  Count: number
  Price: number
}

interface BillAudit<Info, Item> {
  type: AuditedBillType
  /** Returns the facts in the head of a bill, including its `total`. */
  billFacts: (bill: Info, total: number) => Record<string, Fact>
  countOf: (item: Item) => number
  /** Loads what else the auditor needs to know before deciding. */
  prepare?: (bill: Info) => Promise<unknown>
  /** Whether the bill can pass with the auditor's changes. Tells the auditor if it can't. */
  mayPass?: (total: number) => boolean | Promise<boolean>
  /** Emitted after the decision. */
  event: Signal
  /** Shows a bill by its `BillNo`, and the progress of its audit. */
  detailsPage: string
}

/** Returns the bill's total, including the auditor's changes. */
export const totalOfAudit = (lines: Pick<AuditedLine, 'Count' | 'Price'>[]) =>
  totalOf(lines.map(({ Count, Price }) => ({ count: Count, price: Price })))

/** Returns the recorded values of a line, without the auditor's changes. */
const lineValues = ({ item, recorded }: AuditedLine) =>
  goodsValues(item, recorded, item.Price, { 备注信息: item.Remark })

/** Keeps the auditor's changes to lines whose recorded values are still the same. */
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
 * One step of a bill's audit, identified by the page's `AuditId`. The page that opens this one also has to
 * pass the `BillNo`, as the recorded bill lacks it.
 */
export function useBillAudit<Info, Item extends AuditedItem>({
  type,
  billFacts,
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

  const initial = () => ({
    bill: undefined as Info | undefined,
    lines: [] as AuditedLine<Item>[],
    AuditStatus: 2 as 2 | -1,
    AuditResult: '',
  })

  type Fields = ReturnType<typeof initial>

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

  const toComparable = ({ bill, lines }: Pick<Fields, 'bill' | 'lines'>) => {
    const recorded = lines.map(({ item, recorded: Count }) => ({ Count, Price: item.Price }))
    return {
      facts: bill ? billFacts(bill, totalOfAudit(recorded)) : {},
      comparedValues: lines.map(lineValues),
    }
  }

  /** Reads the bill again. If it was changed, its audit may have restarted with other steps. */
  async function readAgain() {
    const steps = await Post('/api/bill/StoreBillAuditRecords', { BillNo, BillType: type })
    const isOpen = steps.some((step) => isSameId(step.AuditId, AuditId))
    const next = steps.find(({ IsAudit, IsWaitAudit }) => !IsAudit && IsWaitAudit)
    if (!isOpen && next) AuditId = next.AuditId
    const now = await load()
    return { ...now, ...toComparable(now) }
  }

  async function leave() {
    await tell({ tone: 'bad', message: '参数错误' })
    page.close()
  }
  if (!AuditId) page.onLoad(leave)

  const form = useForm(initial, {
    load: !!AuditId && load,
    async confirm({ bill, lines, AuditStatus }) {
      const isKnown = await isUnchanged(toComparable({ bill, lines }), readAgain, (now) => {
        form.refresh({ bill: now.bill, lines: now.lines })
        form.fields.value.lines = withEdits(now.lines, lines)
      })
      return isKnown && (AuditStatus !== 2 || mayPass(totalOfAudit(lines)))
    },
    hasWork: ({ lines, AuditResult }) => lines.some(isChanged) || AuditResult !== '',
    about: ({ AuditStatus }) => `${BillNo} 审核${AuditStatus === 2 ? '通过' : '未通过'}`,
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
    onSaved() {
      events.emit(event)
      return tell({ tone: 'good', message: '审核完成' })
    },
    listPage: () => address(detailsPage, { BillNo }),
    closeAfter: 0,
  })
  return { ...form, billFacts }
}
