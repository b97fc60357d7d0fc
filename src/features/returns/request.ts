import type { RevokeApplyBill } from '@/records/returnRequests'
import { today } from '@/utils/QLib/dates'

/** The fields of a return request that users fill in. A stored request is sent back with all its fields. */
export type RequestHead = Partial<RevokeApplyBill> &
  Omit<
    RevokeApplyBill,
    | 'BillNo'
    | 'BillStatus'
    | 'RecorderID'
    | 'StoreRemark'
    | 'AuditerID'
    | 'AuditResult'
    | 'AuditTime'
    | 'TotalAmount'
    | 'RevokeBillNo'
    | 'ReSaleBillNo'
    | 'IsHaveCode'
    | 'StoreID'
  >

export const newRequest = (): RequestHead => ({
  BillTime: today(),
  SaleBillNo: '',
  Customer: '',
  CustomerID: 0,
  Creater: '',
  CreaterID: '',
  WarehouseName: '',
  WarehouseID: null,
  Contact: '',
  ContactTel: '',
  ContactAddress: '',
  DocUrls: '',
  Auditer: '',
  ThirdPartyBillNo: '',
  Remark: '',
})
