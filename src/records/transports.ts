import type { Change, Operation, PagedOperation, PlainPages } from './operations'
import type { StoredPackage } from './productStock'

/** A carrier of the company's goods, with their means of transport. */
export interface Driver {
  ID: number
  /** Name of the firm, or of a private carrier. */
  DriverCompany: string
  DriverName: string
  /** The means of transport. */
  DriverDescription: string
  /** The licence plate. */
  DriverNum: string
  DriverTel: string
  DriverCompanyTel: string
  Remark: string
  StoreID: number
}

/** A line of a sale that isn't fully loaded yet. Counts are in packages. */
export interface TransportableItem extends StoredPackage {
  SaleCount: number
  /** Quantity taken by earlier transports. */
  TransportedCount: number
}

/** What a transport carries of a line. */
export interface TransportItem extends Omit<StoredPackage, 'Type'> {
  Count: number
  Remark: string
}

export interface TransportHead {
  Responsible: string
  TransportType: string
  /** The licence plate. */
  CardID: string
  TransportTime: string
  To: string
  Remark: string
  /** Comma-separated document URLs. */
  DocUrls?: string
}

/** One loading of a sale's goods. */
export interface ProductSaleTransportBill {
  BillInfo: Required<TransportHead> & { TransportBillNo: string; Creater: string }
  Items: TransportItem[]
}

export type ListedTransport = ProductSaleTransportBill['BillInfo'] & { SaleBillNo: string }

export interface TransportOperations {
  '/api/Bill/QueryProductSaleTransportBills': PagedOperation<ListedTransport>
  '/api/Bill/QueryProductSaleTransportItems': PlainPages<TransportItem, { TransportBillNo: string }>
  '/api/product/QueryDrivers': PagedOperation<Driver>
  '/api/product/CreateDriver': Operation<Partial<Driver>, unknown>
  '/api/product/ModifyDriver': Operation<Change<Driver, 'ID'>, unknown>
  '/api/Product/DelDriver': Operation<{ ID: number }, unknown>
  '/api/bill/QueryAvailableProductSaleTransportItemsBySaleBillNo': Operation<
    { SaleBillNo: string },
    TransportableItem[]
  >
  '/api/bill/QueryProductSaleTransportBillInfoBySaleBillNo': Operation<
    { SaleBillNo: string },
    ProductSaleTransportBill[]
  >
  '/api/bill/CreateProductSaleTransportBill': Operation<
    TransportHead & { SaleBillNo: string; Items: TransportItem[] },
    unknown
  >
}
