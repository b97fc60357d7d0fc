import type { PurchaseBill } from '@/records/purchases'
import { ToUrl } from '@/utils/navigation'

export const showSale = (BillNo: string) =>
  ToUrl('/pages/Sale/SaleBillDetails', { BillNo }, '发货单详情')

export const showOrder = (BillNo: string) =>
  ToUrl('/pages/Sale/DemandBillDetails', { BillNo }, '订货单详情')

export const showRequest = (BillNo: string) =>
  ToUrl('/pages/Sale/RevokeApplyBillDetails', { BillNo })

export const showReturn = (BillNo: string) => ToUrl('/pages/Sale/RevokeInBillDetails', { BillNo })

export const showPurchase = (BillNo: string) =>
  ToUrl('/pages/Supply/PurchasebillsBillsDetail', { BillNo })

export const payPurchase = ({ BillNo, Supplier: Party }: Omit<PurchaseBill, 'Items'>) =>
  ToUrl('/pages/Supply/PurchasebillsBillsRepayment', { BillNo, Party })
