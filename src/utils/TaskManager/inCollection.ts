import type { Statement } from '@/platform/database'
import type { CodeNode, InCollectSubmission, SetLabel } from '@/records/collect'
import { events, masked, tell } from '@/screen'
import { SqlHelper, sql, table } from '../device/SqlHelper'
import {
  type CodeRow,
  type InCollectTask,
  inCodeTable,
  TaskStatus,
  UNPACKED,
} from '../device/taskTables'
import { ShowToast, say } from '../QLib/feedback'
import { noToast, Post } from '../servers/request'
import { fromDevice, type Traceable } from './booking'
import { codesIn } from './codeChecks'
import { CodeRecursionToTree } from './codeTree'
import { infosIfEvery } from './evidence'
import { palletId } from './palletId'
import { submitGoods } from './submitGoods'

/** Submits a task of set labels, whose contents the servers know. Returns true once it is booked. */
export const SubmitLevelPreCodeTask = (task: InCollectTask) => submitWith(task, labelsOf)

/** Submits any other task. All its codes must be packed up to the top level. */
export const SubmitNomalCodeTask = (task: InCollectTask) => submitWith(task, treeOf)

type Codes = CodeNode[] | SetLabel[]

/** Notes the task without its codes, which can't change until the outcome is known. */
function submitWith(
  task: InCollectTask,
  read: (task: InCollectTask) => Promise<Codes | undefined>,
) {
  let codes: Codes | undefined
  const post = () =>
    Post('/api/Collect/SubmitProductInCollectTaskInfo', submission(task, codes ?? []), noToast)
  return submitGoods<InCollectTask>({ ...inCollection, post }, task.TaskID, async (book) => {
    codes = await read(task)
    if (codes) await book(task)
  })
}

async function labelsOf(task: InCollectTask): Promise<SetLabel[] | undefined> {
  const codes = table(inCodeTable(task.TaskID))
  const labels = await readCodes<Required<SetLabel>>(sql`SELECT Code, Stack FROM ${codes}`)
  return labels?.some(({ Stack }) => Stack)
    ? labels.map(withPalletId())
    : labels?.map(({ Code }) => ({ Code }))
}

/** Gives pallets globally unique ids: on the device, every task counts them from one. */
function withPalletId() {
  const ids = new Map([['', '']])
  return ({ Code, Stack }: Required<SetLabel>) => {
    const id = ids.get(Stack) ?? palletId()
    ids.set(Stack, id)
    return { Code, Stack: id }
  }
}

async function treeOf(task: InCollectTask): Promise<CodeNode[] | undefined> {
  const codes = table(inCodeTable(task.TaskID))
  const rows = await readCodes<CodeRow>(sql`SELECT Code, PCode, Level, Stack FROM ${codes}`)
  if (!rows) return undefined
  const topLevel = task.LevelRatio.split(':').length
  const loose = rows.find(({ Level, PCode }) => Level !== topLevel && PCode === UNPACKED)
  if (loose) {
    const message = `任务中存在未采集关联到最大包装的中小码:${loose.Code}，您需要剔除或补录至完整包装`
    say(message)
    await tell({ title: '无法提交', tone: 'bad', message })
    return undefined
  }
  return onOnePallet(CodeRecursionToTree(topLevel, rows))
}

/** Assigns a package's contents to its pallet. They can differ if pallets were switched on or off midway. */
function onOnePallet(packages: CodeNode[]) {
  for (const { Stack, Nodes = [] } of packages) {
    for (const node of Nodes) node.Stack = Stack
    onOnePallet(Nodes)
  }
  return packages
}

/** Returns undefined, and tells the user, if there are no codes or they can't be read. */
async function readCodes<Row>(codes: Statement): Promise<Row[] | undefined> {
  say('正在提交任务')
  try {
    const rows = await masked('提交中...', () => SqlHelper.QuerySql<Row>(codes))
    if (rows.length > 0) return rows
    ShowToast.bad('任务没有数码信息', 'tts')
  } catch {
    ShowToast.bad('读取扫码记录失败')
  }
}

/** The booking of goods that production has packed. */
export const inCollection: Traceable<InCollectTask> = {
  async trace({ TaskID, BatchNo }) {
    const codes = await codesIn(inCodeTable(TaskID))
    const known = await infosIfEvery(codes, ({ Produce }) => Produce?.BatchNo === BatchNo)
    return known ? { seen: `数码已入库，生产批次${BatchNo}` } : 'notFound'
  },
  record: ({ TaskID, ReallyCollectCount }) => [
    sql`UPDATE InCollectTask SET Status = ${TaskStatus.submitted},
      ReallyCollectCount = ${ReallyCollectCount} WHERE TaskID = ${TaskID}`,
  ],
  reload: (task) => events.emit('SubmitInCollectd', task),
  spoken: '采集任务提交成功',
  notice: { title: '恭喜', message: '入库采集任务提交成功!' },
}

function submission(task: InCollectTask, Codes: Codes): InCollectSubmission {
  const { TaskID, BatchNo, ProductNum, ProductPackageID, CodeType, Type } = task
  const collected = Number(task.ReallyCollectCount)
  return {
    TaskID,
    PlanCreateTime: task.CreateTime,
    BatchNo,
    ProductNum,
    ProductPackageID,
    FactoryID: wholeNumber(task.FactoryID),
    PipelineID: wholeNumber(task.PipelineID),
    PipelineOut: collected,
    WarehouseID: wholeNumber(task.WarehouseID),
    PlanRealOutPut: collected,
    PlanOutPut: task.CollectCount,
    CodeType,
    IsCloudTask: Type === 1 ? 1 : 0,
    ...(Type === 1 && { PlanID: TaskID }),
    ...fromDevice(),
    Codes,
  }
}

function wholeNumber(text: string | number): number | null {
  const number = Number.parseInt(String(text), 10)
  return Number.isNaN(number) ? null : number
}
