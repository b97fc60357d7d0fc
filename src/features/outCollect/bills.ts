import { takeTask } from '@/features/scanning/taking'
import type { SaleTask } from '@/records/saleOut'
import { store } from '@/store'
import { Post } from '@/utils/request'
import { type OutTask, TaskStatus, TaskType } from '@/utils/taskTables'
import { isOnDevice, storeTask } from './tasks'

/** The task that a sale bill becomes. */
export const taskOf = (bill: SaleTask, CollectModel: OutTask['CollectModel']): OutTask => ({
  TaskID: bill.BillNo,
  CreateTime: bill.BillTime,
  Saler: bill.Saler,
  SalerID: bill.SalerID,
  Status: TaskStatus.unfinished,
  Type: TaskType.fromServer,
  CollectModel,
  Contact: bill.Contact,
  ContactTel: bill.ContactTel,
  ContactAddress: bill.ContactAddress,
  Products: bill.Items.map((item) => ({
    ProductID: item.ProductID,
    ProductName: item.Name,
    ProductBrand: item.Brand,
    ProductNum: item.ProductNum,
    PackageUnit: item.PackageUnit,
    ProductPackage: item.ProductPackageName,
    ProductPackageID: item.ProductPackageID,
    ProductPackageRatio: /^...([^(]*)\(/.exec(item.ProductPackageName)?.[1] ?? '',
    ScanCodeLevel: Number.parseInt(item.ProductPackageName, 10),
    SaleCount: item.SaleCount,
    CollectCount: 0,
    DemandItemID: item.DemandItemID,
    PackageWeight: item.PackageWeight,
  })),
})

/** Keeps the bill for this device and stores its task; true when both are done. */
export function takeBill(task: OutTask): Promise<boolean> {
  const { TaskID: BillNo } = task
  const DeviceID = store.DeviceInfo.deviceId ?? ''
  return takeTask({
    mark: () => Post('/api/collect/ProductSaleTaskMarkSync', { BillNo, DeviceID }),
    store: () => storeTask(task),
    isOnDevice: () => isOnDevice(BillNo),
    release: () => releaseBill(BillNo),
  })
}

export const releaseBill = (BillNo: string) =>
  Post('/api/collect/ProductSaleTaskCancleMarkSync', { BillNo })
