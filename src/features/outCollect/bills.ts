import { lineFromItem } from '@/features/customerTasks/bills'
import type { SaleTask } from '@/records/saleOut'
import { type OutTask, TaskStatus, TaskType } from '@/utils/device/taskTables'
import { asReceived } from '@/utils/servers/replies'

export const taskOf = (bill: SaleTask, CollectModel: OutTask['CollectModel']): OutTask => ({
  TaskID: bill.BillNo,
  CreateTime: asReceived(bill).BillTime,
  Saler: bill.Saler,
  SalerID: bill.SalerID,
  Status: TaskStatus.unfinished,
  Type: TaskType.fromServer,
  CollectModel,
  Contact: bill.Contact,
  ContactTel: bill.ContactTel,
  ContactAddress: bill.ContactAddress,
  Products: bill.Items.map((item) => ({
    ...lineFromItem(item),
    SaleCount: item.SaleCount,
    DemandItemID: item.DemandItemID,
    PackageWeight: item.PackageWeight,
  })),
})

export const recipient = (to: Pick<OutTask, 'Contact' | 'ContactTel' | 'ContactAddress'>) => ({
  收件人: to.Contact || '--',
  联系方式: to.ContactTel || '--',
  收件地址: to.ContactAddress || '--',
})
