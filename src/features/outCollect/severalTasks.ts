import { type Ref, reactive, shallowRef } from 'vue'
import { latestCodes, newCode, withNewest } from '@/features/customerTasks/lineCodes'
import { countLines, excessText, isOfLine } from '@/features/customerTasks/lineCounts'
import { useCorrections } from '@/features/scanning/corrections'
import { confirmCodeDeletion } from '@/features/scanning/deletion'
import { isPallet, togglePallet } from '@/features/scanning/pallets'
import { codeRefusal, refuseRepeat, type ScanWork } from '@/features/scanning/refusals'
import type { Statement } from '@/platform/database'
import { vibration } from '@/platform/vibration'
import { agrees, events, takeHandedOver, usePage } from '@/screen'
import { insert, SqlHelper, sql, table } from '@/utils/device/SqlHelper'
import { type OutCodeRow, type OutTask, outCodeTable } from '@/utils/device/taskTables'
import { announce, ShowToast, type SpeechMode, say } from '@/utils/QLib/feedback'
import { ShowTime } from '@/utils/QLib/text'
import { packageCount } from '@/utils/TaskManager/codeChecks'
import {
  isShort,
  type MergedLine,
  MergeTaskItems,
  nextPart,
  type Part,
  selectNextPart,
} from './mergedLines'
import { shipping } from './shipping'

/** A code with the task for which it was collected. */
type TaskCode = OutCodeRow & { TaskID: string }

const questions = {
  delete: {
    title: '重要提示',
    message: '请扫描当前任务已扫描过的二维码\r\n识别后会将其删除！！！',
    buttons: ['开始扫描删除', '取消操作'],
  },
  replace: {
    title: '重要提示',
    message: '替换功能您需要扫码两次，第二次的新码会替换掉第一次的旧码！',
    buttons: ['开始扫描替换', '取消操作'],
  },
  unknownOldCode: {
    title: '旧码提示',
    message: '当前任务没有此码的扫描记录！',
    buttons: ['重新扫描旧码', '取消替换操作'],
  },
  knownNewCode: {
    title: '新码提示',
    message: '此新码已存在任务扫码清单中，不可用于替换旧码！',
    buttons: ['重新扫描新码', '取消替换操作'],
  },
}

