import type { CodeType } from '@/records/device'
import type { ScannedCode } from '@/records/saleOut'

export const TaskStatus = { unfinished: 0, submitted: 1 } as const

export const TaskType = {
  madeHere: 0,
  fromServer: 1,
  /** Out-collection and return-in without product lines. */
  mixedScan: -1,
} as const

export const CollectModel = { batch: 0, precise: 1 } as const

type ValueOf<Names> = Names[keyof Names]

export interface InCollectTask {
  TaskID: string
  CreateTime: string
  BatchNo: string
  /** The product number that the codes carry. */
  ProductNum: number
  ProductName: string
  ProductBrand: string
  ProductID: string
  /** The number of the package specification. */
  ProductPackageNum: number
  ProductPackage: string
  ProductPackageID: string
  /** With unit words, such as 1箱:10盒. */
  ProductPackageRatio: string
  PackageUnit: string
  Factory: string
  /** As the servers gave it; text once it was stored, as the next two. */
  FactoryID: string | number
  Pipeline: string
  PipelineID: string | number
  Warehouse: string
  WarehouseID: string | number
  /** Planned output in packages of the top level. */
  CollectCount: number
  /** Codes that the task expects. */
  TotalCount: number
  /** Codes collected so far; stored once the task is submitted. */
  ReallyCollectCount: number
  /** Digits separated by ":", top level first. */
  LevelRatio: string
  /** JSON text. */
  LevelCounts: string
  Status: ValueOf<typeof TaskStatus>
  Type: ValueOf<typeof TaskType>
  CodeType: CodeType
  /** Packages per pallet; 0 without pallets. */
  IsUseStack: number
}

export interface OutCollectTask {
  TaskID: string
  CreateTime: string
  /** The customer. */
  Saler: string
  SalerID: number
  Status: ValueOf<typeof TaskStatus>
  Type: ValueOf<typeof TaskType>
  CollectModel: ValueOf<typeof CollectModel>
  Contact: string
  ContactTel: string
  ContactAddress: string
  /** JSON text of the product lines. */
  ProductsJson: string
}

/**
 * A product line of a task that collects goods on their way to a customer or back. Before its
 * submission a mixed scan has one with a count alone.
 */
export interface TaskLine {
  ProductID: string
  ProductName: string
  ProductBrand: string
  /** The product number that the codes carry. */
  ProductNum: number
  ProductPackageID: string
  ProductPackage: string
  ProductPackageRatio: string
  PackageUnit: string
  /** The package level whose codes the line takes. */
  ScanCodeLevel: number
  /** Packages to ship, or to take back. */
  SaleCount?: number
  RevokeCount?: number
  CollectCount: number
  PackageWeight?: number
  /** Of a mixed scan of an older version, which had no table for its codes. */
  Codes?: ScannedCode[]
}

export interface SaleLine extends TaskLine {
  SaleCount: number
  /** Only of a sale bill's line. */
  DemandItemID?: number | string | null
}

/** A task with its lines in place of their text. */
export interface OutTask extends Omit<OutCollectTask, 'ProductsJson'> {
  Products: SaleLine[]
}

export interface ProductRevokeInCollectTask {
  TaskID: string
  CreateTime: string
  Customer: string
  CustomerID: number
  Status: ValueOf<typeof TaskStatus>
  Type: ValueOf<typeof TaskType>
  CollectModel?: ValueOf<typeof CollectModel>
  /** Only of a return bill. */
  Contact?: string
  ContactTel?: string
  ContactAddress?: string
  /** Where the goods go. */
  WarehouseName: string
  WarehouseID: number | null
  /** JSON text of the product lines. */
  ProductsJson: string
}

interface ReturnLine extends TaskLine {
  RevokeCount: number
}

export interface ReturnTask extends Omit<ProductRevokeInCollectTask, 'ProductsJson'> {
  Products: ReturnLine[]
}

/** Goods that are scanned to go to another warehouse. */
export interface TransferTask {
  TaskID: string
  /** Of the warehouse where they go. */
  InStoreID: number | string
  InStoreName: string
  InWarehouseID: number
  InWarehouseName: string
  CodeCount: number
  /** Addresses of pictures, joined by ",". */
  DocUrl: string
  Remark: string
  /** Numbers of other parties' bills, joined by ",". */
  ThirdPartyBillNo: string
  CreateTime: string
}

/** A code of a transfer. */
export type TransferCodeRow = Pick<OutCodeRow, 'Code' | 'Stack' | 'CreateTime'>

export const transferCodeTable = (TaskID: string) => `ProductStorageScanTransferTaskCodes_${TaskID}`

/** Codes that the servers held back from a shipment. */
export interface DelaySaleCodeRow {
  TaskID: string
  CreateTime: string
  Saler: string
  SalerID: number
  /** 1 once they are sent again or given up. */
  Status: 0 | 1
  /** JSON text of the codes, each with its reason. */
  DelaySaleCodes: string
}

/** Stands for the package of a code that none holds yet. */
export const UNPACKED = '----'

/** A code of an in-collection task. */
export interface CodeRow {
  Code: string
  /** The code of the package that holds it. */
  PCode: string
  Level: number
  /** The pallet's id, or an empty text. */
  Stack: string
  CreateTime: string
}

