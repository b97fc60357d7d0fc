import { readAllRows } from '@/utils/servers/pages'
import { noToast, unlessRefused } from '@/utils/servers/request'

/** Returns the unfinished requests to return goods of a sale. Undefined if the servers refuse. */
export async function readOpenRequests(sale: string) {
  const path = '/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems'
  const unfinished = { BillStatus: '-1,0,1', Keyword: '' }
  const found = await unlessRefused(() => readAllRows(path, unfinished, noToast))
  return found?.filter(({ SaleBillNo }) => SaleBillNo === sale)
}
