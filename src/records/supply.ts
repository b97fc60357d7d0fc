import type { PagedOperation } from './operations'

export interface Supplier {
  ID: number
  SupplierName: string
  Contacter: string
  Tel: string
  Address: string
  BusinessLicenceNo: string
  BusinessLicenceImg: string
  /** "9999-12-31 00:00:00" when the licence has no end. */
  BusinessLicenceExpireDate: string
  SCCertNo: string
  /** Addresses of pictures, joined by ",". */
  SCCertImg: string
  StoreRemark: string
  /** All that was ever bought from the supplier. */
  TotalAmount: number
}

export interface SupplyOperations {
  '/api/Storage/SuppliersIncludeTotalPurchase': PagedOperation<Supplier>
}
