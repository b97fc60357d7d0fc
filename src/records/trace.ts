import type { StoragePurchaseItem } from './materialStock'
import type { Operation } from './operations'

/** The states of a code that screens refer to by name. */
export const CodeState = { unused: 0, collected: 1, sold: 2, broken: -1 } as const

/** A disabled code has its state minus 9. */
export const codeStateTexts: Record<number, string> = {
  0: '未使用',
  1: '已生产采集',
  2: '已销售',
  [-1]: '已报损',
  [-9]: '[禁用] 未使用',
  [-8]: '[禁用] 已生产采集',
  [-7]: '[禁用] 已销售',
}

export interface CodeRecord {
  Code: string
  /** Code of the package that holds it, or empty. */
  PCode: string
  /** Code of its pallet, or empty. */
  Stack: string
  /** Time of the last change. */
  CreateTime: string
  /** How often consumers have verified the code. */
  TraceCount: number
  Status: number
  /** Number of the bill that last moved the code; for sold codes, the sale bill. */
  RelatedBillNo: string
}

export interface TracedProduct {
  Name: string
  Brand: string
  /** Shelf life, in `ExpireUnit`. */
  Expire: number
  ExpireUnit: string
  /** Comma-separated picture URLs. */
  DocUrls: string
  ProductNum: number
}

/** The production batch that a code was collected for. */
export interface TracedBatch {
  ProducePlanID: string
  BatchNo: string
  StartTime: string
  ProductName: string
  ProductBrand: string
  ProductPackageName: string
  PlanRealOutPut: number
  PackageUnit: string
  FactoryName: string
  PipelineName: string
  Warehouse: string
  Remark: string
  /** JSON text of additional named attributes, or empty. */
  ProductInfo: string
}

/** What the servers know about a code. Lists are only present if requested. */
export interface CodeInfo {
  /** Absent if the text isn't a trace code. */
  Code?: CodeRecord
  /** The codes on a pallet, if the text is the code of one. */
  StackCodes?: { Code: string }[]
  WarehouseName?: string
  Product?: TracedProduct | null
  Produce?: TracedBatch | null
  /** The code's own package, such as "1级". */
  CodePackage?: { PackageLevel: string } | null
  SubCodes?: string[]
  BillCodes?: { BillType: string; BillNo: string; CreateTime: string }[]
  NomalExceptions?: { LogTime: string; UnusualType: string; UnusualReason: string }[]
  SaleExceptions?: { LogTime: string; Msg: string; SaleBillNo: string }[]
  CustomerNomalExceptions?: { LogTime: string; Dealer: string; BillNo: string; Content: string }[]
  CustomerSaleExceptions?: {
    LogTime: string
    Dealer: string
    ToCustomer: string
    Type: string
    Content: string
  }[]
  TrasceLogs?: {
    TraceTime: string
    Province: string
    City: string
    District: string
    Address: string
  }[]
}

/** A batch of goods in stock, found by its label. */
export interface LabelledGoods {
  ProduceBatchNo: string
  Name: string
  Type: string
  Brand: string
  ProductPackageName: string
  /** Quantity that entered stock, and quantity left. */
  StorageCount: number
  SurplusCount: number
  PackageUnit: string
  CreateTime: string
  Warehouse: string
  ExpireDate: string
}

/** A batch of material in stock. */
export interface ItemStorage extends StoragePurchaseItem {
  RecordTime: string
}

export interface SaleBillInfo {
  BillNo: string
  /** The customer. */
  Saler: string
  BillTime: string
  Creater: string
  RecordTime: string
  /** 2 if the sale is complete. */
  BillStatus: number
}

/** Replaces a code with another one. */
interface CodeReplacement {
  OldCode: string
  NewCode: string
}

/** A sale that passed a package on to a customer or dealer. */
export interface DealerSale {
  SalerName: string
  BillTime: string
  BillNo: string
  Attr: { City: string; Address: string }
}

/** What a sale took from one production batch. */
export interface BatchSale {
  BillNo: string
  SalerName: string
  OutCount: number
  PackageUnit: string
  City: string
  Warehouse: string
  CreateTime: string
}

interface SoldGoods {
  Brand: string
  Name: string
  ProductPackageName: string
  PackageUnit: string
}

/** A sale with its transports and returns. */
export interface CompleteSale {
  BillInfo?: Pick<SaleBillInfo, 'Saler' | 'BillTime'> | null
  Items?: (SoldGoods & { SaleCount: number })[]
  TransportBills?: {
    BillInfo: {
      TransportBillNo: string
      TransportTime: string
      TransportType: string
      /** Licence plate of the vehicle, or number of the parcel. */
      CardID: string
      Responsible: string
    }
    Items: (SoldGoods & { Count: number })[]
  }[]
  RevokeBills?: {
    BillInfo: Pick<SaleBillInfo, 'BillNo' | 'BillTime'>
    BillItems: (SoldGoods & { RevokeCount: number })[]
  }[]
}

/** Material used for a production batch. Picture URLs are comma-separated. */
export interface UsedMaterial {
  ItemName: string
  SupplierName: string
  ItemBrand: string
  BatchNo: string
  /** Inspection reports of the batch. */
  ReportImgs: string
  /** Certificates of the supplier. */
  SCCertImg: string
}

export interface TraceOperations {
  /** Writes off a broken product. Another one with a new code takes its place in the batch. */
  '/api/TraceCode/ProductReplace': Operation<CodeReplacement, unknown>
  /** Gives a package a new code, to which its contents are then assigned. */
  '/api/TraceCode/PacakgeReplace': Operation<CodeReplacement, unknown>
  '/api/Bill/CreateProductStorageBreakageBillFromCodes': Operation<{ Codes: string[] }, unknown>
  '/api/TraceCode/QueryCodeInfo': Operation<
    {
      Code: string
      IncludeSub?: 1
      IncludeException?: 1
      includeTrasceLog?: 1
      IncludeCodePackage?: 1
    },
    CodeInfo | null
  >
  '/api/TraceCode/QueryProductStorageCode': Operation<{ Code: string }, LabelledGoods | null>
  '/api/TraceCode/QueryItemStorageCode': Operation<{ Code: string }, ItemStorage | null>
  /** Returns the material at a location beside a production line. The available fields vary. */
  '/api/TraceCode/QueryLineStorageCode': Operation<{ Code: string }, Partial<ItemStorage> | null>
  '/api/TraceCode/QueryCodeItemsByStack': Operation<{ Stack: string }, { Code: string }[]>
  /** Takes one text per position, empty where any digit matches. */
  '/api/TraceCode/MatchingQueryCodeInfo': Operation<{ Codes: string[] }, string[]>
  '/api/TraceCode/QueryCodeDealerSaleInfo': Operation<
    { Code: string; SaleBillNo: string },
    DealerSale[]
  >
  '/api/TraceCode/QueryBatchSaleInfo': Operation<{ PlanID: string }, BatchSale[]>
  '/api/TraceCode/ProductMaterialTrace': Operation<{ PlanID: string }, UsedMaterial[]>
  '/api/bill/ProductSaleBillInfoIncludeAll': Operation<{ BillNo: string }, CompleteSale>
  '/api/bill/ProductSaleBillAndItems': Operation<
    { BillNo: string },
    { BillInfo: SaleBillInfo | null } | null
  >
}
