import { takeTask } from '@/features/scanning/taking'
import type { BillItem } from '@/records/saleOut'
import { events } from '@/screen'
import { store } from '@/store'
import { Post } from '@/utils/request'
import type { TaskKind } from './taskKind'
import type { LineTask } from './taskStore'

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
export async function refuseTaken<Task extends LineTask>(
  { tasks }: TaskKind<Task>,
  BillNo: string,
): Promise<string | undefined> {
  if (await tasks.isOnDevice(BillNo)) return '此任务已同步过'
  if (await tasks.isWithAnyUser(BillNo)) return '此任务已由本机其他用户同步'
}

/** Keeps a bill for this device and stores its task; true when both are done. */
export async function takeBill<Task extends LineTask>(kind: TaskKind<Task>, task: Task) {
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
