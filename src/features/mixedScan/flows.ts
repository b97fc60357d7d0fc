import type { ScannedCodes } from '@/features/scanning/pageScan'
import type { ReturnFlow } from '@/records/mixedScan'
import { Post, quiet } from '@/utils/servers/request'
import type { Booking } from '@/utils/TaskManager/booking'
import { returnedTo, soldTo } from '@/utils/TaskManager/evidence'

/** Goods that dealers hold, and the way in which they would come back. */
export interface Coming<Target> extends ScannedCodes {
  flow: ReturnFlow
  target: Target
}

/** What happens to goods that come back from any dealers. */
export type Flow<Target> = Pick<Booking<Coming<Target>>, 'post' | 'trace'>

/** Puts them into a warehouse. */
export const intoWarehouse: Flow<{ WarehouseName: string; WarehouseID: number | null }> = {
  post: ({ flow, target }) =>
    Post(
      '/api/Collect/SubmitScanMixCodesReturnIn',
      { ...flow, ...target, WarehouseID: target.WarehouseID ?? 0 },
      quiet,
    ),
  trace: ({ Codes, target }) => returnedTo(target.WarehouseName, Codes),
}

/** Sells them on to a customer. */
export const toCustomer: Flow<{ CustomerName: string; CustomerID: number }> = {
  post: ({ flow, target }) =>
    Post('/api/Collect/SubmitScanMixCodes2Transfer', { ...flow, ...target }, quiet),
  trace: ({ Codes, target }) => soldTo(target.CustomerName, Codes),
}
