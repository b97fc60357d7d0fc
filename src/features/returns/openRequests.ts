import { noToast, Post, unlessRefused } from '@/utils/servers/request'

/** Returns the unfinished requests to return goods of a sale. Undefined if the user may not see them. */
export async function readOpenRequests(sale: string) {
  const path = '/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems'
  const unfinished = { BillStatus: '-1,0,1', Keyword: '', PageNum: 1, PageSize: 500 }
  const found = await unlessRefused(() => Post(path, unfinished, noToast))
  return found?.ArrayData.filter(({ SaleBillNo }) => SaleBillNo === sale)
}
