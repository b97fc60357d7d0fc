import { Post } from '@/utils/request'

/** An order with its lines. */
export async function readOrder(BillNo: string) {
  const [bill, { ArrayData: items }] = await Promise.all([
    Post('/api/Product/QueryProductDemandBillInfo', { BillNo }),
    Post('/api/product/QueryProductDemandItemsByBillNo', { BillNo, PageSize: 1000 }),
  ])
  return { bill, items }
}
