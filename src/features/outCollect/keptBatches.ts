import { reactive, watch } from 'vue'
import { storage } from '@/platform/storage'
import { usePage } from '@/screen'
import { lineKey } from '@/utils/TaskManager/codeChecks'
import type { OutTask, SaleLine } from '@/utils/taskTables'
import { type BatchLine, batchLine, type CollectItem } from './batches'

/** A bill may name the same goods twice, and a task may have been edited since. */
const keyOf = (line: SaleLine, position: number) => `${position} ${lineKey(line)}`

/** The lines of a task. What is chosen for them outlives the app until the page is left. */
export function useBatchLines({ TaskID, Products }: OutTask): BatchLine[] {
  const key = `Batches_${TaskID}`
  const kept = storage.get<Record<string, CollectItem[]>>(key) ?? {}
  const lines = reactive(Products.map((line, i) => batchLine(line, kept[keyOf(line, i)])))
  watch(lines, () =>
    storage.set(
      key,
      Object.fromEntries(lines.map((line, i) => [keyOf(line, i), line.CollectItems])),
    ),
  )
  usePage().onUnload(() => storage.remove(key))
  return lines as BatchLine[]
}
