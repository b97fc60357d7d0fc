import type { Operation, PagedOperation, Whole } from './operations'

/** What the items of sale bills and return bills share. */
export interface BillItem {
  ProductID: string
  Name: string
  Brand: string
  /** The number that the product's codes carry. */
  ProductNum: number
  ProductPackageID: string
  ProductPackageName: string
  PackageUnit: string
}

/** A sale bill that waits for a device to collect its codes. */
export interface SaleTask {
  BillNo: string
  BillTime: string
  /** The customer. */
  Saler: string
  SalerID: number
  Contact: string
  ContactTel: string
  ContactAddress: string
  StoreRemark: string
  Items: SaleTaskItem[]
}

interface SaleTaskItem extends BillItem {
  /** Packages to ship. */
  SaleCount: number
  /** Only of an order's goods. */
  DemandItemID?: number | string | null
  PackageWeight: number
}

/** A code as a check sends it; of a mixed scan only the code and its pallet mark, or why it was held back. */
export interface ScannedCode {
  Code: string
  /** Only of goods that go to another warehouse. */
  CreateTime?: string
  /** "1" for a code that was scanned as a whole pallet. */
  Stack?: string
  ProductNum?: number
  ProductPackageID?: string
  Msg?: string
}

/**
 * A line of a task as the device keeps it, with the codes that were scanned for it, and their number. That
 * of a mixed scan has nothing else.
 */
export interface CheckedLine {
  ProductID: string
  ProductName?: string
  ProductBrand?: string
  ProductNum?: number
  ProductPackageID?: string
  ProductPackage?: string
  ProductPackageRatio?: string
  PackageUnit?: string
  PackageWeight?: number
  ScanCodeLevel?: number
  CollectCount: number
  Codes: ScannedCode[]
}

/** Of goods that leave. */
interface LeavingLine extends CheckedLine {
  SaleCount?: number
  /** Only of a sale bill's line. */
  DemandItemID?: number | string | null
}

/** Of goods that come back. */
interface ReturnedLine extends CheckedLine {
  RevokeCount?: number
  ProductType?: string
}

/** What the device keeps of a task beside its lines. */
interface TaskHead {
  TaskID: string
  CreateTime: string
  Status?: number
  /** 0 made on the device, 1 taken from a bill, -1 a mixed scan. */
  Type: number
  CollectModel?: number | null
  Contact?: string | null
  ContactTel?: string | null
  ContactAddress?: string | null
}

/** A task with its codes, sent before anything is booked. */
export interface CodeCheck<Line extends CheckedLine = CheckedLine> extends TaskHead {
  Products: Line[]
  /** The quantities come from scanned codes. */
  IsFromCode: 1
  /** The type of the task; 0 for a mixed scan. */
  IsCloudTask: number
}

export interface SaleOutCheck extends CodeCheck<LeavingLine> {
  Saler: string
  SalerID: number
  /** The line of a mixed scan as the device keeps it. */
  ProductsJson?: string
}

/** A code that the servers hold back from a shipment. */
export interface HeldCode {
  Code: string
  Msg: string
}

/** The stock that a shipment takes from one batch. */
export interface StockBatch {
  BatchNo: string
  ExpireDate: string
  OutCount: number
  PackageUnit: string
  ProductPackageName: string
}

export interface SaleOutItem {
  Brand: string
  Name: string
  ProductPackageName: string
  PackageUnit: string
  PackageWeight: number
  SaleCount: number
  /** JSON text of the stock batches. */
  OutItemJson: string
  /** The same as a list: not sent by the servers, but to them. */
  OutItems?: Whole<StockBatch>[]
}

/** The shipment that the servers would book for a task. Sent back as it is, it is booked. */
export interface SaleOutResult {
  TaskID: string
  /** As in the task. */
  Type?: number
  BillTime: string
  Saler: string
  SalerID: number
  Items: SaleOutItem[]
  DelaySaleCodes: HeldCode[]
}

/** What every confirmed submission adds. */
export interface FromDevice {
  IsSyncDevice: 1
  SyncDeviceID: string
}

