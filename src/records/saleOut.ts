import type { Operation, PagedOperation, Whole } from './operations'

/** Fields shared by the items of sale bills and return bills. */
export interface BillItem {
  ProductID: string
  Name: string
  Brand: string
  /** The product number contained in the codes. */
  ProductNum: number
  ProductPackageID: string
  ProductPackageName: string
  PackageUnit: string
}

/** A sale bill whose codes are yet to be collected by a device. */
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
  /** Only for goods of an order. */
  DemandItemID?: number | string | null
  PackageWeight: number
}

/** A code as sent for a check. In a mixed scan, it only has `Stack`, or `Msg` with why it was held back. */
export interface ScannedCode {
  Code: string
  /** Only for transfers to another warehouse. */
  CreateTime?: string
  /** "1" if the code was scanned as a whole pallet. */
  Stack?: string
  ProductNum?: number
  ProductPackageID?: string
  Msg?: string
}

/**
 * A line of a task as stored on the device, with its scanned codes and their number. Optional fields are
 * absent in a mixed scan.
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

/** A line of goods that leave. */
interface LeavingLine extends CheckedLine {
  SaleCount?: number
  /** Only for lines of a sale bill. */
  DemandItemID?: number | string | null
}

/** A line of goods that are returned. */
interface ReturnedLine extends CheckedLine {
  RevokeCount?: number
  ProductType?: string
}

/** What the device stores of a task in addition to its lines. */
interface TaskHead {
  TaskID: string
  CreateTime: string
  Status?: number
  /** 0 created on the device, 1 taken from a bill, -1 a mixed scan. */
  Type: number
  CollectModel?: number | null
  Contact?: string | null
  ContactTel?: string | null
  ContactAddress?: string | null
}

/** A task with its codes, sent for a check before anything is booked. */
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
  /** The line of a mixed scan as stored on the device. */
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
  /** JSON text of the `StockBatch`es. */
  OutItemJson: string
  /** `OutItemJson` as a list. Sent to the servers, but not by them. */
  OutItems?: Whole<StockBatch>[]
}

/** The shipment that the servers would book for a task. Sending it back unchanged books it. */
export interface SaleOutResult {
  TaskID: string
  /** The type of the task. */
  Type?: number
  BillTime: string
  Saler: string
  SalerID: number
  Items: SaleOutItem[]
  DelaySaleCodes: HeldCode[]
}

/** Added to every confirmed submission. */
export interface FromDevice {
  IsSyncDevice: 1
  SyncDeviceID: string
}

/** A shipment from stock chosen by batch, without a code for each package. */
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

/** The count is in packages. */
export interface BatchSaleOutLine extends Omit<LeavingLine, 'Codes'> {
  ProductPackageID: string
  /** JSON text of the quantities taken from each stock entry. */
  OutItemJson: string
  /** Whether this line was being collected. */
  ShowCodes: boolean
}

export interface OutItem {
  StorageID: number
  /** In packages of the stock entry, to six decimal places. */
  OutCount: number
  OutRemark: string
}

/** A production batch in one warehouse from which packages can be shipped. */
export interface WaitOutItem {
  StorageID: number
  Warehouse: string
  /** In packages. */
  SurplusCount: number
  PackageUnit: string
  PackageWeight: number
  /** Weight of a smallest unit. */
  LiteWeight: number
  ProductionDate: string
  ExpireDate: string
  ProducePlanID: string
  ProduceBatchNo: string
}

/** A return bill whose codes are yet to be collected by a device. */
export interface ReturnBill {
  BillNo: string
  BillTime: string
  Customer: string
  CustomerID: number
  Contact: string
  ContactTel: string
  ContactAddress: string
  /** The warehouse that the goods go to. */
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
  /** Reserves a sale bill for one device. */
  '/api/collect/ProductSaleTaskMarkSync': Operation<{ BillNo: string; DeviceID: string }, unknown>
  '/api/collect/ProductSaleTaskCancleMarkSync': Operation<{ BillNo: string }, unknown>
  /** Returns what a code belongs to. Called during scanning. */
  '/api/Collect/RealTimeCheckCode': Operation<{ Code: string }, { ProductNum: number }>
  '/api/Collect/CheckProductSaleOutCollectTaskInfo': Operation<SaleOutCheck, SaleOutResult>
  /** Books the shipment and returns its id. */
  '/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver': Operation<
    Submission<SaleOutResult>,
    string | number
  >
  /** Returns the stock of a code's production batch from which a package can be shipped. */
  '/api/Collect/CheckAndQueryWaitOutItems': Operation<
    { Code: string; ProductPackageID: string },
    WaitOutItem[]
  >
  '/api/Collect/SubmitProductOutFuzzyCollectTaskInfo': Operation<BatchSaleOut & FromDevice, unknown>
  '/api/Collect/QueryProductStorageRevokeTasks': PagedOperation<ReturnBill, { DeviceID?: string }>
  /** Reserves a return bill for one device. */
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
