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

/** An order as it is kept; the rest follows from its lines, its customer and its sales. */
export interface Order extends Omit<ProductDemandBill, 'Saler' | 'TotalAmount' | 'Content'> {
  lines: OrderLine[]
  /** What is made for it, by `ProducePlanID`. */
  plans: string[]
}