/** A code of an out-collection or return-in task. */
export interface OutCodeRow {
  Code: string
  ProductNum: number
  ProductPackageID: string
  /** "1" for a code that was scanned as a whole pallet. */
  Stack: '0' | '1'
  CreateTime: string
}

export const inCodeTable = (TaskID: string) => `Codes_${TaskID}`

/** Tasks of sale and return bills are named by their bill numbers, which may hold "." and "-". */
export const outCodeTable = (TaskID: string) => `Codes_${TaskID.replace('.', '').replace('-', '')}`

export const pageCodeTable = (Page: string) => `PageScan_${Page}`

export const TableTpl = {
  /** One for each task; it also finds the unpacked codes without reading the packed ones. */
  CodeTable: `CREATE TABLE "{TableName}" (
    "Code" TEXT(32) PRIMARY KEY,
    "PCode" TEXT(32),
    "ProductNum" INTEGER,
    "ProductPackageID" text(40),
    "Level" integer,
    "Stack" TEXT(10),
    "CreateTime" integer
  );
  CREATE INDEX "{TableName}_Unpacked" ON "{TableName}" ("Level") WHERE "PCode" = '----'`,
  InCollectTask: `CREATE TABLE "InCollectTask" (
    "TaskID" TEXT (50) PRIMARY KEY,
    "CreateTime" TEXT,
    "BatchNo" TEXT (50),
    "ProductNum" INTEGER (10),
    "ProductName" TEXT (50),
    "ProductBrand" TEXT (50),
    "ProductID" TEXT (50),
    "ProductPackageNum" INTEGER,
    "ProductPackage" TEXT (50),
    "ProductPackageID" TEXT (50),
    "ProductPackageRatio" TEXT (50),
    "PackageUnit" TEXT (10),
    "Factory" TEXT (50),
    "FactoryID" TEXT (50),
    "Pipeline" TEXT (50),
    "PipelineID" TEXT (50),
    "Warehouse" TEXT (50),
    "WarehouseID" TEXT (50),
    "CollectCount" integer (10),
    "TotalCount" integer (10),
    "ReallyCollectCount" integer (10),
    "LevelRatio" TEXT,
    "LevelCounts" TEXT (400),
    "Status" integer (1),
    "Type" integer (1),
    "CodeType" TEXT (20),
    "IsUseStack" integer (1)
  )`,
  OutCollectTask: `CREATE TABLE "OutCollectTask" (
    "TaskID" text NOT NULL PRIMARY KEY,
    "CreateTime" TEXT,
    "Saler" TEXT,
    "SalerID" INTEGER,
    "Status" integer,
    "Type" integer,
    "CollectModel" integer,
    "Contact" TEXT,
    "ContactTel" TEXT,
    "ContactAddress" TEXT,
    "ProductsJson" TEXT
  )`,
  ProductRevokeInCollectTask: `CREATE TABLE IF NOT EXISTS "ProductRevokeInCollectTask" (
    "TaskID" text NOT NULL PRIMARY KEY,
    "CreateTime" INTEGER,
    "Customer" TEXT,
    "CustomerID" INTEGER,
    "Status" INTEGER,
    "Type" INTEGER,
    "CollectModel" integer,
    "Contact" TEXT,
    "ContactTel" TEXT,
    "ContactAddress" TEXT,
    "WarehouseName" TEXT,
    "WarehouseID" INTEGER,
    "ProductsJson" TEXT
  )`,
  ProductStorageScanTransferTask: `CREATE TABLE IF NOT EXISTS "ProductStorageScanTransferTask" (
    "TaskID" text NOT NULL PRIMARY KEY,
    "InStoreID" text,
    "InStoreName" text,
    "InWarehouseID" integer,
    "InWarehouseName" text,
    "CodeCount" integer,
    "DocUrl" text,
    "Remark" text,
    "ThirdPartyBillNo" text,
    "CreateTime" text
  )`,
  TransferCodeTable: `CREATE TABLE IF NOT EXISTS "{TableName}" (
    "Code" text NOT NULL PRIMARY KEY,
    "Stack" text,
    "CreateTime" text
  )`,
  DelaySaleCode: `CREATE TABLE IF NOT EXISTS "DelaySaleCode" (
    "TaskID" text NOT NULL PRIMARY KEY,
    "CreateTime" INTEGER,
    "Saler" TEXT,
    "SalerID" INTEGER,
    "Status" INTEGER,
    "DelaySaleCodes" TEXT
  )`,
  /** What pages scan without making a task of it. */
  PageScan: `CREATE TABLE IF NOT EXISTS "PageScan" (
    "Page" TEXT NOT NULL PRIMARY KEY,
    "Head" TEXT
  )`,
  PageScanCodes: `CREATE TABLE IF NOT EXISTS "{TableName}" (
    "Code" TEXT NOT NULL PRIMARY KEY,
    "Row" TEXT,
    "CreateTime" TEXT
  )`,
  /** Submissions that were sent and have no recorded end. */
  BookingAttempt: `CREATE TABLE IF NOT EXISTS "BookingAttempt" (
    "TaskID" text NOT NULL PRIMARY KEY,
    "CreateTime" TEXT,
    "Request" TEXT,
    "IsDenied" INTEGER
  )`,
}
