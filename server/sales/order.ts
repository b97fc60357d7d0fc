import type { ProductDemandBill, ProductDemandItem } from '../../src/records/orders'

export interface OrderLine
  extends Pick<
    ProductDemandItem,
    | 'ID'
    | 'ProductPackageID'
    | 'DemandCount'
    | 'Price'
    | 'ProduceCount'
    | 'PackageRemark'
    | 'Remark'
  > {}

/** An order as stored. Everything else follows from its lines, its customer and its sales. */
export interface Order extends Omit<ProductDemandBill, 'Saler' | 'TotalAmount' | 'Content'> {
  lines: OrderLine[]
  /** Ids of the production plans for the order. */
  plans: string[]
}
