import type { CodeType } from '@/records/device'

export const TaskStatus = { unfinished: 0, submitted: 1 } as const

export const TaskType = {
  madeHere: 0,
  fromServer: 1,
  /** Ships or takes back whatever is scanned, without given product lines. */
  mixedScan: -1,
} as const

export const CollectModel = { batch: 0, precise: 1 } as const

type ValueOf<Names> = Names[keyof Names]

export interface InCollectTask {
  TaskID: string
  CreateTime: string
  BatchNo: string
  /** The product number contained in the codes. */
  ProductNum: number
  ProductName: string
  ProductBrand: string
  ProductID: string
  /** The number of the package size, not a count. */
  ProductPackageNum: number
  ProductPackage: string
  ProductPackageID: string
  /** With unit names, such as 1箱:10盒. */
  ProductPackageRatio: string
  PackageUnit: string
  Factory: string
  /** As sent by the servers, but a text once stored. The same goes for `PipelineID` and `WarehouseID`. */
  FactoryID: string | number
  Pipeline: string
  PipelineID: string | number
  Warehouse: string
  WarehouseID: string | number
  /** Planned output in top-level packages. */
  CollectCount: number
  /** How many codes the task expects. */
  TotalCount: number
  /** How many codes were collected. Only stored once the task is submitted. */
  ReallyCollectCount: number
  /** `ProductPackageRatio` without the unit names, such as 1:10. Top level first. */
  LevelRatio: string
  /** JSON of the `LevelCount`s. */
  LevelCounts: string
  Status: ValueOf<typeof TaskStatus>
  Type: ValueOf<typeof TaskType>
  CodeType: CodeType
  /** Packages per pallet; 0 without pallets. */
  IsUseStack: number
}

/** A task that ships goods to a customer. Its lines are stored as JSON, in `ProductsJson`. */
export interface OutTask {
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
  Products: SaleLine[]
}

/**
 * A product line of a task that ships goods or takes them back. Until it is submitted, a mixed scan has a
 * single line, which only holds a count.
 */
export interface TaskLine {
  ProductID: string
  ProductName: string
  ProductBrand: string
  /** The product number contained in the codes. */
  ProductNum: number
  ProductPackageID: string
  ProductPackage: string
  ProductPackageRatio: string
  PackageUnit: string
  /** The package level of the codes to scan. */
  ScanCodeLevel: number
  /** Packages to ship, or to take back. */
  SaleCount?: number
  RevokeCount?: number
  CollectCount: number
  PackageWeight?: number
}

export interface SaleLine extends TaskLine {
  SaleCount: number
  /** Only set on the lines of sale bills. */
  DemandItemID?: number | string | null
}

/** The `PCode` of a code that isn't in a package yet. */
export const UNPACKED = '----'

/** A code of an in-collection task. */
export interface CodeRow {
  Code: string
  /** The code of the package around it. */
  PCode: string
  Level: number
  /** The pallet's id; empty without a pallet. */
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

/** Tasks of sale and return bills have the bill's number as id, which may contain "." and "-". */
export const outCodeTable = (TaskID: string) => `Codes_${TaskID.replace('.', '').replace('-', '')}`

/** Phones keep these tables for years. Read `releasedTables.sql` before you change one. */
export const TableTpl = {
  /** The codes of one task. The index finds unpacked codes without reading the packed ones. */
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
}
