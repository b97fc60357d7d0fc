/** How the servers pick the batches for a quantity: oldest first, first to expire, or by hand. */
export type DeductionModel = 'CreateTime' | 'ExpireTime' | 'Config'

/** Fields shared by new bills that move stock. People left empty default to the signed-in user. */
export interface StockBillHead {
  BillTime: string
  DeductionModel: DeductionModel
  Remark?: string
}

export interface Checked {
  Checker: string
  CheckerID: number | ''
}

export interface Broken {
  Breakager: string
  BreakagerID: number | ''
}

export interface Picked {
  PickingTime: string
  Pickinger: string
  PickingerID: number | ''
}

/** In lists, the organisations are those that own the warehouses. */
export interface Transferred {
  Transfer: string
  TransferID: number | ''
  OutStoreID: number
  OutWarehouseID: number
  OutWarehouseName: string
  InStoreID: number
  InWarehouseID: number
  InWarehouseName: string
}

/** Fields shared by all recorded bills in lists. */
export interface StockBill<Item> {
  BillNo: string
  BillTime: string
  StoreID: number
  StoreRemark: string
  Items: Item[]
}

/** Selects lines of recorded bills. */
export interface BillItemsWhere {
  BillNo?: string
  ItemID?: string
  ProductID?: string
}

/** Something taken from stock for use, with or without a production plan. */
export interface Picking {
  /** Water is a `CustomItem`, as it isn't kept in stock. */
  ItemSource: 'ProductItem' | 'StorageItem' | 'CustomItem'
  /** Id of the material, or of the package size. */
  ItemID: string
  ItemName: string
  ItemType: string
  ItemBrand: string
  /** For goods, how they are packed. */
  Specification: string
  /** The unit of the counts, and its weight. */
  Unit: string
  Weight: number
  WeightUnit: string
  PickingType: string
  /** Cost of one `Unit`. */
  SingleAmount: number
  PickingCount: number
  /** Quantities used, lost and returned since. */
  PutCount: number
  LossCount: number
  GiveBackCount: number
  PickingTime: string
  Pickinger: string
  /** -1 if its plan was abolished. */
  Status: number
  /** Empty without a plan. */
  ProducePlanID: string
  /** What the plan does with the item, such as mixing. */
  Action: string
  StoreID: number
  Remark: string
}