/** Collects for several customers in one pass. Each task keeps its own codes. */
export function useSeveralTasks(marksPallets: Readonly<Ref<boolean>>) {
  const page = usePage<{ pk: string }>()
  const TaskInfos = reactive(takeHandedOver<OutTask[]>(page.params.pk ?? '') ?? [])
  const TaskItems: MergedLine[] = reactive(MergeTaskItems(TaskInfos))
  /** The line that takes the scans. */
  const CollectProduct = shallowRef<MergedLine>()

  const codesOf = ({ TaskID }: Pick<OutTask, 'TaskID'>) => outCodeTable(TaskID)
  const count = (task: OutTask) => countLines(task.Products, codesOf(task))
  /** Adds the time if a customer has several bills here. */
  const customerOf = ({ Saler, CreateTime }: OutTask) =>
    TaskInfos.filter((task) => task.Saler === Saler).length > 1
      ? `${Saler}(${ShowTime(CreateTime)})`
      : Saler
  const lineOf = (code: OutCodeRow) => TaskItems.find((item) => isOfLine(code, item))

  page.onLoad(() =>
    page.betweenScans(async () => {
      await Promise.all(TaskInfos.map(count))
      TaskItems.forEach(selectNextPart)
    }),
  )
  page.onUnload(() =>
    page.betweenScans(async () => {
      const ids = TaskInfos.map(({ TaskID }) => TaskID)
      await Promise.all(ids.map(shipping.tasks.storeCounts))
      events.emit('OutCollectOver', ids)
    }),
  )

  async function LoadTop10Codes(part: Part) {
    part.Codes = await latestCodes(codesOf(part.task), part.line)
  }

  async function open(item: MergedLine) {
    CollectProduct.value = item
    await Promise.all(item.TaskCodes.map(LoadTop10Codes))
  }

  function ExpandMenu(item: MergedLine) {
    if (item === CollectProduct.value) {
      CollectProduct.value = undefined
      return
    }
    ShowToast(`开始采集 ${item.ProductBrand} ${item.ProductName}`, 'tts')
    return open(item)
  }

  function select(item: MergedLine, part: Part, mode: SpeechMode = 'tts') {
    if (part === item.Selected) return
    item.Selected = part
    ShowToast(`选中客户 ${customerOf(part.task)}`, mode)
  }

  /** Changes stored codes of a task, then updates the counts and the codes shown. */
  async function change(TaskID: string, statement: Statement) {
    await SqlHelper.ExecuteSql(statement)
    const isOfTask = (task: OutTask) => task.TaskID === TaskID
    const shown = CollectProduct.value?.TaskCodes.filter(({ task }) => isOfTask(task)) ?? []
    await Promise.all([...TaskInfos.filter(isOfTask).map(count), ...shown.map(LoadTop10Codes)])
  }

  /** Searches tasks for a code, in all of their lines, as some codes don't name their product. */
  function sameCode(Code: string, tasks = TaskInfos): Statement {
    const searches = tasks.map(
      (task) =>
        sql`SELECT *, ${task.TaskID} AS TaskID FROM ${table(codesOf(task))} WHERE Code = ${Code}`,
    )
    return {
      sql: searches.map((search) => search.sql).join(' UNION ALL '),
      values: searches.flatMap(({ values = [] }) => values),
    }
  }

  const find = (Code: string) => SqlHelper.QuerySqlFirst<TaskCode>(sameCode(Code))

  /** Stores a code for a task. Returns false if any of the tasks has it already. */
  async function add(row: OutCodeRow, part: Part) {
    const { Code } = row
    const codes = codesOf(part.task)
    // If another task has the code, insert it a second time, which the table refuses.
    const again = sql`INSERT INTO ${table(codes)} (Code) SELECT Code FROM `
    const others = sameCode(
      Code,
      TaskInfos.filter(({ TaskID }) => TaskID !== part.task.TaskID),
    )
    const statements = [
      insert(codes, { ...row }),
      { sql: `${again.sql}(${others.sql})`, values: others.values },
    ]
    if (await SqlHelper.StoreNew(statements, sameCode(Code))) return false
    part.line.CollectCount += packageCount(row)
    part.Codes = withNewest(row, part.Codes)
    return true
  }

  /** Removes a code. Its customer gets the next one, unless the selected customer still lacks some. */
  async function remove(code: TaskCode) {
    const { Code, TaskID } = code
    const codes = table(outCodeTable(TaskID))
    await change(TaskID, sql`DELETE FROM ${codes} WHERE Code = ${Code}`)
    ShowToast.good('删除成功', 'tts')
    const item = lineOf(code)
    const part = item?.TaskCodes.find(({ task }) => task.TaskID === TaskID)
    if (item && part && isShort(part) && !isShort(item.Selected)) select(item, part, 'appendtts')
    return true
  }

  async function DeleteCode({ task: { TaskID } }: Part, code: OutCodeRow) {
    if (await confirmCodeDeletion()) await page.betweenScans(() => remove({ ...code, TaskID }))
  }

  const corrections = useCorrections<TaskCode>({
    find,
    remove,
    correctionRefusal: () => (CollectProduct.value ? undefined : '请先选择产品'),
    replacementRefusal: (code, old) => codeRefusal(code, lineOf(old) as MergedLine),
    replace: ({ Code, TaskID }, code) =>
      change(
        TaskID,
        sql`UPDATE ${table(outCodeTable(TaskID))} SET Code = ${code} WHERE Code = ${Code}`,
      ),
    questions,
    knownCodeSpeech: '此码不可用于替换！',
  })

  async function MarkStack(part: Part, code: OutCodeRow) {
    const wasShort = isShort(part)
    await page.betweenScans(() => change(part.task.TaskID, togglePallet(codesOf(part.task), code)))
    vibration.long()
    ShowToast(isPallet(code) ? '取消托盘标记' : '托盘码标记', 'tts')
    if (wasShort && !isShort(part)) selectNextGoods(part)
  }

  /** Collects a scanned code. A task that was complete before the scan takes it too. */
  function take(Code: string): ScanWork {
    const item = CollectProduct.value
    if (!item) return async () => '请选择扫码产品'
    // Always check product and level, even if the device's settings turn that off.
    const refusal = codeRefusal(Code, item)
    const chosen = item.Selected
    const wasShort = isShort(chosen)
    const row = newCode(chosen.line, Code, marksPallets.value)
    return async () => {
      if (refusal) return refusal
      // Codes before this one may have brought what the customer lacked.
      const part = wasShort ? nextPart(item, chosen) : chosen
      if (!part) return { title: '扫码提示', message: '该产品已全部采集完成，此码未采集' }
      if (!(await add(row, part))) return void refuseRepeat()
      if (wasShort && !isShort(part)) selectNextGoods(part)
      else ShowToast.good('采集成功', 'tts')
    }
  }

  /** Selects what is still missing, once a task has all it wants of a line. */
  async function selectNextGoods({ task, line }: Part) {
    const excess = excessText(line, Number(line.SaleCount))
    const done = `${customerOf(task)}的${line.ProductBrand} ${line.ProductName}采集完成${excess && `，${excess}`} `
    const item = CollectProduct.value
    if (item && selectNextPart(item))
      return ShowToast(`${done}接下来采集${customerOf(item.Selected.task)}的此产品`, 'tts')
    const nextItem = TaskItems.find(selectNextPart)
    if (nextItem) {
      const { ProductBrand, ProductName } = nextItem
      await open(nextItem)
      return announce(
        '扫码提示',
        `${done}该产品已全部采集完成，接下来采集 ${ProductBrand} ${ProductName}`,
      )
    }
    const message = `${done}所有产品已全部采集完成，请返回任务列表联网提交采集任务`
    vibration.long()
    say(message)
    const isLeaving = await agrees({
      title: '全部采集完成',
      tone: 'good',
      message: `${message}\r\n您可以继续选择产品进行超量采集，具体出库数量以采集数据为准`,
      confirmText: '返回任务列表',
      cancelText: '继续采集(可手动返回)',
    })
    if (isLeaving) page.close()
  }

  return {
    TaskInfos,
    TaskItems,
    CollectProduct,
    customerOf,
    corrections,
    take,
    ExpandMenu,
    select,
    DeleteCode,
    MarkStack,
  }
}
