import type { AccountOperations } from './account'
import type { ActivationOperations } from './activation'
import type { AuditOperations } from './audit'
import type { BookOperations } from './books'
import type { CatalogueOperations } from './catalogue'
import type { CodeBatchOperations } from './codeBatches'
import type { CollectOperations } from './collect'
import type { CompanyOperations } from './company'
import type { CustomerOperations } from './customer'
import type { EquipmentOperations } from './equipment'
import type { FoodReportOperations } from './foodReports'
import type { MaterialScanOperations } from './materialScans'
import type { MaterialStockOperations } from './materialStock'
import type { MixedScanOperations } from './mixedScan'
import type { MoneyOperations } from './money'
import type { NeedOperations } from './needs'
import type { NoticeOperations } from './notice'
import type { OrderOperations } from './orders'
import type { OrganisationOperations } from './organisations'
import type { PeopleOperations } from './people'
import type { ProduceOperations } from './produce'
import type { ProductStockOperations } from './productStock'
import type { PurchaseOperations } from './purchases'
import type { RecallOperations } from './recalls'
import type { ReportOperations } from './report'
import type { ReturnBillOperations } from './returnBills'
import type { ReturnRequestOperations } from './returnRequests'
import type { SaleOutOperations } from './saleOut'
import type { SalesOperations } from './sales'
import type { SettlementOperations } from './settlements'
import type { Spellings } from './spellings'
import type { StockScanOperations } from './stockScans'
import type { SupplyOperations } from './supply'
import type { TraceOperations } from './trace'
import type { TransportOperations } from './transports'
import type { UpdateOperations } from './update'
import type { WorkmanshipOperations } from './workmanship'

/** All declared operations. Each area declares its own in a file, which must be listed here. */
interface Declared
  extends AccountOperations,
    ActivationOperations,
    AuditOperations,
    BookOperations,
    CompanyOperations,
    CatalogueOperations,
    CodeBatchOperations,
    CollectOperations,
    CustomerOperations,
    EquipmentOperations,
    FoodReportOperations,
    MixedScanOperations,
    MoneyOperations,
    NeedOperations,
    NoticeOperations,
    OrderOperations,
    OrganisationOperations,
    PeopleOperations,
    MaterialScanOperations,
    MaterialStockOperations,
    ProduceOperations,
    ProductStockOperations,
    PurchaseOperations,
    RecallOperations,
    ReportOperations,
    ReturnBillOperations,
    ReturnRequestOperations,
    SaleOutOperations,
    SalesOperations,
    SettlementOperations,
    StockScanOperations,
    SupplyOperations,
    TraceOperations,
    TransportOperations,
    UpdateOperations,
    WorkmanshipOperations {}

type Respelled = { [P in keyof Spellings]: Declared[Spellings[P]] }

/** All server operations, by path. */
export interface Operations extends Declared, Respelled {}

export type Path = keyof Operations
export type Request<P extends Path> = Operations[P]['request']
export type Reply<P extends Path> = Operations[P]['reply']

/** The body of every reply, from both servers. */
export interface Envelope<Data = unknown> {
  /** 0 if the request succeeded. Codes that aren't listed below are plain refusals, like `REFUSED`. */
  ResCode: number
  ResDesc: string
  ResData: Data
}

export const REFUSED = -1
export const LOGIN_EXPIRED = -1001
/** The name or password is wrong. */
export const LOGIN_REFUSED = -202
/** `ResData` names the trace code that is refused. */
export const BAD_CODE = -2
/** Set by the app itself, as no valid reply came. */
export const NET_ERR = -4
