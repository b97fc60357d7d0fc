import { reactive, watch } from 'vue'
import { storage } from '@/platform/storage'
import { usePage } from '@/screen'
import { lineKey } from '@/utils/TaskManager/codeChecks'
import type { OutTask } from '@/utils/taskTables'
import { type BatchLine, batchLine, type CollectItem } from './batches'

/** The lines of a task. What is chosen for them outlives the app until the page is left. */
export function useBatchLines({ TaskID, Products }: OutTask): BatchLine[] {
  const key = `Batches_${TaskID}`
  const kept = storage.get<Record<string, CollectItem[]>>(key) ?? {}
  const lines = reactive(Products.map((line) => batchLine(line, kept[lineKey(line)])))
  watch(lines, () =>
    storage.set(key, Object.fromEntries(lines.map((line) => [lineKey(line), line.CollectItems]))),
  )
  usePage().onUnload(() => storage.remove(key))
  return lines as BatchLine[]
}
