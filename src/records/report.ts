/*
 * Types the requests and results of the report endpoints; it has no code that runs. Sales and
 * purchase totals are asked for by period. The home page figures are asked for by a list of
 * modules and come back as one object in which any field may be absent. The remaining reports take
 * no parameters and return plain arrays instead of pages.
 */
import type { Nothing, Operation } from './operations'
import type { PlanStep, ProducePlan } from './produce'

/**
 * Today, yesterday, this month and last month. The words themselves are sent as `Type`, so
 * translate them only for display.
 */
export type Period = '今日' | '昨日' | '本月' | '上月'

export interface SaleAmounts {
  TotalAmount: number
  ProceedsAmount: number
  GrossProfit: number
}

export interface PurchaseAmounts {
  TotalAmount: number
  PayAmount: number
  /** Number of different materials purchased. */
  StorageCount: number
}

interface AssetInfo {
  TotalAmount: number
  AccountAmount: number
  StorageValue: number
  ProductValue: number
  CustomerDebt: number
  SupplierDebt: number
}

/** Stock in tonnes. */
export interface Inventory {
  Name: string
  Value: number
}

export interface LowMaterial {
  ItemName: string
  SurplusCount: number
  AlarmCount: number
  WeightUnit: string
}

/**
 * The unit is in `Unit` here but in `WeightUnit` for `LowMaterial`, so code that prints one kind
 * of row can't print the other unchanged.
 */
interface ExpiredMaterial {
  ItemName: string
  SurplusCount: number
  Unit: string
}

interface ExpiringMaterial extends ExpiredMaterial {
  MinDate: string
}

export interface ExpiredProduct {
  Name: string
  ProductPackageName: string
  SurplusCount: number
  PackageUnit: string
}

export interface ExpiringProduct extends ExpiredProduct {
  MinDate: string
}

/** A production plan in progress, with its last finished step. */
export interface PlanInProgress
  extends Pick<ProducePlan, 'ProductName' | 'BatchNo' | 'ProductPackageName' | 'CreateTime'>,
    Pick<PlanStep, 'StepName' | 'Actioner'> {
  ActionTimeStr: string
}

/**
 * Not interchangeable with the keys of `HomeStatistics`: `InventoryTop`, for instance, is no field
 * there, so a module name can't simply index the result.
 */
export type StatisticsModule =
  | 'AssetInfo'
  | 'CustomerDebtTop'
  | 'SupplierDebtTop'
  | 'InventoryTop'
  | 'StorageItemAlarmTop'
  | 'ProductItemAlarmTop'
  | 'Month6Weight'
  | 'Month6ProductWeight'
  | 'Month6ProductSale'
  | 'Month6CustomerTop'

/** Weights are in tonnes. */
export interface HomeStatistics {
  AssetInfo: AssetInfo
  CustomerDebtTop: { Customer: string; DebtAmount: number }[]
  SupplierDebtTop: { Supplier: string; DebtAmount: number }[]
  StorageItemInventoryTop: Inventory[]
  ProductItemInventoryTop: Inventory[]
  StorageItemAlarmTop: LowMaterial[]
  /**
   * Despite the similar name, these rows carry a date and no `AlarmCount`, unlike
   * `StorageItemAlarmTop`.
   */
  ProductItemAlarmTop: ExpiringProduct[]
  Month6Weight: { Date: string; PlanWeight: number; PlanRealOutPut: number }[]
  Month6ProductWeight: { ProductName: string; PlanRealOutPut: number }[]
  /**
   * A single number among lists. Compare it with undefined to see if it was sent, as 0 is falsy
   * too.
   */
  Month6ProductTotalWeight: number
  Month6ProductSale: { Date: string; Amount: number }[]
  SalerAmountTop: { Saler: string; Value: number }[]
  Month6ProductSaleWeight: { Date: string; SaleCount: number }[]
  SaleProductWeightTop: { ProductName: string; SaleCount: number }[]
}

export interface ReportOperations {
  '/api/report/DateSaleAmounts': Operation<{ Type: Period }, SaleAmounts>
  '/api/report/DatePurchaseAmounts': Operation<{ Type: Period }, PurchaseAmounts>
  '/api/report/AppHomeStatistics': Operation<
    { Modules: StatisticsModule[] },
    Partial<HomeStatistics>
  >
  '/api/report/StorageItemExpiringSoon': Operation<Nothing, ExpiringMaterial[]>
  '/api/report/StorageItemExpired': Operation<Nothing, ExpiredMaterial[]>
  '/api/report/ProductItemExpired': Operation<Nothing, ExpiredProduct[]>
  '/api/report/ProducePlans': Operation<Nothing, PlanInProgress[]>
}
