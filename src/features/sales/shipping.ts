import { totalOf } from '@/features/bill/lines'
import type { OrgCollectDevice } from '@/records/company'
import { masked } from '@/screen'
import { action } from '@/utils/forms/action'
import { Post } from '@/utils/servers/request'
import { saleItem, unshippedLine } from './saleLines'

const submit = action('正在提交...', Post)

/** Returns the first of several values joined by ",". Undefined if there is none. */
const first = (names: string | number | null) => String(names ?? '').split(',')[0] || undefined

/**
 * Assigns what an order still waits for to a device. Returns false if that is nothing. The task's total only
 * covers its own lines, as the rest may already be shipped and paid.
 */
export async function assignOrder(BillNo: string, device: OrgCollectDevice) {
  const path = '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo'
  const waiting = await masked('请求中...', () => Post(path, { BillNo }))
  if (!waiting?.BillItems.length) return false
  const { BillInfo, BillItems } = waiting
  const lines = BillItems.map(unshippedLine)
  await submit('/api/bill/CreateSaleCollectTask', {
    StorageOuter: device.BindStaffName,
    StorageOuterID: device.BindStaffID,
    Saler: BillInfo.Saler,
    SalerID: BillInfo.SalerID,
    Principal: first(BillInfo.Principal),
    PrincipalID: first(BillInfo.PrincipalID),
    TotalAmount: totalOf(lines),
    DiscountAmount: 0,
    PaymentAmount: 0,
    DebtAmount: 0,
    // Stands for the current time of the servers.
    BillTime: '0001-01-01 00:00:00',
    Contact: BillInfo.Customer,
    ContactTel: BillInfo.CustomerTel,
    ContactAddress: BillInfo.CustomerAddress,
    SyncDeviceID: device.DeviceID,
    DemandBillNo: BillInfo.BillNo,
    IsFromCode: 1,
    Items: lines.map(saleItem),
  })
  return true
}