/** Stock chosen by batch, without a code for each package. */
export interface BatchSaleOut extends TaskHead {
  Saler: string
  SalerID: number
  IsCloudTask: number
  /** Such tasks are never collected together with others. */
  BatchCollect: false
  /** What the task held before its batches were chosen. */
  ReallyCollectCount: number
  Products: BatchSaleOutLine[]
}

/** Its count is in packages. */
export interface BatchSaleOutLine extends Omit<LeavingLine, 'Codes'> {
  ProductPackageID: string
  /** JSON text of the parts that leave each stock. */
  OutItemJson: string
  /** Whether it was the one that was being collected. */
  ShowCodes: boolean
}

export interface OutItem {
  StorageID: number
  /** In packages of the stock, to six places. */
  OutCount: number
  OutRemark: string
}

/** A production batch in one warehouse, from which packages can leave. */
export interface WaitOutItem {
  StorageID: number
  Warehouse: string
  /** In packages. */
  SurplusCount: number
  PackageUnit: string
  PackageWeight: number
  /** Of a smallest unit. */
  LiteWeight: number
  ProductionDate: string
  ExpireDate: string
  ProducePlanID: string
  ProduceBatchNo: string
}

/** A return bill that waits for a device to collect its codes. */
export interface ReturnBill {
  BillNo: string
  BillTime: string
  Customer: string
  CustomerID: number
  Contact: string
  ContactTel: string
  ContactAddress: string
  /** Where the goods go. */
  WarehouseName: string
  WarehouseID: number
  StoreRemark: string
  Items: ReturnBillItem[]
}

interface ReturnBillItem extends BillItem {
  /** Packages to take back. */
  RevokeCount: number
}

export interface RevokeInCheck extends CodeCheck<ReturnedLine> {
  Customer: string
  CustomerID: number
  WarehouseName: string
  WarehouseID: number | null
}

interface RevokeInLine {
  ProductBrand: string
  ProductName: string
  ProductPackage: string
  PackageUnit: string
  PackageWeight: number
  RevokeCount: number
  PlanCounts: { BatchNo: string; Count: number }[]
}

/** The return that the servers would book for a task. */
export interface RevokeInResult {
  TaskID: string
  Type?: number
  Customer: string
  CreateTime: string
  Products: RevokeInLine[]
}

type Submission<Confirmed> = Whole<Confirmed & FromDevice & { IsFromCode: 1 }>

export interface SaleOutOperations {
  '/api/Collect/QueryProductSaleTasks': PagedOperation<SaleTask, { DeviceID?: string }>
  /** Keeps a sale bill for one device. */
  '/api/collect/ProductSaleTaskMarkSync': Operation<{ BillNo: string; DeviceID: string }, unknown>
  '/api/collect/ProductSaleTaskCancleMarkSync': Operation<{ BillNo: string }, unknown>
  /** What a code belongs to, asked while it is scanned. */
  '/api/Collect/RealTimeCheckCode': Operation<{ Code: string }, { ProductNum: number }>
  '/api/Collect/CheckProductSaleOutCollectTaskInfo': Operation<SaleOutCheck, SaleOutResult>
  /** Books the shipment; the reply names it. */
  '/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver': Operation<
    Submission<SaleOutResult>,
    string | number
  >
  /** The stock of a code's production batch from which a package can leave. */
  '/api/Collect/CheckAndQueryWaitOutItems': Operation<
    { Code: string; ProductPackageID: string },
    WaitOutItem[]
  >
  '/api/Collect/SubmitProductOutFuzzyCollectTaskInfo': Operation<BatchSaleOut & FromDevice, unknown>
  '/api/Collect/QueryProductStorageRevokeTasks': PagedOperation<ReturnBill, { DeviceID?: string }>
  /** Keeps a return bill for one device. */
  '/api/collect/ProductStorageRevokeTaskMarkSync': Operation<
    { BillNo: string; DeviceID: string },
    unknown
  >
  '/api/collect/ProductStorageRevokeTaskCancleMarkSync': Operation<{ BillNo: string }, unknown>
  '/api/Collect/CheckProductStorageRevokeCollectTaskInfo': Operation<RevokeInCheck, RevokeInResult>
  '/api/Collect/SubmitProductStorageRevokeCollectTask': Operation<
    Submission<RevokeInResult>,
    unknown
  >
}
