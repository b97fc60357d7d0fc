import { totalOf } from '@/features/bill/lines'
import type { OrgCollectDevice } from '@/records/company'
import { action } from '@/utils/action'
import { Post } from '@/utils/request'
import { orderLine, saleItem } from './saleLines'

/** The first of several, joined by ","; undefined when there is none. */
const first = (names: string | number | null) => String(names ?? '').split(',')[0] || undefined

/**
 * Gives a device what an order still waits for. False when that is nothing. The task costs what its own
 * lines do: the rest may have been shipped, and paid, before.
 */
export const assign = action('正在提交...', async (BillNo: string, device: OrgCollectDevice) => {
  const waiting = await Post('/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo', {
    BillNo,
  })
  if (!waiting?.BillItems.length) return false
  const { BillInfo, BillItems } = waiting
  const lines = BillItems.map(orderLine)
  await Post('/api/bill/CreateSaleCollectTask', {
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
    // Now, by the servers' clock.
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
})
