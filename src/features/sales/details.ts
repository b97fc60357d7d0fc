import { ToUrl } from '@/utils/pageFunctions'

export const showSale = (BillNo: string) =>
  ToUrl('/pages/Sale/SaleBillDetails', { BillNo }, '发货单详情')

export const showOrder = (BillNo: string) =>
  ToUrl('/pages/Sale/DemandBillDetails', { BillNo }, '订货单详情')
