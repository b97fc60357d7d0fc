/** How the servers pick the batches that give up a quantity: the oldest, the first to expire, or by hand. */
export type DeductionModel = 'CreateTime' | 'ExpireTime' | 'Config'

/** What a bill that moves stock says of itself. Without a name, who is signed in did it. */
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

/** What every recorded bill has in a list. */
export interface StockBill<Item> {
  BillNo: string
  BillTime: string
  StoreID: number
  StoreRemark: string
  Items: Item[]
}

/** Which lines of recorded bills are asked for. */
export interface BillItemsWhere {
  BillNo?: string
  ItemID?: string
  ProductID?: string
}

/** What was taken from stock for use, with or without a production plan. */
export interface Picking {
  /** Water is a `CustomItem`: nobody keeps stock of it. */
  ItemSource: 'ProductItem' | 'StorageItem' | 'CustomItem'
  /** The material, or the package specification. */
  ItemID: string
  ItemName: string
  ItemType: string
  ItemBrand: string
  /** Of goods: how they are packed. */
  Specification: string
  /** What the counts are in, and its weight. */
  Unit: string
  Weight: number
  WeightUnit: string
  PickingType: string
  /** Cost of one `Unit`. */
  SingleAmount: number
  PickingCount: number
  /** Used, lost and given back since. */
  PutCount: number
  LossCount: number
  GiveBackCount: number
  PickingTime: string
  Pickinger: string
  /** -1 when its plan was abolished. */
  Status: number
  /** Empty without a plan. */
  ProducePlanID: string
  /** What the plan does with it, such as mixing. */
  Action: string
  StoreID: number
  Remark: string
}
