import type { ScannedLine } from '@/features/customerTasks/lineCounts'
import { $c } from '@/utils/amounts/exact'
import type { OutCodeRow, OutTask, SaleLine } from '@/utils/device/taskTables'
import { lineKey } from '@/utils/TaskManager/codeChecks'

/** What one of several tasks wants of the same goods. */
export interface Part {
  task: OutTask
  line: SaleLine
  /** The latest codes, newest first. */
  Codes: OutCodeRow[]
}

/** The same goods in the same packages, as wanted by several tasks. */
export interface MergedLine extends ScannedLine {
  TaskCodes: Part[]
  /** The part that takes the scans. */
  Selected: Part
  SaleCount: number
  PackageWeight?: number
  readonly CollectCount: number
}

export function MergeTaskItems(tasks: OutTask[]): MergedLine[] {
  const items = new Map<string, MergedLine>()
  for (const task of tasks)
    for (const line of task.Products) {
      const part = { task, line, Codes: [] }
      const item = items.get(lineKey(line))
      if (item) {
        item.TaskCodes.push(part)
        item.SaleCount = $c(item.SaleCount).add(line.SaleCount).value
      } else items.set(lineKey(line), mergedLine(part))
    }
  return [...items.values()]
}

const mergedLine = (part: Part): MergedLine => ({
  ...part.line,
  SaleCount: Number(part.line.SaleCount),
  TaskCodes: [part],
  Selected: part,
  /** Whole codes and pallets need no exact arithmetic. */
  get CollectCount() {
    return this.TaskCodes.reduce((total, { line }) => total + line.CollectCount, 0)
  },
})

export const isShort = ({ line }: Part) => line.CollectCount < Number(line.SaleCount)

/** Returns the part for the next code: the chosen one while it lacks goods, then another that does. */
export const nextPart = ({ TaskCodes }: MergedLine, chosen: Part) =>
  [chosen, ...TaskCodes].find(isShort)

/** Selects a part that still lacks goods. Returns false if none does. */
export function selectNextPart(item: MergedLine): boolean {
  const part = nextPart(item, item.Selected)
  if (part) item.Selected = part
  return !!part
}
