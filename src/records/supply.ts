import type { Change, Nothing, Operation, PagedOperation } from './operations'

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

/** A company as the public library or its photographed licence tells it; most fields may be empty. */
export interface PublicSupplier {
  Name: string
  Person: string
  RegNum: string
  SCNum: string
  Address: string
  BizLicenseImgUrl: string
  SCImg: string
  /** "长期", or two dates such as 2015年3月4日 joined by "至", of which the last may be "长期". */
  Period: string
  SetDate: string
  Business: string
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

/** A material with what there is of it. Counts of materials are in their smallest unit. */
export interface StoredItem extends StorageItem {
  SurplusCount: number
  /** What was ever bought. */
  TotalCount: number
}

/** In some lists it is not told what there is of a material. */
export type ListedItem = Omit<StoredItem, 'SurplusCount'> & { SurplusCount?: number }

export interface SupplyOperations {
  '/api/Storage/SuppliersIncludeTotalPurchase': PagedOperation<Supplier>
  '/api/Storage/CreateSupplier': Operation<
    Partial<Omit<Supplier, 'TotalAmount'>> & { TotalAmount?: '' },
    unknown
  >
  '/api/Storage/EditSupplier': Operation<Change<Supplier, 'ID'>, unknown>
  '/api/Storage/DelSupplier': Operation<{ ID: number }, unknown>
  /** On the authentication server, as the next one. */
  '/api/Data/QuerySuppliers': PagedOperation<PublicSupplier>
  '/api/Data/BizLicenseOCR': Operation<{ ImgUrl: string; IsSupplier?: 0 }, PublicSupplier>
  '/api/Storage/StorageItems': PagedOperation<
    ListedItem,
    {
      ItemType?: string
      Status?: StorageItem['Status']
      Type?: string
      /** Material types to leave out, joined by ",". */
      ExcludeItemType?: string
    }
  >
  '/api/Storage/StorageSingleItem': Operation<{ ItemID: string }, StorageItem | null>
  '/api/Storage/StorageItemTypes': Operation<Nothing, string[]>
  '/api/storage/CreateStorageItem': Operation<Partial<StorageItem>, unknown>
  '/api/storage/ModifyStorageItem': Operation<Change<StorageItem, 'ItemID'>, unknown>
  '/api/Storage/ChangeStorageItemStatus': Operation<Pick<StorageItem, 'ItemID' | 'Status'>, unknown>
}
