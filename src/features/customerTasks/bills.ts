import { offerMoreTasks, takeTask } from '@/features/scanning/taking'
import type { BillItem } from '@/records/saleOut'
import { agrees, events, masked, type Question, usePage } from '@/screen'
import { store } from '@/store'
import { packageCountText } from '@/utils/amounts/goodsText'
import { ToPackageName } from '@/utils/amounts/packageNames'
import { TaskStatus } from '@/utils/device/taskTables'
import { userOf } from '@/utils/device/userDatabase'
import { action } from '@/utils/forms/action'
import { withBrand } from '@/utils/QLib/text'
import { noFeedback, Post, ServerFailure } from '@/utils/servers/request'
import { joinNames } from '@/utils/TaskManager/fulfilment'
import { unanswered } from '@/utils/TaskManager/requestNotes'
import { type TaskKind, wantedBy } from './taskKind'
import { type CustomerTask, linesNotIn, type TaskStore } from './taskStore'

type SaveTask<Task> = (task: Task) => Promise<unknown>

/** Converts an item of a bill to a line, without the number of packages wanted. */
export const lineFromItem = (item: BillItem) => ({
  ProductID: item.ProductID,
  ProductName: item.Name,
  ProductBrand: item.Brand,
  ProductNum: item.ProductNum,
  PackageUnit: item.PackageUnit,
  ProductPackage: item.ProductPackageName,
  ProductPackageID: item.ProductPackageID,
  ProductPackageRatio: /^\d级 (.+?)(?:\(| 计量:|$)/.exec(item.ProductPackageName)?.[1] ?? '',
  ScanCodeLevel: Number.parseInt(item.ProductPackageName, 10),
  CollectCount: 0,
})

/**
 * Asks whether to take a bill for which other users of this device have collected goods. Refuses unless the
 * servers say that it was released, as it still belongs to those users.
 */
async function confirmTakeover<Task extends CustomerTask>(
  { readBill }: TaskKind<Task>,
  BillNo: string,
  users: string[],
  refuse: (message: string) => unknown,
): Promise<boolean> {
  const names = joinNames(users.map(userOf))
  const bill = await masked('核验中...', () => readBill(BillNo).catch(() => undefined))
  if (Number(bill?.IsSyncDevice) !== 0) {
    refuse(`此任务已由本机其他用户同步${names && `：${names}`}`)
    return false
  }
  return agrees({
    title: '他人已采集',
    message: `${names || '其他用户'}在本机为此单采集的数码尚未提交，单据已被收回。\n继续同步将清除这些数码，不可恢复！`,
    confirmText: '清除并同步',
    danger: 'confirm',
  })
}

/** Returns a question that tells what happens to the codes scanned before the office took the bill back. */
async function retakeQuestion<Task extends CustomerTask>(
  tasks: TaskStore<Task>,
  task: Task,
): Promise<Question> {
  const scanned = await tasks.scannedLines(task.TaskID)
  const gone = linesNotIn(task, scanned).map((line) => {
    const name = withBrand(line.ProductBrand, line.ProductName, '【】')
    return `${name} ${packageCountText(line.CollectCount, line)}\n${ToPackageName(line.ProductPackage)}\n\n`
  })
  if (gone.length > 0)
    return {
      message: `此单曾被收回并修改，不再包含本机已采集的：\n\n${gone.join('')}继续同步将清除这些数码，不可恢复！`,
      confirmText: '清除并同步',
      danger: 'confirm',
    }
  if (scanned.length > 0 && tasks.hasCodes(task))
    return { message: '此单曾被收回，本机已采集的内容仍在，可继续采集', confirmText: '继续采集' }
  const unused = scanned.length > 0 ? '。\n本机已扫描的数码不用于批次采集' : ''
  return { message: `此单曾被收回，可重新采集${unused}`, confirmText: '重新采集' }
}

/** Asks whether to take a bill, maybe again. Returns how to store its task; undefined if not taken. */
async function howToSave<Task extends CustomerTask>(
  kind: TaskKind<Task>,
  task: Task,
  refuse: (message: string) => unknown,
): Promise<SaveTask<Task> | undefined> {
  const { TaskID: BillNo } = task
  const { statusOf, replaceSubmitted, edit } = kind.tasks
  const title = '此任务已同步过'
  const status = await statusOf(BillNo)
  if (status === undefined) return replaceSubmitted
  if (status === TaskStatus.submitted) {
    const message = '本机已完成此单。\n重新采集，将清除本机的这条已完成记录'
    return (await agrees({ title, message, confirmText: '重新采集' }))
      ? replaceSubmitted
      : undefined
  }
  const loss = await masked('核验中...', () => lostBillReason(kind, BillNo).catch(() => undefined))
  if (!loss || unanswered.has(BillNo)) {
    refuse(title)
    return undefined
  }
  return (await agrees({ title, ...(await retakeQuestion(kind.tasks, task)) })) ? edit : undefined
}

/** Marks a bill as taken by this device and stores its task. Returns whether both succeeded. */
async function takeBill<Task extends CustomerTask>(
  kind: TaskKind<Task>,
  task: Task,
  saveTask: SaveTask<Task>,
  /** Other users, who lose what they have collected for the bill. */
  users: string[],
) {
  const { TaskID: BillNo } = task
  await kind.pendingReleases.cancel(BillNo)
  const isTaken = await takeTask({
    reserve: () => Post(kind.reservePath, { BillNo, DeviceID: store.DeviceInfo.deviceId ?? '' }),
    store: () => saveTask(task),
    isOnDevice: async () => (await kind.tasks.statusOf(BillNo)) === TaskStatus.unfinished,
    release: () => kind.pendingReleases.add(BillNo),
  })
  if (!isTaken) return false
  events.emit(kind.changedEvent)
  await Promise.allSettled(users.map((user) => kind.tasks.removeFrom(user, BillNo)))
  return true
}

/** Queries the bills whose goods haven't been collected yet. */
export const WAITING_BILLS_QUERY = { Keyword: '', Status: '3' }

/**
 * Returns why this device no longer has a bill that it took: the office has released or deleted it, or
 * another device has taken it. Undefined if this device still has it.
 */
export async function lostBillReason<Task extends CustomerTask>(
  { readBill, waitingBills }: Pick<TaskKind<Task>, 'readBill' | 'waitingBills'>,
  BillNo: string,
  /** Bills that have been read already. */
  known: Awaited<ReturnType<TaskKind<Task>['waitingBills']>> = [],
): Promise<string | undefined> {
  try {
    const bill = known.find((other) => other.BillNo === BillNo) ?? (await readBill(BillNo))
    // Some servers return nothing if no bill has this number.
    if (!bill) return '此单已不存在'
    const holder = bill.SyncDeviceID || store.DeviceInfo.deviceId
    const isTaken = Number(bill.IsSyncDevice)
    const isLost = isTaken === 0 || (isTaken === 1 && holder !== store.DeviceInfo.deviceId)
    return isLost ? '此单已被收回或由其他设备采集' : undefined
  } catch (failure) {
    if (!(failure instanceof ServerFailure && failure.isRefusal)) throw failure
    // Throws if the user may not see any bills, as the refusal then says nothing about this one.
    const waiting = await waitingBills()
    // The user may only see lists of bills, or the servers were busy.
    const isThere = waiting.some((bill) => bill.BillNo === BillNo)
    return isThere ? lostBillReason({ readBill, waitingBills }, BillNo, waiting) : failure.ResDesc
  }
}

/** Releases a bill, unless the office has since assigned it again, to this device or another. */
export async function releaseBill<Task extends CustomerTask>(
  { readBill, releasePath }: Pick<TaskKind<Task>, 'readBill' | 'releasePath'>,
  BillNo: string,
) {
  const bill = await readBill(BillNo).catch((failure) => {
    // Without an answer, it is unknown who has the bill by now.
    if (!(failure instanceof ServerFailure && failure.isRefusal)) throw failure
  })
  const { deviceId = '' } = store.DeviceInfo
  const isHere = bill?.SyncDeviceID === deviceId && Number(bill.IsSyncDevice) !== 0
  if (!bill?.SyncDeviceID || isHere) await Post(releasePath, { BillNo }, noFeedback)
}

/** Refuses bills with half a package: it has no code, so the scanned goods could never be submitted. */
function partsRefusal<Task extends CustomerTask>(kind: TaskKind<Task>, task: Task) {
  if (!kind.isStrict() || !kind.tasks.hasCodes(task)) return undefined
  const wanted = wantedBy(kind)
  const part = task.Products.find((line) => !Number.isInteger(wanted(line)))
  return (
    part &&
    `【${part.ProductName}】需${kind.purpose}${wanted(part)}${part.PackageUnit}，不是整件，${kind.partialPackageAdvice}`
  )
}

/** Returns a function that takes a bill as a task of this device, after the user has confirmed it. */
export function useBillTaking<Task extends CustomerTask>(
  kind: TaskKind<Task>,
  refuse: (message: string) => unknown,
) {
  const page = usePage()
  const take = action('同步中...', (task: Task, saveTask: SaveTask<Task>, users: string[]) =>
    takeBill(kind, task, saveTask, users),
  )

  return async (task: Task, name: string) => {
    const refusal = partsRefusal(kind, task)
    if (refusal) return refuse(refusal)
    const isSure = await agrees({
      title: '任务同步核对',
      message: `已选择：\r\n${name}\r\n确认同步到采集任务中？`,
      confirmText: '确认同步',
    })
    if (!isSure) return
    const { TaskID } = task
    const saveTask = await howToSave(kind, task, refuse)
    if (!saveTask) return
    const users = await kind.tasks.usersWith(TaskID)
    if (users.length > 0 && !(await confirmTakeover(kind, TaskID, users, refuse))) return
    if (await take(task, saveTask, users)) await offerMoreTasks(page, kind.listPage)
  }
}
