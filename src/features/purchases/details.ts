import { ToUrl } from '@/utils/pageFunctions'

export const showPurchase = (BillNo: string) =>
  ToUrl('/pages/Supply/PurchasebillsBillsDetail', { BillNo })

export const payPurchase = (BillNo: string) =>
  ToUrl('/pages/Supply/PurchasebillsBillsRepayment', { BillNo })
