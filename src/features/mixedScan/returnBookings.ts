import type { ScannedCodes } from '@/features/scanning/pageScan'
import type { ReturnFlow } from '@/records/mixedScan'
import { noToast, Post } from '@/utils/servers/request'
import type { Booking } from '@/utils/TaskManager/booking'
import { traceReturn, traceSale } from '@/utils/TaskManager/evidence'

/** Goods that dealers hold, and the way in which they would come back. */
export interface MixedReturn<Target> extends ScannedCodes {
  flow: ReturnFlow
  target: Target
}

/** What happens to goods that come back from any dealers. */
export interface ReturnBooking<Target>
  extends Pick<Booking<MixedReturn<Target>>, 'post' | 'trace'> {
  /** Returns the initial value of where the goods go. */
  noTarget: () => Target
}

/** Puts them into a warehouse. */
export const intoWarehouse: ReturnBooking<{ WarehouseName: string; WarehouseID: number | null }> = {
  noTarget: () => ({ WarehouseName: '', WarehouseID: null }),
  post: ({ flow, target }) =>
    Post(
      '/api/Collect/SubmitScanMixCodesReturnIn',
      { ...flow, ...target, WarehouseID: target.WarehouseID ?? 0 },
      noToast,
    ),
  trace: ({ Codes, target }) => traceReturn(target.WarehouseName, Codes),
}

/** Sells them on to a customer. */
export const toCustomer: ReturnBooking<{ CustomerName: string; CustomerID: number }> = {
  noTarget: () => ({ CustomerName: '', CustomerID: 0 }),
  post: ({ flow, target }) =>
    Post('/api/Collect/SubmitScanMixCodes2Transfer', { ...flow, ...target }, noToast),
  trace: ({ Codes, target }) => traceSale(target.CustomerName, Codes),
}
