import type { Product, ProductPackage } from './catalogue'
import type { Operation, PagedOperation } from './operations'

/** What the codes of a batch contain, by the number of their type. */
export const CodeKind = {
  any: 0,
  product: 1,
  level: 2,
  /** The product, the level, and which code is packed in which. */
  packedProduct: 3,
  /** The level, and which code is packed in which. */
  packed: 4,
  pesticide: 5,
  productLevel: 6,
} as const
export type CodeKind = (typeof CodeKind)[keyof typeof CodeKind]

const codeKindTexts: Record<number, string> = {
  0: '通用追溯码',
  1: '产品追溯码',
  2: '通用级别码',
  3: '预先关联码',
  4: '通用套标码',
  5: '农药追溯码',
  6: '产品级别码',
}
export const codeKindText = (kind: number) => codeKindTexts[kind] ?? '未知类型'

/** How far the servers have got with a batch and its document. */
export const BatchState = { creating: 0, exporting: 1, exported: 2, fetched: 3 } as const

/** Subtracted from the state of a disabled batch or code. */
export const DISABLED = 9

const stateText = (state: number) =>
  ['正在创建', '正在导出', '导出完成', '已下载'][state] ?? '未知状态'

export const batchStateText = (state: number) =>
  state < 0 ? `[禁用] ${stateText(state + DISABLED)}` : stateText(state)

/** Trace codes that were ordered together. */
export interface TraceCodeBatch {
  ID: number
  Name: string
  Count: number
  /** How often consumers have verified codes of this batch. */
  TraceCount: number
  /** One of `BatchState`. */
  Status: number
  /** A `CodeKind`. */
  Type: number
  Creater: string
  CreateTime: string
  /** Only for pesticides: the mode of production, and the commissioned company. */
  ProduceModel: string
  DelegationComplany: string
  StoreID: number
}

/** The package that a code is bound to. */
export type BoundPackage = Pick<
  ProductPackage,
  'PackageLevel' | 'PackageRatio' | 'Weight' | 'WeightUnit' | 'PackageWeight'
>

/** A code of a batch. Fields that aren't bound yet are null or 0. */
export interface TraceCodeItem extends Partial<BoundPackage> {
  Code: string
  Name: string | null
  Brand: string | null
  PackageNum: number
  /** A `CodeKind`. */
  CodeType: number
  Status: number
  RelatedBillNo: string
  TraceCount: number
  LastTraceTime: string
  Stack: string
  BatchNo: string | null
  CreateTime: string
  /** The production plan that the code belongs to. */
  PlanID: number | string
  ProductNum: number
}

/** A consumer's lookup of a code. */
export interface TraceCodeLog {
  Code: string
  Province: string
  City: string
  District: string
  Address: string
  TraceTime: string
  IP: string
}

/** An irregularity found with a code. */
export interface TraceCodeUnusualLog {
  Code: string
  UnusualType: string
  UnusualReason: string
  /** Who or what noticed it. */
  Creater: string
  LogTime: string
}

/** Fields shared by all orders of codes. */
interface CodeRequest {
  Type: number
  /**
   * For `CodeKind.packedProduct`, the number of packages of the chosen size; for `CodeKind.packed`, that of the
   * largest packages.
   */
  CodeCount: string
  Name: string
}

interface PesticideCodeRequest extends Omit<CodeRequest, 'CodeCount'> {
  CodeCount: number
  ProduceModel: string
  ProductName: string
  ProductNum: number
  ProductID: string
  ProductPackageID: string
  ProductPackageName: string
  CarriedStandardNo?: string
  DelegationComplany?: string
}

/** Kinds of documents for the codes of a product, where the type alone doesn't determine the content. */
export const documentKinds = {
  '防伪自验+关联溯源': '12',
  '输入溯源+输入验证': '13',
  '防伪自验+输入溯源': '11',
} as const
type DocumentKind = (typeof documentKinds)[keyof typeof documentKinds]

/** A finished plan that takes over the codes of a batch. */
export interface CodeBatchPlan
  extends Partial<Pick<ProductPackage, 'Weight' | 'WeightUnit' | 'PackageWeight' | 'PackageUnit'>> {
  BatchID: number | string
  BatchNo: string
  CreateTime: string
  ProductID?: string
  ProductName: string
  ProductPackageID?: string
  ProductPackageName: string
  /** Output in packages. */
  PlanWeight: number | string
  FactoryID: number | string
  FactoryName: string
  PipelineID: number | string
  PipelineName: string
  Remark?: string
  SyncDeviceID: 0
  ProducePlanID: 0
}

export interface CodeBatchOperations {
  '/api/TraceCode/QueryTraceCodeBatchs': PagedOperation<TraceCodeBatch>
  '/api/TraceCode/DelCodeBatch': Operation<{ BatchID: number }, unknown>
  /** 1 enables, -1 disables. */
  '/api/TraceCode/BatchStartStopChange': Operation<{ BatchID: number; Change: 1 | -1 }, unknown>
  /** Returns "WAIT", a text that begins with "Error:", or the path of the document. */
  '/api/TraceCode/CreateTraceCodeFile': Operation<
    { BatchID: number; CodeType: number | DocumentKind },
    string
  >
  '/api/TraceCode/QueryTraceCodeItems': PagedOperation<
    TraceCodeItem,
    {
      BatchID?: number | string
      PlanID?: number
      IncludePCode?: 1
      /** Only codes that were verified at least this often. */
      MinLimit?: number | string
      RelatedBillNo?: string
    }
  >
  /** Lists the lookups of one code, or of all codes if `Code` is 0. */
  '/api/TraceCode/QueryTraceCodeLogs': PagedOperation<TraceCodeLog, { Code: string | 0 }>
  '/api/TraceCode/QueryTraceCodeUnusualLogs': PagedOperation<TraceCodeUnusualLog>

  '/api/TraceCode/CreateNomalTraceCodeBatch': Operation<CodeRequest & { Level: string }, unknown>
  '/api/TraceCode/CreateTraceCodeBatchFromProduct': Operation<
    CodeRequest & { Level: string; ProductNum: number },
    unknown
  >
  '/api/TraceCode/CreateTraceCodeBatchFromPreProduct': Operation<
    CodeRequest & { ProductNum: number; ProductPackageID: string },
    unknown
  >
  '/api/TraceCode/CreateTraceCodeBatchFromPesticide': Operation<PesticideCodeRequest, unknown>
  'api/store/QueryCarriedStandardByProductID': PagedOperation<
    { CarriedStandardNo: string; Description: string },
    { ProductID?: string }
  >

  '/api/Product/QuerySigleProductInfoByNum': Operation<{ ProductNum: number | string }, Product>
  '/api/Product/SingleProductPackageByNum': Operation<
    { PackageNum: number | string },
    ProductPackage
  >
  /** How many of the largest packages the batch has codes for. */
  '/api/TraceCode/BatchMaxCodeCount': Operation<{ BatchID: number | string }, number | null>
  '/api/produce/CreateProducePlanFromCodeBatch': Operation<
    {
      BatchID: number | string
      warehouseID: number | string
      warehouseName: string
      Plan: CodeBatchPlan
    },
    unknown
  >
}
