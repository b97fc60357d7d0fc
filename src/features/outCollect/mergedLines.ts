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
  /** Of whole codes and pallets, which need no exact arithmetic. */
  get CollectCount() {
    return this.TaskCodes.reduce((total, { line }) => total + line.CollectCount, 0)
  },
})

export const isShort = ({ line }: Part) => line.CollectCount < Number(line.SaleCount)

/** The task that gets the next code of some goods: the chosen one, until it lacks none; then another that does. */
export const shortPart = ({ TaskCodes }: MergedLine, chosen: Part) =>
  [chosen, ...TaskCodes].find(isShort)

/** Lets the scans go to a task that still lacks some of these goods; false when none does. */
export function selectShort(item: MergedLine): boolean {
  const part = shortPart(item, item.Selected)
  if (part) item.Selected = part
  return !!part
}
