import type { RevokeApplyBill } from '@/records/returnRequests'
import { today } from '@/utils/QLib/dates'

/** What users say of a request; one that was stored goes back with all its fields. */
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
