import { readAllRows } from '@/utils/servers/pages'
import { noToast, unlessRefused } from '@/utils/servers/request'

/** Returns the unfinished requests to return goods of a sale, which the servers may refuse. */
export const readOpenRequests = (sale: string) =>
  unlessRefused(async () => {
    const path = '/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems'
    const unfinished = { BillStatus: '-1,0,1', Keyword: '' }
    const found = await readAllRows(path, unfinished, noToast)
    return found.filter(({ SaleBillNo }) => SaleBillNo === sale)
  })
