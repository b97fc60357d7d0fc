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

/** How a material is packed: `StorageItemLevel` says how many of the levels it uses. */
export interface StorageItemPackage {
  StorageItemLevel: number
  Weight: number
  WeightUnit: string
  Unit: string
  Level2Unit: string
  /** Smallest units in a package of the second level. */
  Level2To1Count: number
  Level3Unit: string
  /** Packages of the second level in one of the third. */
  Level3To2Count: number
}

/** A material: whatever the company buys and keeps. Every count of it is in its smallest unit. */
export interface StorageItem extends StorageItemPackage {
  ItemID: string
  ItemName: string
  ItemType: string
  /** "-" when it has none. */
  ItemBrand: string
  /** The company's own code. */
  ItemCode: string
  /** Shelf life in months. */
  ItemExpireMon: number
  Remark: string
  /** Addresses of pictures and documents, joined by ",". */
  DocUrls: string
  /** JSON text of the agreed suppliers, each with `SupplierName` and `ID`; empty without any. */
  Suppliers: string
  /** JSON text of an object: the tags' texts by their names; empty without any. */
  CustomTags: string
  /** 0 in use, -1 disabled. */
  Status: 0 | -1
  /** Below this, it is to be bought; 0 when nobody has set it. */
  AlarmCount: number
  StoreID: number
}

export interface SupplyOperations {
  '/api/Storage/SuppliersIncludeTotalPurchase': PagedOperation<Supplier>
}
