import type { Change, Nothing, Operation, PagedOperation } from './operations'

export interface Supplier {
  ID: number
  SupplierName: string
  Contacter: string
  Tel: string
  Address: string
  BusinessLicenceNo: string
  BusinessLicenceImg: string
  /** "9999-12-31 00:00:00" if the licence doesn't expire. */
  BusinessLicenceExpireDate: string
  SCCertNo: string
  /** Comma-separated picture URLs. */
  SCCertImg: string
  StoreRemark: string
  /** Total amount of all purchases from the supplier. */
  TotalAmount: number
}

/** A company as found in the public library or on its photographed licence. Most fields may be empty. */
export interface PublicSupplier {
  Name: string
  Person: string
  RegNum: string
  SCNum: string
  Address: string
  BizLicenseImgUrl: string
  SCImg: string
  /** "长期", or two dates such as 2015年3月4日 joined by "至", the second of which may be "长期". */
  Period: string
  SetDate: string
  Business: string
}

/** How a material is packed. `StorageItemLevel` is the number of levels in use. */
export interface StorageItemPackage {
  StorageItemLevel: number
  Weight: number
  WeightUnit: string
  Unit: string
  Level2Unit: string
  /** Smallest units per package of the second level. */
  Level2To1Count: number
  Level3Unit: string
  /** Packages of the second level per package of the third. */
  Level3To2Count: number
}

/** A material, which is anything that the company buys and stores. All counts are in its smallest unit. */
export interface StorageItem extends StorageItemPackage {
  ItemID: string
  ItemName: string
  ItemType: string
  /** "-" if the material has none. */
  ItemBrand: string
  /** The company's own code. */
  ItemCode: string
  /** Shelf life in months. */
  ItemExpireMon: number
  Remark: string
  /** Comma-separated URLs of pictures and documents. */
  DocUrls: string
  /** JSON text of the agreed suppliers, each with `SupplierName` and `ID`; empty if there are none. */
  Suppliers: string
  /** JSON text of an object that maps the names of tags to their texts; empty if there are none. */
  CustomTags: string
  /** 0 in use, -1 disabled. */
  Status: 0 | -1
  /** Stock below this should be replenished; 0 if nobody has set it. */
  AlarmCount: number
  StoreID: number
}

/** A material with its stock. Counts are in its smallest unit. */
export interface StoredItem extends StorageItem {
  SurplusCount: number
  /** Total quantity ever purchased. */
  TotalCount: number
}

/** Some lists omit the stock of a material. */
export type ListedItem = Omit<StoredItem, 'SurplusCount'> & { SurplusCount?: number }

export interface SupplyOperations {
  '/api/Storage/SuppliersIncludeTotalPurchase': PagedOperation<Supplier>
  '/api/Storage/CreateSupplier': Operation<
    Partial<Omit<Supplier, 'TotalAmount'>> & { TotalAmount?: '' },
    unknown
  >
  '/api/Storage/EditSupplier': Operation<Change<Supplier, 'ID'>, unknown>
  '/api/Storage/DelSupplier': Operation<{ ID: number }, unknown>
  /** On the authentication server, like the next one. */
  '/api/Data/QuerySuppliers': PagedOperation<PublicSupplier>
  '/api/Data/BizLicenseOCR': Operation<{ ImgUrl: string; IsSupplier?: 0 }, PublicSupplier>
  '/api/Storage/StorageItems': PagedOperation<
    ListedItem,
    {
      ItemType?: string
      Status?: StorageItem['Status']
      Type?: string
      /** Comma-separated material types to leave out. */
      ExcludeItemType?: string
    }
  >
  '/api/Storage/StorageSingleItem': Operation<{ ItemID: string }, StorageItem | null>
  '/api/Storage/StorageItemTypes': Operation<Nothing, string[]>
  '/api/storage/CreateStorageItem': Operation<Partial<StorageItem>, unknown>
  '/api/storage/ModifyStorageItem': Operation<Change<StorageItem, 'ItemID'>, unknown>
  '/api/Storage/ChangeStorageItemStatus': Operation<Pick<StorageItem, 'ItemID' | 'Status'>, unknown>
}
