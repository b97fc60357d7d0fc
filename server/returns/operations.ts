import type { Handlers } from '../handlers'
import { resaleOperations } from './resales'
import { returnCollect } from './returnCollect'
import { returnEntry } from './returnEntry'
import { returnRecords } from './returnRecords'
import { returnRequestOperations } from './returnRequests'
import { saleReturnOperations } from './saleReturns'

/**
 * What customers return:
 *
 * - `returnRequests`: what they want to return, and at what price. Goods of a sale are reserved for its
 *   requests. `resales` sells them to other customers.
 * - `returnBills`: what was returned into which stock, or is still to be scanned by a device. The office
 *   enters returns in `returnEntry` and `saleReturns`, devices in `returnCollect`, which uses
 *   `scannedReturns`. `returnRecords` lists them.
 */
export const returns: Handlers = {
  ...resaleOperations,
  ...returnCollect,
  ...returnEntry,
  ...returnRecords,
  ...returnRequestOperations,
  ...saleReturnOperations,
}
