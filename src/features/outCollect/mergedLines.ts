import type { ScannedLine } from '@/features/customerTasks/lineCounts'
import { $c } from '@/utils/exact'
import { lineKey } from '@/utils/TaskManager/codeChecks'
import type { OutCodeRow, OutTask, SaleLine } from '@/utils/taskTables'

/** What one of several tasks wants of the same goods. */
export interface Part {
  task: OutTask
  line: SaleLine
  /** Its latest codes, newest first. */
  Codes: OutCodeRow[]
}

/** The same goods in the same packages, as several tasks want them. */
export interface MergedLine extends ScannedLine {
  TaskCodes: Part[]
  /** The one that takes the scans. */
  Selected: Part
  readonly SaleCount: number
  readonly CollectCount: number
}

const sum = (parts: Part[], field: 'SaleCount' | 'CollectCount') =>
  parts.reduce((total, { line }) => total.add(line[field]), $c(0)).value

const mergedLine = (part: Part): MergedLine => ({
  ...part.line,
  TaskCodes: [part],
  Selected: part,
  get SaleCount() {
    return sum(this.TaskCodes, 'SaleCount')
  },
  get CollectCount() {
    return sum(this.TaskCodes, 'CollectCount')
  },
})

export function MergeTaskItems(tasks: OutTask[]): MergedLine[] {
  const items = new Map<string, MergedLine>()
  for (const task of tasks)
    for (const line of task.Products) {
      const part = { task, line, Codes: [] }
      const item = items.get(lineKey(line))
      if (item) item.TaskCodes.push(part)
      else items.set(lineKey(line), mergedLine(part))
    }
  return [...items.values()]
}

export const isShort = ({ line }: Part) => line.CollectCount < Number(line.SaleCount)

/** Lets the scans go to a task that still lacks some of these goods; false when none does. */
export function selectShort(item: MergedLine): boolean {
  if (!isShort(item.Selected)) item.Selected = item.TaskCodes.find(isShort) ?? item.Selected
  return isShort(item.Selected)
}
