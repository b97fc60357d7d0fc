import { rowsWith, type StatusReader } from '@/features/scanning/storedTasks'
import { store } from '@/store'
import { createMissing, createTable, insert, SqlHelper, sql, table } from '@/utils/device/SqlHelper'
import { type InCollectTask, inCodeTable, TaskStatus, TaskType } from '@/utils/device/taskTables'
import { randomId } from '@/utils/QLib/randomId'
import { SubmitLevelPreCodeTask, SubmitNomalCodeTask } from '@/utils/TaskManager/inCollection'
import { taskNotesDeletion } from '@/utils/TaskManager/requestNotes'
import { orgNoteInsertion } from '@/utils/TaskManager/taskOrgs'
import { palletsDeletion } from './pallets'

const storing = (task: InCollectTask) => [
  insert('InCollectTask', task),
  ...createTable('CodeTable', inCodeTable(task.TaskID)),
  ...orgNoteInsertion(task.TaskID),
]

/** Deletes what is stored for a task besides its row. */
const clearing = (TaskID: string) => [
  sql`DROP TABLE IF EXISTS ${table(inCodeTable(TaskID))}`,
  ...taskNotesDeletion(TaskID),
  ...palletsDeletion(TaskID),
]

/** Stores a task together with the table for its codes, or neither. */
export const storeTask = (task: InCollectTask) => SqlHelper.ExecuteSql(storing(task))

/** Like `storeTask`, but replaces a submitted task with the same id. Keeps an unfinished one, and throws. */
export const replaceSubmitted = (task: InCollectTask) =>
  SqlHelper.ExecuteSql([
    sql`DELETE FROM InCollectTask
      WHERE TaskID = ${task.TaskID} AND Status = ${TaskStatus.submitted}`,
    ...clearing(task.TaskID),
    ...storing(task),
  ])

/** Updates the count of an unfinished task from its codes. That of a submitted one is final. */
async function counted(task: InCollectTask): Promise<InCollectTask> {
  if (task.Status === TaskStatus.submitted) return task
  const codes = inCodeTable(task.TaskID)
  await SqlHelper.ExecuteSql(createMissing('CodeTable', codes))
  return { ...task, ReallyCollectCount: await SqlHelper.QueryTableCount(codes) }
}

export async function readTask(TaskID: string): Promise<InCollectTask> {
  const task = await SqlHelper.QuerySqlFirst<InCollectTask>(
    sql`SELECT * FROM InCollectTask WHERE TaskID = ${TaskID}`,
  )
  if (!task) throw new Error(`There is no task ${TaskID}`)
  return counted(task)
}

export const tasksWith: StatusReader<InCollectTask> = async (status, some) =>
  Promise.all((await rowsWith<InCollectTask>('InCollectTask', status, some)).map(counted))

/** Whether a task has enough codes to be submitted as complete. */
export const isCollected = (count: number, { TotalCount }: Pick<InCollectTask, 'TotalCount'>) =>
  count > 0 && count >= Number(TotalCount)

/** Of set labels, only those of the top level are scanned. */
export const isOfLabelSets = ({ CodeType }: InCollectTask) => CodeType === '套标签码'

/** Resolves to true once the task is booked with its codes. */
export const submitTask = (task: InCollectTask) =>
  isOfLabelSets(task) ? SubmitLevelPreCodeTask(task) : SubmitNomalCodeTask(task)

export const deleteTask = (TaskID: string) =>
  SqlHelper.ExecuteSql([
    sql`DELETE FROM InCollectTask WHERE TaskID = ${TaskID}`,
    ...clearing(TaskID),
  ])

type TaskFields = Omit<
  InCollectTask,
  'TaskID' | 'Status' | 'Type' | 'ReallyCollectCount' | 'IsUseStack'
>

export function createTask(fields: TaskFields) {
  const { IsUseStack, StackPackageCount } = store.SysConfig
  return storeTask({
    ...fields,
    TaskID: randomId(),
    Status: TaskStatus.unfinished,
    Type: TaskType.madeHere,
    ReallyCollectCount: 0,
    IsUseStack: IsUseStack ? StackPackageCount : 0,
  })
}

/** Keeps product, package and pallets. Deletes the codes if their type has changed. */
export function editTask({ TaskID, CodeType }: InCollectTask, task: TaskFields) {
  const update = sql`UPDATE InCollectTask SET
    CreateTime = ${task.CreateTime}, BatchNo = ${task.BatchNo},
    Factory = ${task.Factory}, FactoryID = ${task.FactoryID},
    Pipeline = ${task.Pipeline}, PipelineID = ${task.PipelineID},
    Warehouse = ${task.Warehouse}, WarehouseID = ${task.WarehouseID},
    CollectCount = ${task.CollectCount}, TotalCount = ${task.TotalCount},
    LevelRatio = ${task.LevelRatio}, LevelCounts = ${task.LevelCounts}, CodeType = ${task.CodeType}
    WHERE TaskID = ${TaskID}`
  const dropCodes = sql`DELETE FROM ${table(inCodeTable(TaskID))}`
  return SqlHelper.ExecuteSql(task.CodeType === CodeType ? [update] : [update, dropCodes])
}
