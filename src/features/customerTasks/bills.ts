import { goOnAfterTaking, takeTask } from '@/features/scanning/taking'
import type { BillItem } from '@/records/saleOut'
import { agrees, events, usePage } from '@/screen'
import { store } from '@/store'
import { action } from '@/utils/action'
import { Post } from '@/utils/request'
import type { TaskKind } from './taskKind'
import type { CustomerTask } from './taskStore'

/** The line that a bill's item becomes, but for the packages it asks for. */
export const lineOf = (item: BillItem) => ({
  ProductID: item.ProductID,
  ProductName: item.Name,
  ProductBrand: item.Brand,
  ProductNum: item.ProductNum,
  PackageUnit: item.PackageUnit,
  ProductPackage: item.ProductPackageName,
  ProductPackageID: item.ProductPackageID,
  ProductPackageRatio: /^...([^(]*)\(/.exec(item.ProductPackageName)?.[1] ?? '',
  ScanCodeLevel: Number.parseInt(item.ProductPackageName, 10),
  CollectCount: 0,
})

/** Why a bill can't be taken: somebody on this device has it. */
async function refuseTaken<Task extends CustomerTask>({ tasks }: TaskKind<Task>, BillNo: string) {
  if (await tasks.isOnDevice(BillNo)) return '此任务已同步过'
  if (await tasks.isWithAnyUser(BillNo)) return '此任务已由本机其他用户同步'
}

/** Keeps a bill for this device and stores its task; true when both are done. */
async function takeBill<Task extends CustomerTask>(kind: TaskKind<Task>, task: Task) {
  const { TaskID: BillNo } = task
  const isTaken = await takeTask({
    mark: () => Post(kind.mark, { BillNo, DeviceID: store.DeviceInfo.deviceId ?? '' }),
    store: () => kind.tasks.store(task),
    isOnDevice: () => kind.tasks.isOnDevice(BillNo),
    release: () => Post(kind.release, { BillNo }),
  })
  if (isTaken) events.emit(kind.changed)
  return isTaken
}

/** Makes the task of a bill one of this device, once the user has confirmed it. */
export function useBillTaking<Task extends CustomerTask>(
  kind: TaskKind<Task>,
  refuse: (message: string) => unknown,
) {
  const page = usePage()
  const take = action('同步中...', (task: Task) => takeBill(kind, task))

  return async (task: Task, name: string) => {
    const isSure = await agrees({
      title: '任务同步核对',
      message: `已选择：\r\n${name}\r\n确认同步到采集任务中？`,
      confirmText: '确认同步',
    })
    if (!isSure) return
    const refusal = await refuseTaken(kind, task.TaskID)
    if (refusal) return refuse(refusal)
    if (await take(task)) await goOnAfterTaking(page, kind.listPage)
  }
}
